/*
 * Carries out what the push rows offer: asking for the permission, registering this device again
 * and deleting a token. The first two put the permission they got on the screen, reload the list
 * and then tell the result; a deletion is confirmed in a separate call before deleteToken runs.
 * Errors caught on the way go through fail, which logs a summary and shows a text that fits the
 * action.
 */
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import type { Credentials } from '@/sync/relay/credentials';
import {
    removePushToken,
    requestPushPermissionOrOpenSettings,
    syncCurrentPushToken,
} from '@/sync/relay/push/pushRegistration';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { formatPushTokenFingerprint } from './pushTexts';
import type { PushState } from './usePushState';

/** The actions of the push rows. Each tells the person how it went, and none rejects. */

type Screen = Pick<PushState, 'reload' | 'showPermission'>;

export async function requestPermission(credentials: Credentials | null, screen: Screen): Promise<void> {
    if (!credentials) return;
    try {
        const { granted, openedSettings, permission } = await requestPushPermissionOrOpenSettings();
        // Shown before the registration starts, so the permission row is right even if the
        // registration then throws.
        screen.showPermission(permission);
        // Without the permission the && stops here and no registration is tried; isRegistered is
        // then false.
        const isRegistered = granted && (await syncCurrentPushToken(credentials, { impatient: true })).registered;
        // Awaited before the message, so the list behind it has been asked for again by then.
        await screen.reload();
        // The order of the cases matters. A granted permission with a failed registration is told
        // as a failure, and the hint about the system's settings comes up only when the permission
        // was not granted and the settings were opened.
        if (isRegistered) Modal.alert(t('common.success'), t('settingsAccount.pushEnabled'));
        else if (granted) tellFailure(t('settingsAccount.pushRequestFailed'));
        else if (openedSettings)
            Modal.alert(t('settingsAccount.openSettingsTitle'), t('settingsAccount.openSettingsBody'));
        else tellFailure(t('settingsAccount.pushNotGranted'));
    } catch (error) {
        fail('Failed to request push permission:', error, t('settingsAccount.pushRequestFailed'));
    }
}

export async function registerAgain(credentials: Credentials | null, screen: Screen): Promise<void> {
    if (!credentials) return;
    try {
        // Registers without asking for the permission. If it is missing, the result carries it,
        // and the message below says that push is not enabled instead of blaming the registration.
        const { registered, permission } = await syncCurrentPushToken(credentials, { impatient: true });
        screen.showPermission(permission);
        await screen.reload();
        if (registered) Modal.alert(t('common.success'), t('settingsAccount.pushTokenRefreshed'));
        else
            tellFailure(
                permission.granted ? t('settingsAccount.pushRefreshFailed') : t('settingsAccount.pushNotEnabled'),
            );
    } catch (error) {
        fail('Failed to refresh push token:', error, t('settingsAccount.pushRefreshFailed'));
    }
}

/**
 * Resolves to the person's answer and deletes nothing itself. The question shows the shortened
 * token, the same text as the title of its row.
 */
export function confirmTokenDeletion(token: string): Promise<boolean> {
    const question = `Remove ${formatPushTokenFingerprint(token)} from your account?`;
    return Modal.confirm('Delete Push Token', question, { confirmText: t('common.delete'), destructive: true });
}

export async function deleteToken(credentials: Credentials, token: string, screen: Screen): Promise<void> {
    try {
        // Must be done before the reload, or the list read back could still hold the token. If it
        // throws, the reload is skipped and the row stays.
        await removePushToken(credentials, token);
        await screen.reload();
    } catch (error) {
        fail('Failed to delete push token:', error, t('settingsAccount.pushDeleteFailed'));
    }
}

/**
 * The log gets the summary of the error, the person only the translated text.
 */
function fail(logged: string, error: unknown, told: string): void {
    console.error(logged, summarizeError(error));
    tellFailure(told);
}
