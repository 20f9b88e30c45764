import { withTimeLimit } from '@/utils/timeLimit';

export type ServerCheck = 'valid' | 'refused' | 'notOmbrix' | 'unreachable';

/** What a relay of ours says to whoever opens its address. */
const WELCOME = 'Welcome to Ombrix Server!';
const TIMEOUT_MS = 10_000;

/** Asks a server what it is, without telling it who asks. */
export async function checkServer(url: string): Promise<ServerCheck> {
    try {
        return await withTimeLimit(TIMEOUT_MS, async (signal) => {
            const response = await fetch(url, { headers: { Accept: 'text/plain' }, credentials: 'omit', signal });
            if (!response.ok) return 'refused';
            return (await response.text()).includes(WELCOME) ? 'valid' : 'notOmbrix';
        });
    } catch {
        return 'unreachable';
    }
}
