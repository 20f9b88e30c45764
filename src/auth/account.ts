import { reloadApp } from '@/platform/app/appReload';
import { clearPictures } from '@/platform/storage/pictureCache';
import { stopKeepAliveService } from '@/sync/engine/lifecycle/keepAlive';
import { unregisterPushToken } from '@/sync/relay/push/apiPush';
import { resetHuaweiPushState } from '@/sync/relay/push/huaweiPushRegistration';
import { getChosenServerUrl, getServerUrl, keepAccountServer } from '@/sync/relay/serverConfig';
import { issuerOf } from '@/sync/relay/tokenIssuers';
import { clearPersistence, loadRegisteredHuaweiPushToken, loadRegisteredPushToken } from '@/sync/storage/persistence';
import { sync, syncCreate, syncRestore } from '@/sync/sync';
import { trackLogout } from '@/sync/track';
import { AccountSession } from './accountSession';
import { TokenStorage } from './tokenStorage';

/** Who is signed in to this app. */
export const account = new AccountSession({
    storeCredentials: TokenStorage.setCredentials,
    removeCredentials: TokenStorage.removeCredentials,
    issuerOf: (token) => issuerOf(token) ?? getChosenServerUrl(),
    keepServer: keepAccountServer,
    getServerUrl,
    startEngine: (credentials, isFresh) => (isFresh ? syncCreate(credentials) : syncRestore(credentials)),
    stopEngine: () => {
        sync.close();
        return stopKeepAliveService();
    },
    pushTokens: [
        { name: 'push token', load: loadRegisteredPushToken },
        { name: 'huawei push token', load: loadRegisteredHuaweiPushToken },
    ],
    unregisterPushToken,
    forgetPushRegistration: resetHuaweiPushState,
    wipe: clearPersistence,
    clearPictures,
    trackLogout,
    reload: reloadApp,
});
