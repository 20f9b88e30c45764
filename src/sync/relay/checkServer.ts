import { sendRequest } from './sendRequest';
import { normalizeServerUrl } from './serverConfig';

type ServerCheck = 'valid' | 'refused' | 'notOmbrix' | 'unreachable';

/** The text that our relay shows at its address. */
const WELCOME = 'Welcome to Ombrix Server!';
const TIMEOUT_MS = 10_000;
const MAX_PAGE_BYTES = 4 * 2 ** 20;

/** Finds out whether a server is one of our relays, without sending it anything about the account. */
export async function checkServer(url: string): Promise<ServerCheck> {
    try {
        const response = await sendRequest(`${normalizeServerUrl(url)}/`, {
            headers: { Accept: 'text/plain' },
            credentials: 'omit',
            // An address that redirects to another is of no use: neither the socket nor the token would follow.
            redirect: 'manual',
            silenceMs: TIMEOUT_MS,
            maxBytes: MAX_PAGE_BYTES,
        });
        if (!response.ok) return 'refused';
        return (await response.text()).includes(WELCOME) ? 'valid' : 'notOmbrix';
    } catch {
        return 'unreachable';
    }
}
