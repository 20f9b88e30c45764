import { appIdentity } from '@/platform/app/appIdentity';
import { pushTokens } from '@/platform/notifications/pushTokens';
import type { SystemPushPermission } from '@/platform/notifications/pushTokens.types';
import { openAppSettings } from '@/platform/system/systemSettings';
import { whilePatient } from '@/utils/async/time';
import { withTimeLimit } from '@/utils/async/timeLimit';
import {
    clearRegisteredHuaweiPushToken,
    clearRegisteredPushToken,
    loadRegisteredHuaweiPushToken,
    loadRegisteredPushToken,
} from '../../storage/persistence';
import type { RelayAccount } from '../relayCall';
import { unregisterPushToken } from './apiPush';
import { registerDeviceToken } from './deviceToken';
import { syncHuaweiPushToken } from './huaweiPushRegistration';

export interface PushPermissionInfo {
    status: 'granted' | 'denied' | 'undetermined';
    granted: boolean;
    canAskAgain: boolean;
}

export interface PushSyncResult {
    registered: boolean;
    /** The token that is registered now, or else the remembered one. */
    token: string | null;
    permission: PushPermissionInfo;
}

export interface PushPermissionRequestResult {
    granted: boolean;
    openedSettings: boolean;
    permission: PushPermissionInfo;
}

function normalise(permission: SystemPushPermission): PushPermissionInfo {
    const status =
        permission.status === 'granted' || permission.status === 'denied' ? permission.status : 'undetermined';
    return {
        status,
        granted: permission.granted === true || status === 'granted',
        canAskAgain: permission.canAskAgain === true,
    };
}

export async function getPushPermissionInfo(): Promise<PushPermissionInfo> {
    try {
        return normalise(await pushTokens.getPermission());
    } catch (error) {
        console.error('Failed to get push notification permissions:', error);
        return { status: 'undetermined', granted: false, canAskAgain: false };
    }
}

let hasAsked = false;

/** Shows the system's dialog. */
async function askForPermission(): Promise<PushPermissionInfo> {
    hasAsked = true;
    return normalise(await pushTokens.requestPermission());
}

/**
 * Asks for the permission if the system still allows that. Otherwise opens the system's settings, the only place where
 * it can still be given.
 */
export async function requestPushPermissionOrOpenSettings(): Promise<PushPermissionRequestResult> {
    const current = await getPushPermissionInfo();
    if (current.granted) return { granted: true, openedSettings: false, permission: current };
    if (!current.canAskAgain) {
        if (!(await openAppSettings())) throw new Error("The system's settings did not open");
        return { granted: false, openedSettings: true, permission: current };
    }
    const permission = await askForPermission();
    return { granted: permission.granted, openedSettings: false, permission };
}

const PUSH_SERVICE_LIMIT_MS = 15_000;

/** This asks over the network. The library has no time limit of its own, and no way to cancel. */
function askPushService(projectId: string): Promise<string | null> {
    return withTimeLimit(PUSH_SERVICE_LIMIT_MS, (signal) =>
        Promise.race([
            pushTokens.getDeviceToken(projectId),
            new Promise<never>((_, giveUp) => signal.addEventListener('abort', giveUp)),
        ]),
    );
}

/** This device's token, or the last one that was registered. */
export async function getCurrentExpoPushToken(): Promise<string | null> {
    const remembered = loadRegisteredPushToken();
    const { projectId } = pushTokens;
    if (!projectId || !(await getPushPermissionInfo()).granted) return remembered;
    try {
        return (await askPushService(projectId)) || remembered;
    } catch (error) {
        console.error('Failed to get Expo push token:', error);
        return remembered;
    }
}

/** The token by which the relay's list names this device. Some phones have only the other push service. */
export const getOwnPushToken = async (): Promise<string | null> =>
    (await getCurrentExpoPushToken()) ?? loadRegisteredHuaweiPushToken();

/**
 * Registers this device for the account's notifications. Called at each return to the app, and may ask the person for
 * permission. Closing that dialog also counts as a return, and for the system a second "no" is final. So while the app
 * runs the person is asked only once by itself, and again only if they wait for the answer (`impatient`).
 */
export async function syncCurrentPushToken(
    account: RelayAccount,
    patience: { impatient?: boolean } = {},
): Promise<PushSyncResult> {
    let permission = await getPushPermissionInfo();
    const mayAsk = permission.canAskAgain && (patience.impatient || !hasAsked);
    if (!permission.granted && mayAsk) permission = await askForPermission();
    const previous = loadRegisteredPushToken();
    const { projectId } = pushTokens;
    if (!permission.granted) return { registered: false, token: previous, permission };

    // Most phones have only one of the two services, so each is asked whatever becomes of the other.
    const other = syncHuaweiPushToken(account);
    let failure: unknown;
    try {
        if (projectId) {
            const token = await askPushService(projectId);
            if (!token) throw new Error('The push service gave no token');
            await replaceToken(account, previous, token, patience);
            return { registered: true, token, permission };
        }
    } catch (error) {
        failure = error;
    }
    await whilePatient(other);
    const otherToken = loadRegisteredHuaweiPushToken();
    if (failure && !otherToken) throw failure;
    return { registered: otherToken !== null, token: otherToken ?? previous, permission };
}

/** The old token is removed last, so that the account always has a token of this device. */
async function replaceToken(
    account: RelayAccount,
    previous: string | null,
    token: string,
    patience: { impatient?: boolean },
): Promise<void> {
    await registerDeviceToken(account, token, 'expo', patience);
    if (!previous || previous === token) return;
    try {
        await unregisterPushToken(account, previous, patience);
    } catch (error) {
        console.error('Failed to unregister previous push token:', error);
    }
}

export async function removePushToken(account: RelayAccount, token: string): Promise<void> {
    await unregisterPushToken(account, token, { impatient: true });
    if (token === loadRegisteredPushToken()) clearRegisteredPushToken();
    if (token === loadRegisteredHuaweiPushToken()) clearRegisteredHuaweiPushToken();
}

/** How the list of registered devices names this one. */
export interface PushDeviceMetadata {
    deviceLabel: string;
    appLabel: string | null;
}

export function getCurrentPushDeviceMetadata(): PushDeviceMetadata {
    const { deviceName, deviceModel, osName, osVersion, version, build, isPhysicalDevice } = appIdentity;
    const system = [osName || 'android', osVersion].filter(Boolean).join(' ');
    const app = [version && `Ombrix ${version}`, build && `build ${build}`, !isPhysicalDevice && 'simulator'];
    return {
        deviceLabel: [deviceName, deviceModel !== deviceName && deviceModel, system]
            .filter((part) => part && part.trim() !== '')
            .join(' • '),
        appLabel: app.filter(Boolean).join(' • ') || null,
    };
}
