/** A session that was started by voice begins to record when it opens, but only if it opens within this time. */
const WINDOW_MS = 60_000;

let armed: { at: number; machineIds: readonly string[] } | null = null;

/** Call it right before the session opens, with every machine of the computer. */
export function armVoiceAutostart(machineIds: readonly string[]): void {
    armed = { at: Date.now(), machineIds };
}

export function disarmVoiceAutostart(): void {
    armed = null;
}

/** Whether to start recording now. The first call after `armVoiceAutostart` uses it up, whatever the answer. */
export function consumeVoiceAutostart(machineId: string | null | undefined): boolean {
    if (!armed) return false;
    const { at, machineIds } = armed;
    disarmVoiceAutostart();
    return Date.now() - at <= WINDOW_MS && !!machineId && machineIds.includes(machineId);
}
