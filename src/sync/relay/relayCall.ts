import { HttpError } from '@/utils/httpError';
import { backoff } from '@/utils/time';
import { withTimeLimit } from '@/utils/timeLimit';
import { getJorviClientId } from './clientIdentity';
import type { Credentials } from './credentials';
import { getServerUrl } from './serverConfig';

/** Whoever makes an authorised call. */
export type RelayAccount = Pick<Credentials, 'token'>;

export interface RelayCall<T> {
    method?: 'GET' | 'POST' | 'DELETE';
    path: string;
    /** Sent as JSON. */
    body?: unknown;
    /** Says that the content is JSON, which goes without saying for a call with a body. */
    contentType?: boolean;
    /** What a refusal says; the status follows it. */
    failure: string;
    /** Refusals with words of their own. */
    refusals?: Record<number, string>;
    /** The answer that a 404 stands for, where a missing record is an answer. */
    missing?: () => T;
    /** Reads what the relay answered. A failure counts as a failed attempt. */
    read: (response: Response) => Promise<T>;
    signal?: AbortSignal;
    /** A relay other than the one in use, by its address. */
    server?: string;
    /** How long an attempt may take. */
    timeoutMs?: number;
}

const TIMEOUT_MS = 60_000;

/** One authorised call to the relay. Sending, checking and reading are tried again together. */
export function callRelay<T>(account: RelayAccount, call: RelayCall<T>): Promise<T> {
    const { server = getServerUrl(), signal } = call;
    return backoff(() => attemptRelayCall(server, account, call), { signal });
}

/**
 * A single attempt, for callers that have their own way of trying again. Signing in and pairing ask without an account.
 */
export function attemptRelayCall<T>(server: string, account: RelayAccount | null, call: RelayCall<T>): Promise<T> {
    const { method = 'GET', body, contentType = body !== undefined } = call;
    const attempt = async (signal: AbortSignal) => {
        const response = await fetch(server + call.path, {
            method,
            headers: {
                ...(account ? authorization(account) : identification()),
                ...(contentType && { 'Content-Type': 'application/json' }),
            },
            ...(body !== undefined && { body: JSON.stringify(body) }),
            signal,
        });
        if (response.ok) return call.read(response);
        if (response.status === 404 && call.missing) return call.missing();
        const message = call.refusals?.[response.status] ?? `${call.failure}: ${response.status}`;
        throw new HttpError(message, response.status, await readDetail(response));
    };
    return withTimeLimit(call.timeoutMs ?? TIMEOUT_MS, attempt, call.signal);
}

/** The relay explains itself as `{error}`; a gateway before it may send a whole page. */
async function readDetail(response: Response): Promise<string> {
    const text = await response.text().catch(() => '');
    try {
        const { error } = JSON.parse(text) as { error?: unknown };
        return typeof error === 'string' ? error : '';
    } catch {
        return text.slice(0, 200);
    }
}

/** What tells the relay who asks, and with which client. */
export function authorization(account: RelayAccount): Record<string, string> {
    return { Authorization: `Bearer ${account.token}`, ...identification() };
}

const identification = () => ({ 'X-Ombrix-Client': getJorviClientId() });
