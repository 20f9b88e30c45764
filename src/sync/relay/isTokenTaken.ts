import { sendToRelay } from './relayCall';
import { getServerUrl } from './serverConfig';

const SILENCE_MS = 10_000;

/** Whether the account's relay accepts this token. Called before the app begins to use the token. */
export async function isTokenTaken(token: string): Promise<boolean> {
    const headers = { Authorization: `Bearer ${token}` };
    const { status } = await sendToRelay(`${getServerUrl()}/v1/account/profile`, { headers, silenceMs: SILENCE_MS });
    return status !== 401;
}
