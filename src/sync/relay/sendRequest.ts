import { withTimeLimit } from '@/utils/async/timeLimit';
import type { Credentials } from './credentials';
import { type HttpAnswer, readAnswer } from './httpAnswer';
import { isRelayOrigin } from './serverConfig';
import { issuerOf } from './tokenIssuers';
import { currentToken, tokenAfterRefusal } from './tokenRenewal';

/** Whoever makes an authorised call. */
export type RelayAccount = Pick<Credentials, 'token'>;

export interface Sending extends RequestInit {
    /** Whose token goes along, unless the headers name another. */
    account?: RelayAccount | null;
    /** How long the other side may say nothing. An answer that keeps coming takes as long as the line needs. */
    silenceMs?: number;
    maxBytes?: number;
    /** The answer has begun: a failure from here on is one of reading it. */
    onAnswering?: () => void;
    fetch?: (url: string, init: RequestInit) => Promise<Response>;
}

const SILENCE_MS = 60_000;
/** Far more than any list or page of messages, and less than the phone's memory. */
const MAX_ANSWER_BYTES = 128 * 2 ** 20;

/**
 * One attempt, and the one place that sends the account's token. Resolves to any answer, once the whole of it is here.
 * Only where the relay no longer takes the token, and gives another one, is it made again.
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
