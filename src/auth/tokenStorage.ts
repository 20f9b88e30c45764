import { secureStore } from '@/platform/storage/secureStore';
import type { Credentials } from '@/sync/relay/credentials';
import { delay } from '@/utils/async/time';

const AUTH_KEY = 'auth_credentials';
/** The pause before each further attempt to read the credentials. */
const READ_PAUSES_MS = [500, 2_000];

/**
 * Stores the credentials of the signed-in account. Failures are logged: a failed read counts as signed out, and a
 * failed write returns false.
 */
export const TokenStorage = {
    async getCredentials(): Promise<Credentials | null> {
        try {
            const stored = await readPatiently();
            return stored ? parse(stored) : null;
        } catch (error) {
            console.error('Error getting credentials:', error);
            return null;
        }
    },

    async setCredentials(credentials: Credentials): Promise<boolean> {
        try {
            await secureStore.setItemAsync(AUTH_KEY, JSON.stringify(credentials));
            return true;
        } catch (error) {
            console.error('Error setting credentials:', error);
            return false;
        }
    },

    async removeCredentials(): Promise<boolean> {
        try {
            await secureStore.deleteItemAsync(AUTH_KEY);
            return true;
        } catch (error) {
            console.error('Error removing credentials:', error);
            return false;
        }
    },

    /**
     * Calls the listener when another tab of the browser has signed somebody in or out. A new token for the same
     * account does not count.
     */
    hearOthers(listener: () => void): void {
        secureStore.hearOthers(AUTH_KEY, (before, now) => {
            if (secretIn(before) !== secretIn(now)) listener();
        });
    },
};

/**
 * Reads the credentials, and tries again if the phone's key store fails for a moment. Otherwise the user would seem
 * signed out, and a new account would overwrite what may be the only copy of the old one's secret.
 */
async function readPatiently(): Promise<string | null> {
    for (const pause of READ_PAUSES_MS) {
        try {
            return await secureStore.getItemAsync(AUTH_KEY);
        } catch {
            await delay(pause);
        }
    }
    return secureStore.getItemAsync(AUTH_KEY);
}

function secretIn(stored: string | null): string | null {
    try {
        return stored && parse(stored).secret;
    } catch {
        return null;
    }
}

/** The error of `JSON.parse` may quote the text around the fault, which here is the secret. So it is replaced. */
function parse(stored: string): Credentials {
    try {
        return JSON.parse(stored) as Credentials;
    } catch {
        throw new Error('The stored credentials are not JSON');
    }
}
