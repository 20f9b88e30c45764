import type { EngineTimers } from '../engineTimers';

/** A computer that was just paired needs a while to register. All counted from the pairing. */
export const PAIRING_MACHINE_REFETCH_DELAYS_MS = [3_000, 6_000, 9_000, 15_000] as const;

/** Returns the way to call off what is still to come. */
export function schedulePairingMachineRefetch(refetch: () => void, timers: Pick<EngineTimers, 'after'>): () => void {
    refetch();
    const cancels = PAIRING_MACHINE_REFETCH_DELAYS_MS.map((delay) => timers.after(delay, refetch));
    return () => {
        for (const cancel of cancels) cancel();
    };
}
