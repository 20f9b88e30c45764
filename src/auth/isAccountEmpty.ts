/*
 * Lists the account's machines and then its sessions at the relay that issued the token, and stops
 * at the first list that holds anything.
 */
import { attemptRelayCall, type RelayCall } from '@/sync/relay/relayCall';
import { issuerOf } from '@/sync/relay/tokenIssuers';

const SILENCE_MS = 6_000;

/** Whether the relay lists neither a computer nor a session. False when it cannot be asked. */
export async function isAccountEmpty(token: string): Promise<boolean> {
    const server = issuerOf(token);
    if (!server) return false;
    const list = <T>(call: Pick<RelayCall<T>, 'path' | 'read'>) =>
        attemptRelayCall(server, { token }, { ...call, failure: 'Failed to list', timeoutMs: SILENCE_MS });
    try {
        const machines = await list({ path: '/v1/machines', read: (answer) => answer.json() as Promise<unknown[]> });
        if (machines.length !== 0) return false;
        const { sessions } = await list({
            path: '/v1/sessions',
            read: (answer) => answer.json() as Promise<{ sessions: unknown[] }>,
        });
        return sessions.length === 0;
    } catch {
        // A timeout or refusal counts as not empty, so restoreAccount goes on to sign in without
        // asking the user to confirm an empty account.
        return false;
    }
}
