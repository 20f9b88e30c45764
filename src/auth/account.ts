/*
 * Connects signing in and out with the parts of the app that it acts on: stored credentials, sync
 * engine, push registrations and local data. Two objects are built from functions given to them,
 * one that replaces tokens and one that holds the account session. Loading the module also hooks
 * them up, to the renewal of tokens and to word from others about the stored credentials.
 */
import { reloadApp } from '@/platform/app/appReload';
import { pushTokens } from '@/platform/notifications/pushTokens';
import { accountStore } from '@/platform/storage/keyValueStore';
import { clearShownContent } from '@/platform/storage/shownContent';
import { stopKeepAliveService } from '@/sync/engine/lifecycle/keepAlive';
import { isTokenTaken } from '@/sync/relay/isTokenTaken';
import { unregisterPushToken } from '@/sync/relay/push/apiPush';
import { endPushRegistration, tokenOnItsWay } from '@/sync/relay/push/deviceToken';
import { resetHuaweiPushState } from '@/sync/relay/push/huaweiPushRegistration';
import { getChosenServerUrl, getServerUrl, keepAccountServer } from '@/sync/relay/serverConfig';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { issuerOf } from '@/sync/relay/tokenIssuers';
import { renewTokensWith } from '@/sync/relay/tokenRenewal';
import { clearPersistence, loadRegisteredHuaweiPushToken, loadRegisteredPushToken } from '@/sync/storage/persistence';
import { storage } from '@/sync/storage/storage';
import { sync, syncCreate, syncRestore } from '@/sync/sync';
import { trackLogout } from '@/sync/track';
import { AccountSession } from './accountSession';
import { authGetToken } from './authGetToken';
import { TokenReplacement } from './tokenReplacement';
import { TokenStorage } from './tokenStorage';

const replacement = new TokenReplacement({
    getCredentials: TokenStorage.getCredentials,
    storeCredentials: TokenStorage.setCredentials,
    signIn: (secret) => authGetToken(secret, getServerUrl()),
    isTaken: isTokenTaken,
    adoptToken: (token) => apiSocket.updateToken(token),
    tellUnknown: (isUnknown) => storage.getState().applyAccountUnknown(isUnknown),
});
// `replace` is handed over without its object, so it must work without being called as a method.
renewTokensWith(replacement.replace);

/** Who is signed in to this app. */
export const account = new AccountSession({
    storeCredentials: TokenStorage.setCredentials,
    removeCredentials: TokenStorage.removeCredentials,
    // Reads the store anew, because another tab may have changed it since this one loaded its
    // credentials.
    holdsAccount: async () => (await TokenStorage.getCredentials()) !== null,
    // Where no issuer is found for the token, the relay that the user has chosen counts as its
    // issuer.
    issuerOf: (token) => issuerOf(token) ?? getChosenServerUrl(),
    keepServer: keepAccountServer,
    getServerUrl,
    // `isFresh` tells a new sign-in from a start with credentials that were already stored.
    startEngine: (credentials, isFresh) => (isFresh ? syncCreate(credentials) : syncRestore(credentials)),
    // The sync closes first, and the promise resolves only after the token replacement and then
    // the keep-alive service have ended.
    stopEngine: async () => {
        sync.close();
        resetHuaweiPushState();
        await replacement.end();
        await stopKeepAliveService();
    },
    pushTokens: [
        { name: 'push token', load: loadRegisteredPushToken },
        { name: 'huawei push token', load: loadRegisteredHuaweiPushToken },
        { name: 'new push token', load: () => tokenOnItsWay('expo') },
        { name: 'new huawei push token', load: () => tokenOnItsWay('huawei') },
    ],
    unregisterPushToken,
    endPushes: () => pushTokens.unregister(),
    endPushRegistration,
    wipe: clearPersistence,
    closeStore: accountStore.close,
    clearShownContent,
    trackLogout,
    reload: reloadApp,
});
TokenStorage.hearOthers(() => void account.giveWay());
