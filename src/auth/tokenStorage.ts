import { secureStore } from '@/platform/storage/secureStore';
import type { Credentials } from '@/sync/relay/credentials';
import { delay } from '@/utils/async/time';

const AUTH_KEY = 'auth_credentials';
/** Before each further attempt to read them. */
const READ_PAUSES_MS = [500, 2_000];

/** The signed-in state of the app. Failures are logged and count as signed out, or as not done. */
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

    /** Another tab of the browser has signed somebody in or out. A new token of the same account is neither. */
    hearOthers(listener: () => void): void {
        secureStore.hearOthers(AUTH_KEY, (before, now) => {
            if (secretIn(before) !== secretIn(now)) listener();
        });
    },
};

/**
 * A phone's key store may fail for a moment. Who then counted as signed out would be offered a new account, which takes
 * the place of perhaps the only copy of the old one's secret.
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

/** The engine's own message quotes the text around the fault, which here is the secret. */
function parse(stored: string): Credentials {
    try {
        return JSON.parse(stored) as Credentials;
    } catch {
        throw new Error('The stored credentials are not JSON');
    }
}
