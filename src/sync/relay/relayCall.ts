import { backoff } from '@/utils/async/time';
import { HttpError } from '@/utils/errors/httpError';
import { getJorviClientId } from './clientIdentity';
import type { HttpAnswer } from './httpAnswer';
import { type RelayAccount, type Sending, sendRequest } from './sendRequest';
import { getServerUrl, isRelayOrigin } from './serverConfig';

export type { RelayAccount };

export interface RelayCall<T> {
    method?: 'GET' | 'POST' | 'DELETE';
    path: string;
    /** Sent as JSON. */
    body?: unknown;
    /** Whether to send the content type of JSON. By default only a call with a body sends it. */
    contentType?: boolean;
    /** The error message for a refusal. The status is added to it. */
    failure: string;
    /** Error messages of their own for certain statuses. */
    refusals?: Record<number, string>;
    /** Gives the result for a 404, if a missing record is no error. */
    missing?: () => T;
    /**
     * Gives the result for a 404 after a failed attempt: that attempt may have deleted the record, and only its answer
     * was lost.
     */
    goneMeanwhile?: () => T;
    /** Reads the relay's answer. If this throws, the attempt counts as failed. */
    read: (response: HttpAnswer) => Promise<T>;
    signal?: AbortSignal;
    /** A person looks at a spinner meanwhile: the call gives up within seconds. */
    impatient?: boolean;
    /** The number of attempts, for a caller that tries again by itself. */
    attempts?: number;
    /** A relay other than the one in use, by its address. */
    server?: string;
    /** How long the relay may send nothing before the attempt fails. */
    timeoutMs?: number;
}

const CLIENT_HEADER = 'X-Ombrix-Client';

const IMPATIENT_ATTEMPTS = 3;
const IMPATIENT_SILENCE_MS = 6_000;
/** The slowest upload that the time limit allows for: the relay does not answer before it has the whole request. */
const SLOWEST_BYTES_PER_MS = 4;

/** One authorised call to the relay. Sending, checking and reading are tried again together. */
export function callRelay<T>(account: RelayAccount, call: RelayCall<T>): Promise<T> {
    const tuned = call.impatient ? { ...impatience(call.body), ...call } : call;
    const { server = getServerUrl(), signal, attempts } = tuned;
    const again = { ...tuned, missing: call.missing ?? call.goneMeanwhile };
    let made = 0;
    return backoff(() => attemptRelayCall(server, account, made++ === 0 ? tuned : again), { signal, attempts });
}

function impatience(body: unknown) {
    const sendingMs = JSON.stringify(body ?? '').length / SLOWEST_BYTES_PER_MS;
    return { attempts: IMPATIENT_ATTEMPTS, timeoutMs: IMPATIENT_SILENCE_MS + sendingMs };
}

/** A single attempt, for callers that try again in their own way. `account` is null for signing in and pairing. */
export async function attemptRelayCall<T>(
    server: string,
    account: RelayAccount | null,
    call: RelayCall<T>,
): Promise<T> {
    const { method = 'GET', body, contentType = body !== undefined, signal, timeoutMs: silenceMs } = call;
    const response = await sendToRelay(server + call.path, {
        method,
        account,
        ...(contentType && { headers: { 'Content-Type': 'application/json' } }),
        ...(body !== undefined && { body: JSON.stringify(body) }),
        signal,
        silenceMs,
    });
    if (response.ok) return call.read(response);
    if (response.status === 404 && call.missing) return call.missing();
    const message = call.refusals?.[response.status] ?? `${call.failure}: ${response.status}`;
    throw new HttpError(message, response.status, await readDetail(response));
}

/** A request that names this client. For callers that judge the answer themselves, whatever its status. */
export function sendToRelay(url: string, sending: Sending): Promise<HttpAnswer> {
    const headers = new Headers(sending.headers);
    if (!headers.has(CLIENT_HEADER)) headers.set(CLIENT_HEADER, getJorviClientId());
    return sendRequest(url, { ...sending, headers });
}

/** Only the relay is told which client asks, not a storage service that it has named. */
export function clientHeaderAt(url: string): Record<string, string> {
    return isRelayOrigin(url) ? { [CLIENT_HEADER]: getJorviClientId() } : {};
}

/** The relay explains itself as `{error}`; a gateway before it may send a whole page. */
async function readDetail(response: HttpAnswer): Promise<string> {
    const text = await response.text();
    try {
        const { error } = JSON.parse(text) as { error?: unknown };
        return typeof error === 'string' ? error : '';
    } catch {
        return text.slice(0, 200);
    }
}
