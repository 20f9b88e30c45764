import type { EngineContext } from '../engineContext';

/** When to ask for a computer that was just paired, counted from the pairing: it needs a while to register. */
export const PAIRING_MACHINE_REFETCH_DELAYS_MS = [3_000, 6_000, 9_000, 15_000] as const;

/** Resolves when the last of these requests has been answered, which may have to wait for a connection. */
export async function refetchMachinesAfterPairing({ loops: { machines }, timers }: EngineContext): Promise<void> {
    machines.invalidate();
    const looks = PAIRING_MACHINE_REFETCH_DELAYS_MS.map(
        (delay) => new Promise<void>((resolve) => timers.after(delay, () => resolve(machines.invalidateAndAwait()))),
    );
    await Promise.all(looks);
}
