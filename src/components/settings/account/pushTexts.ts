/*
 * Turns the push permission and the registered tokens into the texts of the settings rows. The
 * functions keep no state and call no service. The fingerprint serves the titles, the deletion
 * question and the token line of a registration alike, so a token looks the same in each.
 */
import type { PushToken } from '@/sync/relay/push/apiPush';
import type { PushPermissionInfo } from '@/sync/relay/push/pushRegistration';

export function formatPushPermissionLabel(permission: PushPermissionInfo | null): string {
    if (!permission) return 'Loading';
    if (permission.granted) return 'Allowed';
    // Reached without a grant only. Any status other than "denied" reads as not requested.
    return permission.status === 'denied' ? 'Denied' : 'Not requested';
}

export function formatPushPermissionSubtitle(permission: PushPermissionInfo | null): string {
    if (!permission) return 'Checking push notification permissions for this device.';
    if (permission.granted) return 'This device can receive push notifications.';
    return permission.canAskAgain
        ? 'The system prompt can still be shown again from the app.'
        : 'The system has stopped prompting. Open system settings to enable notifications again.';
}

/** Enough to tell tokens apart, too little to send a notification with. */
export function formatPushTokenFingerprint(token: string): string {
    // Takes off the wrapper in both spellings, ExpoPushToken[…] and ExponentPushToken[…], since
    // its letters are the same for every such token and would fill the six shown at the start.
    const bare = token.replace(/^Expo(nent)?PushToken\[/, '').replace(/\]$/, '');
    // Twelve is twice six: up to there the two ends would overlap or just meet, so the token is
    // shown whole.
    return bare.length <= 12 ? bare : `${bare.slice(0, 6)}…${bare.slice(-6)}`;
}

export function formatPushTimestamp(milliseconds: number): string {
    return new Date(milliseconds).toLocaleString();
}

interface Device {
    isCurrentDevice: boolean;
    currentDeviceLabel: string;
    currentAppLabel: string | null;
}

/**
 * The relay's ids are far shorter. This keeps a wrong one from filling the screen, as the text may take any number of
 * lines.
 */
const LONGEST_ID = 100;

export function buildPushTokenSubtitle({ id, token, createdAt, updatedAt }: PushToken, device: Device): string {
    // The filter drops a missing app label, which would otherwise leave an empty line. The labels
    // describe this device, so another device's token gets a fixed line instead.
    const owner = device.isCurrentDevice
        ? [device.currentDeviceLabel, device.currentAppLabel].filter(Boolean)
        : ['Other device or stale registration'];
    return [
        ...owner,
        `Registered: ${formatPushTimestamp(createdAt)}`,
        `Last seen: ${formatPushTimestamp(updatedAt)}`,
        `Server ID: ${id.slice(0, LONGEST_ID)}`,
        `Token: ${formatPushTokenFingerprint(token)}`,
    ].join('\n');
}
