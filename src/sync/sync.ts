import { appLifecycle } from '@/platform/app/appLifecycle';
import { localNotifications } from '@/platform/notifications/localNotifications';
import { systemClock } from '@/utils/async/time';
import { installKeepAliveAppStateGuard, syncKeepAliveWithSetting } from './engine/lifecycle/keepAlive';
import { Sync } from './engine/syncEngine';
import { provideEngine } from './engineAccess';
import { sessionSetAgentModes } from './ops/agentModes';
import { gitStatusSync } from './ops/gitStatusSync';
import { kezComposerClear } from './ops/kezComposer';
import { storeTyped, takeOutOfDraft } from './ops/sessionDraft';
import { releaseSpawnedSession } from './ops/spawnRequestId';
import type { Credentials } from './relay/credentials';
import { apiSocket } from './relay/socket/apiSocket';
import {
    loadPendingSettings,
    loadUnsentMessages,
    savePendingSettings,
    saveUnsentMessages,
} from './storage/persistence';
import { storage } from './storage/storage';
import { userAlert } from './userAlert';

/** The app's one engine. It lives as long as the process: a logout loads the app again. */
export const sync = new Sync({
    socket: apiSocket,
    storage,
    clock: systemClock,
    lifecycle: appLifecycle,
    notifications: localNotifications,
    keepAlive: { syncWithSetting: syncKeepAliveWithSetting, installAppStateGuard: installKeepAliveAppStateGuard },
    alert: userAlert,
    operations: {
        setAgentModes: sessionSetAgentModes,
        releaseSpawnedSession,
        storeTyped,
        takeOutOfDraft,
        clearKezComposer: kezComposerClear,
        gitStatus: gitStatusSync,
    },
    pendingSettings: { load: loadPendingSettings, save: savePendingSettings },
    unsentStore: { load: loadUnsentMessages, save: saveUnsentMessages },
});
provideEngine(sync);

/** Starts the engine after a sign-in. Resolves when the account's settings and profile are here. */
export const syncCreate = (credentials: Credentials): Promise<void> => sync.create(credentials);
/** Starts the engine with the credentials that are stored on the device. */
export const syncRestore = (credentials: Credentials): Promise<void> => sync.restore(credentials);
