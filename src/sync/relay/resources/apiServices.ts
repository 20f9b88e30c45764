import { HttpError } from '@/utils/errors/httpError';
import { fieldsOf } from '@/utils/values/fields';
import { callRelay, type RelayAccount, type RelayCall } from '../relayCall';
import { successOr } from '../successOr';

/** The links of the account to GitHub and to the vendors of agents. */

/** `url` is where the person gives their consent. It is whatever the relay said: check it before opening it. */
export function getGitHubOAuthParams(account: RelayAccount): Promise<{ url?: unknown }> {
    return callService(account, {
        path: '/v1/connect/github/params',
        contentType: true,
        failure: 'Failed to get GitHub OAuth params',
        refusals: { 400: 'GitHub OAuth not configured' },
        read: async (response) => fieldsOf(await response.json()),
    });
}

export function disconnectGitHub(account: RelayAccount): Promise<void> {
    return disconnect(account, 'github', 'GitHub');
}

export function disconnectService(account: RelayAccount, vendor: string): Promise<void> {
    return disconnect(account, vendor, vendor);
}

function disconnect(account: RelayAccount, id: string, name: string): Promise<void> {
    return callService(account, {
        method: 'DELETE',
        path: `/v1/connect/${encodeURIComponent(id)}`,
        failure: `Failed to disconnect ${name}`,
        refusals: { 404: `${name} account not connected` },
        goneMeanwhile: () => {},
        read: successOr(`Failed to disconnect ${name} account`),
    });
}

/** For the statuses in `refusals`, the relay's own error text counts more than ours. */
async function callService<T>(account: RelayAccount, call: RelayCall<T>): Promise<T> {
    try {
        return await callRelay(account, { ...call, impatient: true });
    } catch (error) {
        if (!(error instanceof HttpError) || !error.detail || !call.refusals?.[error.status]) throw error;
        throw new HttpError(error.detail, error.status, error.detail);
    }
}
