import type { EngineFacilities } from '@/sync/engine/engineContext';
import { InvalidateSync } from '@/utils/async/loops';
import { systemClock } from '@/utils/async/time';

const idle = new InvalidateSync(async () => {});

/** For a phone that nobody holds: nothing rings, nobody is asked, and no computer is called. */
export function idleFacilities(storage: EngineFacilities['storage']) {
    return {
        storage,
        clock: systemClock,
        notifications: { schedule: async () => 'none', cancel: async () => {} },
        keepAlive: { syncWithSetting: async () => {}, installAppStateGuard: () => {} },
        alert: () => {},
        operations: {
            setAgentModes: (sessionId, modes) => storage.getState().updateSessionAgentModes(sessionId, modes),
            releaseSpawnedSession: () => {},
            takeOutOfDraft: () => {},
            clearKezComposer: () => {},
            gitStatus: { getSync: () => idle, invalidate: () => {}, followTool: () => {}, clearForSession: () => {} },
        },
    } satisfies Partial<EngineFacilities>;
}
