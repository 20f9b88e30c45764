import { Sync } from '@/sync/engine/sync';
import { openRelayConnection } from '@/sync/relay/relayConnection';
import { SocketClient } from '@/sync/relay/socketClient';
import { createStorage } from '@/sync/storage/storage';
import { InvalidateSync } from '@/utils/sync';
import { systemClock } from '@/utils/time';

/** Another phone of the same account in this process: an engine and a store of its own, without calls to computers. */
export function createSecondPhone() {
    const storage = createStorage();
    const idle = new InvalidateSync(async () => {});
    const sync = new Sync({
        storage,
        socket: new SocketClient({ open: openRelayConnection }),
        clock: systemClock,
        lifecycle: { current: () => 'active', subscribe: () => () => {} },
        notifications: { schedule: async () => 'none', cancel: async () => {} },
        keepAlive: { syncWithSetting: async () => {}, installAppStateGuard: () => {} },
        alert: () => {},
        operations: {
            setAgentModes: () => {},
            releaseSpawnedSession: () => {},
            clearKezComposer: () => {},
            gitStatus: { getSync: () => idle, invalidate: () => {}, clearForSession: () => {} },
        },
        pendingSettings: { load: () => ({}), save: () => {} },
        unsentStore: { load: () => [], save: () => {} },
    });
    return { sync, storage };
}
