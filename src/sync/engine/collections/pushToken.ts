/*
 * Syncs the device's push token for the signed-in account and logs the outcome. Errors end in the
 * log, so a caller need not handle them.
 */
import { log } from '@/log';
import { syncCurrentPushToken } from '../../relay/push/pushRegistration';
import type { EngineContext } from '../engineContext';

/** Never fails: the next return to the app tries again. */
export async function registerPushToken(engine: EngineContext): Promise<void> {
    if (!engine.account) return;
    log.log('registerPushToken');
    try {
        const { registered, token, permission } = await syncCurrentPushToken(engine.account.credentials);
        // Tells whether there is a token, and keeps the token itself out of the log.
        const summary = { registered, hasToken: !!token, permission: permission.status };
        log.log(`Push token sync result: ${JSON.stringify(summary)}`);
        // A refused permission is no error here and is only logged.
        if (!permission.granted) console.log('Failed to get push token for push notification!');
    } catch (error) {
        log.log(`Failed to register push token: ${String(error)}`);
    }
}
