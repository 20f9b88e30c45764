import { decodeBase64 } from '@/encryption/base64';
import { summarizeError } from '@/utils/errors/errorSummary';
import { authGetToken } from './authGetToken';
import { normalizeSecretKey } from './secretKeyBackup';

type Failure = 'invalidKey' | 'unreachable' | 'notSignedIn';

/**
 * Signs in with a typed secret key. The relay takes every key that is one, so only its form can make it invalid: whoever
 * is told so may throw the paper away.
 */
export async function restoreAccount(
    typed: string,
    login: (token: string, secret: string) => Promise<void>,
): Promise<'restored' | Failure> {
    let failure: Failure = 'invalidKey';
    try {
        const secret = normalizeSecretKey(typed);
        failure = 'unreachable';
        const token = await authGetToken(decodeBase64(secret, 'base64url'));
        if (!token) throw new Error('The relay gave no token');
        failure = 'notSignedIn';
        await login(token, secret);
        return 'restored';
    } catch (error) {
        console.error('Restore error:', summarizeError(error));
        return failure;
    }
}
