import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { decryptBox } from '@/encryption/libsodium';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import type { HttpAnswer } from '@/sync/relay/httpAnswer';
import { attemptRelayCall } from '@/sync/relay/relayCall';
import { getChosenServerUrl } from '@/sync/relay/serverConfig';
import { noteIssuer } from '@/sync/relay/tokenIssuers';
import { delay, isLasting } from '@/utils/async/time';

/** The keys of a device that asks another one for access to its account. They are used only once. */
export interface AuthKeyPair {
    publicKey: Uint8Array;
    secretKey: Uint8Array;
}

interface LoginAnswer {
    /** "authorized", or anything else while nobody has answered. */
    state: string;
    token: string;
    /** The account secret, sealed for the asking device. */
    response: string;
}

const ASK_EVERY_MS = 1_000;
const TIMEOUT_MS = 15_000;

export function generateAuthKeyPair(): AuthKeyPair {
    const { publicKey, privateKey } = sodium.boxKeyPairFromSeed(random.bytes(32));
    return { publicKey, secretKey: privateKey };
}

/**
 * Asks the relay for access to an account. The first call registers the request, and each further one reads whether
 * another device has answered it.
 */
function ask<T>(server: string, { publicKey }: AuthKeyPair, read: (response: HttpAnswer) => Promise<T>): Promise<T> {
    return attemptRelayCall(server, null, {
        method: 'POST',
        path: '/v1/auth/account/request',
        body: { publicKey: encodeBase64(publicKey) },
        failure: 'Failed to ask for an account',
        timeoutMs: TIMEOUT_MS,
        read,
    });
}

/** Registers the request at the relay, so that another device can answer it. */
export async function authQRStart(keyPair: AuthKeyPair): Promise<'started' | 'refused' | 'unreachable'> {
    try {
        await ask(getChosenServerUrl(), keyPair, async () => {});
        return 'started';
    } catch (error) {
        console.log('Failed to create authentication request, please try again later.');
        return isLasting(error) ? 'refused' : 'unreachable';
    }
}

/**
 * Waits until another device has answered, for as long as it takes, and also while the relay cannot be reached. Null
 * when the wait was cancelled or has failed. `onProgress` gets the number of earlier checks that found no answer.
 */
export async function authQRWait(
    keyPair: AuthKeyPair,
    onProgress?: (count: number) => void,
    shouldCancel?: () => boolean,
): Promise<{ secret: Uint8Array; token: string } | null> {
    const server = getChosenServerUrl();
    let unanswered = 0;
    while (!shouldCancel?.()) {
        const answer = await ask(server, keyPair, async (response) => (await response.json()) as LoginAnswer).catch(
            (error) => (isLasting(error) ? 'refused' : 'unreachable'),
        );
        if (answer === 'refused') {
            console.log('\n\nFailed to check authentication status. Please try again.');
            return null;
        }
        if (answer !== 'unreachable') {
            if (answer.state === 'authorized') {
                noteIssuer(answer.token, server);
                return open(answer, keyPair);
            }
            onProgress?.(unanswered++);
        }
        await delay(ASK_EVERY_MS);
    }
    return null;
}

function open({ token, response }: LoginAnswer, { secretKey }: AuthKeyPair) {
    try {
        const secret = decryptBox(decodeBase64(response), secretKey);
        if (!secret) throw new Error('The answer was sealed for somebody else');
        console.log('\n\n✓ Authentication successful\n');
        return { secret, token };
    } catch {
        console.log('\n\nFailed to decrypt response. Please try again.');
        return null;
    }
}
