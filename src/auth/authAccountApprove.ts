import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { encryptBox } from '@/encryption/libsodium';
import type { Credentials } from '@/sync/relay/credentials';
import { attemptRelayCall } from '@/sync/relay/relayCall';
import { getServerUrl } from '@/sync/relay/serverConfig';

const PUBLIC_KEY_BYTES = 32;
const SILENCE_MS = 15_000;

/** Lets the device with this public key into the account: it gets the secret, sealed so that only it can read it. */
export async function approveDevice({ token, secret }: Credentials, publicKey: Uint8Array): Promise<void> {
    if (publicKey.length !== PUBLIC_KEY_BYTES) throw new Error('The link holds no public key');
    await authAccountApprove(token, publicKey, encryptBox(decodeBase64(secret, 'base64url'), publicKey));
}

/** Makes a single attempt: if it fails, the other device still shows its code, and the user can scan it again. */
export function authAccountApprove(token: string, publicKey: Uint8Array, sealedSecret: Uint8Array): Promise<void> {
    return attemptRelayCall(
        getServerUrl(),
        { token },
        {
            method: 'POST',
            path: '/v1/auth/account/response',
            body: { publicKey: encodeBase64(publicKey), response: encodeBase64(sealedSecret) },
            failure: 'Failed to link device',
            timeoutMs: SILENCE_MS,
            read: async () => {},
        },
    );
}
