/*
 * Signs a client in by its Ed25519 key: the signature over the challenge must fit the public key,
 * and the account belonging to that key then supplies the token. A failed check ends in a 401
 * before any account is opened.
 */
import { createPublicKey, verify } from 'node:crypto';
import { z } from 'zod';
import type { Accounts } from '../accounts';
import { bytes } from '../http/fields';
import { openRoute, Refusal, type Route } from '../http/route';

export function signInRoutes(accounts: Accounts): Route[] {
    return [
        openRoute({
            method: 'POST',
            path: '/v1/auth',
            body: z.object({ challenge: bytes(32), signature: bytes(64), publicKey: bytes(32) }),
            answer: ({ body }) => {
                if (!isSigned(body)) {
                    throw new Refusal(401, 'Invalid signature');
                }
                return { token: accounts.open(body.publicKey).token };
            },
        }),
    ];
}

function isSigned({ challenge, signature, publicKey }: Record<'challenge' | 'signature' | 'publicKey', string>) {
    // A JWK holds the key as base64url, while the request has plain base64.
    const x = Buffer.from(publicKey, 'base64').toString('base64url');
    try {
        const key = createPublicKey({ key: { kty: 'OKP', crv: 'Ed25519', x }, format: 'jwk' });
        // The algorithm is null because Ed25519 has its hash built in.
        return verify(null, Buffer.from(challenge, 'base64'), key, Buffer.from(signature, 'base64'));
    } catch {
        // `verify` throws if the 32 bytes are no valid key.
        return false;
    }
}
