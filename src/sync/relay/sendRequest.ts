import { withTimeLimit } from '@/utils/async/timeLimit';
import type { Credentials } from './credentials';
import { type HttpAnswer, readAnswer } from './httpAnswer';
import { isRelayOrigin } from './serverConfig';
import { issuerOf } from './tokenIssuers';
import { currentToken, tokenAfterRefusal } from './tokenRenewal';

/** The account that makes a call. */
export type RelayAccount = Pick<Credentials, 'token'>;

export interface Sending extends RequestInit {
    /** The account whose token is sent, unless the headers contain another one. */
    account?: RelayAccount | null;
    /** How long the server may send nothing. An answer that keeps coming may take as long as the connection needs. */
    silenceMs?: number;
    maxBytes?: number;
    /** Called when the answer begins to arrive. A failure after that means that it could not be read. */
    onAnswering?: () => void;
    fetch?: (url: string, init: RequestInit) => Promise<Response>;
}

const SILENCE_MS = 60_000;
/** Far more than any list or page of messages, and less than the phone's memory. */
const MAX_ANSWER_BYTES = 128 * 2 ** 20;

/**
 * Makes a single attempt. All requests with the account's token go through here. Resolves to the answer, whatever its
 * status, once it has arrived completely. The request is repeated only if the relay no longer accepts the token and
 * there is a new one.
 */
export async function sendRequest(url: string, { account, ...sending }: Sending = {}): Promise<HttpAnswer> {
    if (!account || new Headers(sending.headers).has('Authorization')) return exchange(url, sending);
    const token = currentToken(account.token);
    const answer = await exchange(url, sending, token);
    const renewed = answer.status === 401 ? await tokenAfterRefusal(token) : null;
    return renewed ? exchange(url, sending, renewed) : answer;
}

async function exchange(url: string, sending: Omit<Sending, 'account'>, token?: string): Promise<HttpAnswer> {
    const { silenceMs = SILENCE_MS, maxBytes = MAX_ANSWER_BYTES, onAnswering, fetch: send, ...init } = sending;
    const headers = new Headers(init.headers);
    if (token !== undefined) headers.set('Authorization', bearer(token, url));

    const attempt = async (signal: AbortSignal, renew: () => void) => {
        const response = await (send ?? fetch)(url, { ...init, headers, signal });
        renew();
        onAnswering?.();
        return readAnswer(response, { maxBytes, signal, onProgress: renew });
    };
    return withTimeLimit(silenceMs, attempt, init.signal);
}

function bearer(token: string, url: string): string {
    const issuer = issuerOf(token);
    if (issuer && !isRelayOrigin(url, issuer)) throw new Error('The account belongs to another relay');
    return `Bearer ${token}`;
}
