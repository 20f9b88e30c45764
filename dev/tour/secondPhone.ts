import { Sync } from '@/sync/engine/syncEngine';
import { openRelayConnection } from '@/sync/relay/relayConnection';
import { SocketClient } from '@/sync/relay/socketClient';
import { createStorage } from '@/sync/storage/storage';
import { idleFacilities } from '../simulation/idleFacilities';

/** Another phone of the same account in this process, with an engine and a store of its own. */
export function createSecondPhone() {
    const storage = createStorage();
    const sync = new Sync({
        ...idleFacilities(storage),
        socket: new SocketClient({ open: openRelayConnection }),
        lifecycle: { current: () => 'active', subscribe: () => () => {} },
        pendingSettings: { load: () => ({}), save: () => {} },
        unsentStore: { load: () => [], save: () => {} },
    });
    return { sync, storage };
}
