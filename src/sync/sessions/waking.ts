import type { Machine } from '../records';

/** When a computer is back, each of its agents still needs some seconds to connect to the relay again. */
const WAKING_MS = 10_000;

/** Notes when a computer came back, and since when it was away. Later updates of the computer no longer tell. */
export function withWaking(machine: Machine, held: Machine | undefined): Machine {
    if (!machine.active || !held) return machine;
    const waking = held.active ? held.waking : { at: Date.now(), awaySince: held.activeAt };
    return waking ? { ...machine, waking } : machine;
}

/**
 * Since when the agents of a computer are offline together with it. After its return this holds until they have had
 * time to connect as well.
 */
export function awaySince({ active, activeAt, waking }: Machine): number | null {
    if (!active) return activeAt ?? 0;
    return waking && Date.now() - waking.at < WAKING_MS ? waking.awaySince : null;
}
