import { useEffect, useState } from 'react';
import { TokenStorage } from '@/auth/tokenStorage';
import { splashScreen } from '@/platform/app/splashScreen';
import type { Credentials } from '@/sync/relay/credentials';
import { startApp } from './startApp';

type AppStart =
    | { kind: 'starting' }
    | { kind: 'ready'; credentials: Credentials | null }
    | { kind: 'failed'; error: unknown; credentials: Credentials | null };

/** Time for the first screen to be drawn under the splash screen. */
const FIRST_DRAWING_MS = 100;

async function start(): Promise<AppStart> {
    try {
        return { kind: 'ready', credentials: await startApp() };
    } catch (error) {
        console.error('Error initializing:', error);
        return { kind: 'failed', error, credentials: await TokenStorage.getCredentials() };
    }
}

/** Starts the app, once. The splash screen goes when there is something to see, also after a failure. */
export function useAppStart(): AppStart {
    const [state, setState] = useState<AppStart>({ kind: 'starting' });
    useEffect(() => void start().then(setState), []);

    const isStarting = state.kind === 'starting';
    useEffect(() => {
        if (isStarting) return;
        const timer = setTimeout(splashScreen.hide, FIRST_DRAWING_MS);
        return () => clearTimeout(timer);
    }, [isStarting]);
    return state;
}
