import { decodeBase64 } from '@/encryption/base64';
import { summarizeError } from '@/utils/errors/errorSummary';
import { authGetToken } from './authGetToken';
import { isAccountEmpty } from './isAccountEmpty';
import { normalizeSecretKey } from './secretKeyBackup';

type Failure = 'invalidKey' | 'unreachable' | 'notSignedIn';

interface Steps {
    /**
     * Asks whether the user wants to sign in to an empty account. The relay creates an account for every key, also for
     * a mistyped one.
     */
    confirmEmpty(): Promise<boolean>;
    login(token: string, secret: string): Promise<void>;
}

/**
 * Signs in with a typed secret key. The relay accepts every well-formed key, so `invalidKey` only ever means a wrong
 * form. It must not be returned for any other failure: a user who reads that a key is invalid may throw it away.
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
