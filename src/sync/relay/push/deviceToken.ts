import { saveRegisteredHuaweiPushToken, saveRegisteredPushToken } from '../../storage/persistence';
import type { RelayAccount } from '../relayCall';
import { type PushProvider, registerPushToken } from './apiPush';

/** Aborted once a log-out has begun. After that the app is loaded anew. */
const registering = new AbortController();
const onTheirWay = new Map<PushProvider, string>();

/** Call it when a log-out begins: nothing that tells the relay of this phone may come later than what takes it back. */
export const endPushRegistration = (): void => registering.abort();

/** The token that the relay may have, though it has not confirmed that. */
export const tokenOnItsWay = (provider: PushProvider): string | null => onTheirWay.get(provider) ?? null;

/** Registers one of this phone's tokens for the account, and remembers it. */
export async function registerDeviceToken(
    account: RelayAccount,
    token: string,
    provider: PushProvider,
    patience: { impatient?: boolean } = {},
): Promise<void> {
    const { signal } = registering;
    if (signal.aborted) throw new Error('The user is signing out');
    onTheirWay.set(provider, token);
    await registerPushToken(account, token, provider, { ...patience, signal });
    if (signal.aborted) return;
    if (provider === 'expo') saveRegisteredPushToken(token);
    else saveRegisteredHuaweiPushToken(token);
    onTheirWay.delete(provider);
}
