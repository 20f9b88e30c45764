import { loadHuaweiPush } from '@/platform/notifications/huaweiPush';
import type { HuaweiPush } from '@/platform/notifications/huaweiPush.types';
import { errorMessage } from '@/utils/errors/errorMessage';
import { loadRegisteredHuaweiPushToken, saveRegisteredHuaweiPushToken } from '../../storage/persistence';
import type { RelayAccount } from '../relayCall';
import { registerPushToken } from './apiPush';

const TOKEN_SCOPE = 'HCM';

/** The account for which new tokens are registered. Null after a logout. */
let account: RelayAccount | null = null;
let stopListening: (() => void) | null = null;

/** Never throws: most phones do not have this push service, and use the other one. */
export async function syncHuaweiPushToken(current: RelayAccount): Promise<void> {
    let push: HuaweiPush;
    try {
        push = await loadHuaweiPush();
    } catch (error) {
        console.log('[huawei-push] HMS module unavailable:', errorMessage(error));
        return;
    }
    account = current;
    try {
        const token = tokenOf(await push.getToken(TOKEN_SCOPE));
        if (token && token !== loadRegisteredHuaweiPushToken()) await register(token);
    } catch (error) {
        console.log('[huawei-push] getToken failed (no HMS Core?):', errorMessage(error));
    }
    if (!account) return;
    stopListening ??= push.onTokenReceived((payload) => {
        const token = tokenOf(payload);
        if (!token) return;
        register(token).catch((error) => {
            console.log('[huawei-push] token refresh re-register failed:', errorMessage(error));
        });
    });
}

export function resetHuaweiPushState(): void {
    account = null;
    stopListening?.();
    stopListening = null;
}

async function register(token: string): Promise<void> {
    const registering = account;
    if (!registering) return;
    await registerPushToken(registering, token, 'huawei');
    // The user may have signed out meanwhile. Then nothing of the account may be stored on the device again.
    if (account) saveRegisteredHuaweiPushToken(token);
}

function tokenOf(answer: unknown): string | null {
    const record = answer as { result?: unknown; token?: unknown } | null | undefined;
    const token = typeof answer === 'string' ? answer : (record?.result ?? record?.token);
    return typeof token === 'string' && token ? token : null;
}
