import { useRouter } from 'expo-router';
import { useCallback } from 'react';
import { storage } from '@/sync/storage/storage';
import { trackSessionSwitched } from '@/sync/track';

type Router = ReturnType<typeof useRouter>;

/** Opens a session's screen on top of the current one, also before the session has come. */
export function navigateToSession(router: Router, sessionId: string): void {
    const session = storage.getState().sessions[sessionId];
    if (session) trackSessionSwitched(session);
    router.push(`/session/${encodeURIComponent(sessionId)}`);
}

/** The function stays the same as long as the router does. */
export function useNavigateToSession(): (sessionId: string) => void {
    const router = useRouter();
    return useCallback((sessionId) => navigateToSession(router, sessionId), [router]);
}
