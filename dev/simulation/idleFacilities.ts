/*
 * Builds engine facilities whose side effects come to nothing, around a storage that the caller
 * passes in and the system clock. Setting a session's agent modes is the exception among the
 * operations: it writes to that storage.
 */
import type { EngineFacilities } from '@/sync/engine/engineContext';
import { InvalidateSync } from '@/utils/async/loops';
import { systemClock } from '@/utils/async/time';

const idle = new InvalidateSync(async () => {});

/** Facilities for an engine without a user: no notification shows, no dialog opens, and no computer is called. */
export function idleFacilities(storage: EngineFacilities['storage']) {
    return {
        storage,
        clock: systemClock,
        notifications: { schedule: async () => {}, cancel: async () => {} },
        keepAlive: { syncWithSetting: async () => {}, installAppStateGuard: () => {} },
        alert: () => {},
        operations: {
            setAgentModes: (sessionId, modes) => storage.getState().updateSessionAgentModes(sessionId, modes),
            releaseSpawnedSession: () => {},
            storeTyped: () => {},
            takeOutOfDraft: () => {},
            clearKezComposer: () => {},
            gitStatus: {
                // Whatever is asked for, the answer is the same shared object, whose work finishes
                // without doing anything.
                getSync: () => idle,
                follow: () => {},
                followTool: () => {},
                clearForSession: () => {},
            },
        },
    } satisfies Partial<EngineFacilities>;
}
