import type { Session } from '../records';
import type { StorageState } from './storageState';

/** The computer on which a session runs, or null if the store has none of that id. */
export function machineOf({ machines }: StorageState, { metadata }: Session) {
    return (metadata?.machineId && machines[metadata.machineId]) || null;
}
