import { decodeBase64 } from '@/encryption/base64';
import { summarizeError } from '@/utils/errors/errorSummary';
import { authGetToken } from './authGetToken';
import { isAccountEmpty } from './isAccountEmpty';
import { normalizeSecretKey } from './secretKeyBackup';

type Failure = 'invalidKey' | 'unreachable' | 'notSignedIn';

interface Steps {
    /** Whether the person wants the account though nothing is in it: the relay makes one for every key, also a mistyped. */
    confirmEmpty(): Promise<boolean>;
    login(token: string, secret: string): Promise<void>;
}

/**
 * Signs in with a typed secret key. The relay takes every key that is one, so only its form can make it invalid: whoever
 * is told so may throw the paper away.
 */
export async function restoreAccount(typed: string, steps: Steps): Promise<'restored' | 'declined' | Failure> {
    let failure: Failure = 'invalidKey';
    try {
        const secret = normalizeSecretKey(typed);
        failure = 'unreachable';
        const token = await authGetToken(decodeBase64(secret, 'base64url'));
        if (!token) throw new Error('The relay gave no token');
        if ((await isAccountEmpty(token)) && !(await steps.confirmEmpty())) return 'declined';
        failure = 'notSignedIn';
        await steps.login(token, secret);
        return 'restored';
    } catch (error) {
        console.error('Restore error:', summarizeError(error));
        return failure;
    }
}
