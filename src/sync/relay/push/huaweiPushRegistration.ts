import { loadHuaweiPush } from '@/platform/notifications/huaweiPush';
import type { HuaweiPush } from '@/platform/notifications/huaweiPush.types';
import { errorMessage } from '@/utils/errors/errorMessage';
import { loadRegisteredHuaweiPushToken } from '../../storage/persistence';
import type { RelayAccount } from '../relayCall';
import { registerDeviceToken } from './deviceToken';

const TOKEN_SCOPE = 'HCM';

/** The account for which new tokens are registered. Null after a log-out. */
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
        // Before the call, because an older service gives no token as its answer, but tells it here.
        listen(push);
        const token = tokenOf(await push.getToken(TOKEN_SCOPE));
        if (token && token !== loadRegisteredHuaweiPushToken()) await registerDeviceToken(current, token, 'huawei');
    } catch (error) {
        console.log('[huawei-push] getToken failed (no HMS Core?):', errorMessage(error));
    }
}

function listen(push: HuaweiPush): void {
    stopListening ??= push.onTokenReceived((payload) => {
        const token = tokenOf(payload);
        if (!token || !account) return;
        registerDeviceToken(account, token, 'huawei').catch((error) => {
            console.log('[huawei-push] token refresh re-register failed:', errorMessage(error));
        });
    });
}

/** Forgets the account, and hears of no new token any more. */
export function resetHuaweiPushState(): void {
    account = null;
    stopListening?.();
    stopListening = null;
}

function tokenOf(answer: unknown): string | null {
    const record = answer as { result?: unknown; token?: unknown } | null | undefined;
    const token = typeof answer === 'string' ? answer : (record?.result ?? record?.token);
    return typeof token === 'string' && token ? token : null;
}
