import type { Machine } from '../records';

/** Each agent takes up a line of its own to the relay again, some seconds after its computer has. */
const WAKING_MS = 10_000;

/** Notes when a computer came back, and since when it was away: nothing that is told of it later says so. */
export function withWaking(machine: Machine, held: Machine | undefined): Machine {
    if (!machine.active || !held) return machine;
    const waking = held.active ? held.waking : { at: Date.now(), awaySince: held.activeAt };
    return waking ? { ...machine, waking } : machine;
}

/** Since when the agents of a computer are away with it: also for the moments in which they are still on their way back. */
export function awaySince({ active, activeAt, waking }: Machine): number | null {
    if (!active) return activeAt ?? 0;
    return waking && Date.now() - waking.at < WAKING_MS ? waking.awaySince : null;
}
