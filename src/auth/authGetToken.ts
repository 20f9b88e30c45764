import { encodeBase64 } from '@/encryption/base64';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import { attemptRelayCall } from '@/sync/relay/relayCall';
import { getChosenServerUrl } from '@/sync/relay/serverConfig';
import { noteIssuer } from '@/sync/relay/tokenIssuers';

const CHALLENGE_BYTES = 32;
const TIMEOUT_MS = 10_000;

/** Proves that this device has the account secret, without revealing it. */
export function authChallenge(secret: Uint8Array) {
    const { publicKey, privateKey } = sodium.signKeyPairFromSeed(secret);
    const challenge = random.bytes(CHALLENGE_BYTES);
    return { challenge, signature: sodium.sign(challenge, privateKey), publicKey };
}

/**
 * Gets the access token of the account that the secret belongs to. For an unknown secret the relay creates a new
 * account.
 */
export async function authGetToken(secret: Uint8Array, server = getChosenServerUrl()): Promise<string | undefined> {
    const { challenge, signature, publicKey } = authChallenge(secret);
    const token = await attemptRelayCall(server, null, {
        method: 'POST',
        path: '/v1/auth',
        body: {
            challenge: encodeBase64(challenge),
            signature: encodeBase64(signature),
            publicKey: encodeBase64(publicKey),
        },
        failure: 'Failed to sign in',
        timeoutMs: TIMEOUT_MS,
        read: async (response) => ((await response.json()) as { token?: string }).token,
    });
    if (token) noteIssuer(token, server);
    return token;
}
