import { Encryption } from '@/encryption/encryption';
import { log } from '@/log';
import type { Credentials } from '../../relay/credentials';
import { getServerUrl, keepAccountServer } from '../../relay/serverConfig';
import { noteIssuer } from '../../relay/tokenIssuers';
import { clearRegisteredHuaweiPushToken, clearRegisteredPushToken } from '../../storage/persistence';
import { initializeTracking } from '../../track';
import { followAnalyticsChoice, forgetEarlierSettings } from '../collections/settingsSync';
import type { EngineContext } from '../engineContext';
import { withdrawNotices } from '../sending/sendWatchdog';
import { handleEphemeralUpdate } from '../updates/ephemeral';
import { receiveUpdate } from '../updates/handleUpdate';
import { parseToken } from './accessToken';
import { decodeAccountSecret } from './accountSecret';
import { handleReconnected, handleSocketStatus, refreshOnceConnected } from './lifecycle';

/**
 * Signs the engine in, once. With a fresh account it also waits for the first settings and profile, so that the first
 * screen shows them. With stored credentials the first screen shows what the device holds.
 */
export async function startUp(engine: EngineContext, credentials: Credentials, isFresh: boolean): Promise<void> {
    if (engine.isStarted) {
        console.warn('Sync already initialized: ignoring');
        return;
    }
    engine.isStarted = true;
    const server = getServerUrl();
    bindToServer(server);
    noteIssuer(credentials.token, server);
    const encryption = await Encryption.create(decodeAccountSecret(credentials.secret));
    if (isFresh) forgetEarlierDevice(engine);
    initializeTracking(encryption.anonID);
    engine.socket.initialize({ endpoint: server, token: credentials.token }, encryption);
    void engine.keepAlive.syncWithSetting();
    engine.keepAlive.installAppStateGuard();
    engine.subscriptions.push(engine.socket.onStatusChange((status) => handleSocketStatus(engine, status)));

    engine.avatars.clear();
    engine.account = { server, credentials, encryption, serverID: parseToken(credentials.token) };
    begin(engine);
    if (!isFresh) return;
    await engine.loops.settings.awaitQueue();
    await engine.loops.profile.awaitQueue();
}

/**
 * Stores the relay's address for the account, if an earlier version of the app has not. If that fails, as on a phone
 * without free space, the app starts all the same and tries again at its next start.
 */
function bindToServer(server: string): void {
    try {
        keepAccountServer(server);
    } catch (error) {
        console.error('Start:', error);
    }
}

/**
 * Forgets what the files of an earlier phone say. A new phone may have been set up with a copy of them, but without the
 * keys to the secrets among them.
 */
function forgetEarlierDevice(engine: EngineContext): void {
    forgetEarlierSettings(engine);
    clearRegisteredPushToken();
    clearRegisteredHuaweiPushToken();
}

function begin(engine: EngineContext): void {
    const { socket, storage, loops } = engine;
    engine.subscriptions.push(
        socket.onMessage('update', (payload) => receiveUpdate(engine, payload)),
        socket.onMessage('ephemeral', (payload) => handleEphemeralUpdate(engine, payload)),
        socket.onReconnected(() => handleReconnected(engine)),
    );
    withdrawNotices(engine);
    followAnalyticsChoice(storage.getState().settings);

    log.log('🔄 #init: Invalidating all syncs');
    // The first screen of a fresh account waits for these two.
    loops.settings.invalidate();
    loops.profile.invalidate();
    refreshOnceConnected(engine);
    log.log('🔄 #init: All syncs invalidated, including artifacts');
}
