import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { encryptBox } from '@/encryption/libsodium';
import type { Credentials } from '@/sync/relay/credentials';
import { attemptRelayCall } from '@/sync/relay/relayCall';
import { getServerUrl } from '@/sync/relay/serverConfig';

/** The computer asked too long ago, or asks another relay. */
export class AuthRequestNotFoundError extends Error {
    override readonly name = 'AuthRequestNotFoundError';

    constructor() {
        super('Auth request not found');
    }
}

interface RequestStatus {
    /** "not_found", "authorized" or "pending". */
    status: string;
    supportsV2?: boolean;
}

/**
 * The public keys that this phone has answered. The relay's confirmation may have been lost, and then a second attempt
 * finds the request answered.
 */
const answeredHere = new Set<string>();

const TIMEOUT_MS = 15_000;
const ANSWER_VERSION = 0;

/** Lets the computer with this public key into the account. Resolves as `authApprove`. */
export function approveTerminal(
    { token, secret }: Credentials,
    contentDataKey: Uint8Array,
    publicKey: Uint8Array,
): Promise<boolean> {
    const legacyAnswer = encryptBox(decodeBase64(secret, 'base64url'), publicKey);
    const answerV2 = encryptBox(Uint8Array.of(ANSWER_VERSION, ...contentDataKey), publicKey);
    return authApprove(token, publicKey, legacyAnswer, answerV2);
}

/**
 * Answers a computer's request to join the account. An older computer gets the account secret itself, a newer one only
 * the public key for content; the relay tells which answer is needed. Resolves to false if another device has answered
 * before, perhaps for another account: then nobody here knows whether the computer joins this one.
 */
export async function authApprove(
    token: string,
    publicKey: Uint8Array,
    legacyAnswer: Uint8Array,
    answerV2: Uint8Array,
): Promise<boolean> {
    const server = getServerUrl();
    const key = encodeBase64(publicKey);
    const failure = 'Failed to connect terminal';
    const { status, supportsV2 } = await attemptRelayCall(server, null, {
        path: `/v1/auth/request/status?publicKey=${encodeURIComponent(key)}`,
        failure,
        timeoutMs: TIMEOUT_MS,
        read: async (response) => (await response.json()) as RequestStatus,
    });
    if (status === 'not_found') throw new AuthRequestNotFoundError();
    if (status !== 'pending') return answeredHere.has(key);
    answeredHere.add(key);
    await attemptRelayCall(
        server,
        { token },
        {
            method: 'POST',
            path: '/v1/auth/response',
            body: { publicKey: key, response: encodeBase64(supportsV2 ? answerV2 : legacyAnswer) },
            failure,
            timeoutMs: TIMEOUT_MS,
            read: async () => {},
        },
    );
    return true;
}
