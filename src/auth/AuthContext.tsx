import { createContext, type ReactNode, use, useState } from 'react';
import type { Credentials } from '@/sync/relay/credentials';
import { account } from './account';

interface Auth {
    isAuthenticated: boolean;
    /** Null while nobody is signed in. */
    credentials: Credentials | null;
    /**
     * Signs in with an access token of the relay and the account secret in base64url. Resolves when the account's first
     * settings and profile are here. Rejects, without storing anything, if token or secret cannot be used.
     */
    login(token: string, secret: string): Promise<void>;
    /** Removes the account from this device, which may hold the only copy of its secret, and starts the app again. */
    logout(): Promise<void>;
}

const AuthContext = createContext<Auth | null>(null);

interface AuthProviderProps {
    /** The credentials that were stored on the device when the app started. */
    initialCredentials: Credentials | null;
    children: ReactNode;
}

export function AuthProvider({ initialCredentials, children }: AuthProviderProps) {
    const [credentials, setCredentials] = useState(initialCredentials);
    const auth: Auth = {
        isAuthenticated: credentials !== null,
        credentials,
        login: async (token, secret) => {
            const given = { token, secret };
            await account.login(given);
            setCredentials(given);
        },
        logout: () => account.logout(credentials, () => setCredentials(null)),
    };
    return <AuthContext value={auth}>{children}</AuthContext>;
}

export function useAuth(): Auth {
    const auth = use(AuthContext);
    if (!auth) throw new Error('useAuth must be used within an AuthProvider');
    return auth;
}
