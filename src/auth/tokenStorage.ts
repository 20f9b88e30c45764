import { secureStore } from '@/platform/storage/secureStore';
import type { Credentials } from '@/sync/relay/credentials';

const AUTH_KEY = 'auth_credentials';

/** The signed-in state of the app. Failures are logged and count as signed out, or as not done. */
export const TokenStorage = {
    async getCredentials(): Promise<Credentials | null> {
        try {
            const stored = await secureStore.getItemAsync(AUTH_KEY);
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
};

/** The engine's own message quotes the text around the fault, which here is the secret. */
function parse(stored: string): Credentials {
    try {
        return JSON.parse(stored) as Credentials;
    } catch {
        throw new Error('The stored credentials are not JSON');
    }
}
