import { sendRequest } from './sendRequest';
import { normalizeServerUrl } from './serverConfig';

type ServerCheck = 'valid' | 'refused' | 'notOmbrix' | 'unreachable';

/** What a relay of ours says to whoever opens its address. */
const WELCOME = 'Welcome to Ombrix Server!';
const TIMEOUT_MS = 10_000;
const MAX_PAGE_BYTES = 4 * 2 ** 20;

/** Asks a server what it is, without telling it who asks. */
export async function checkServer(url: string): Promise<ServerCheck> {
    try {
        const response = await sendRequest(`${normalizeServerUrl(url)}/`, {
            headers: { Accept: 'text/plain' },
            credentials: 'omit',
            // An address that leads on to another is of no use: neither the socket nor the token would follow.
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
