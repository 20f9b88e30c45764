import { useRouter } from 'expo-router';
import { useCallback } from 'react';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { trackSessionSwitched } from '@/sync/track';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { perfMark } from '@/utils/perf';
import { getShownPath, listOpenScreens, useBrowserNavigationStore } from './browserNavigation';

type Router = Pick<ReturnType<typeof useRouter>, 'push' | 'replace' | 'dismissTo' | 'prefetch'>;

const SESSION_SCREEN = 'session/[id]';

/**
 * Where the nearest screen of a session lies beside the sidebar. The next session takes its place: nobody goes back
 * there, and each screen left behind would go on following its session.
 */
function findSessionScreen(): 'open' | 'behind' | null {
    const screens = useBrowserNavigationStore.getState().isBesideSidebar ? listOpenScreens() : [];
    if (screens.at(-1) === SESSION_SCREEN) return 'open';
    return screens.includes(SESSION_SCREEN) ? 'behind' : null;
}

/** Opens a session's screen on top of the current one, also before the session has come. */
export function navigateToSession(router: Router, sessionId: string): void {
    const route = getSessionRoute(sessionId);
    // Beside a sidebar it may be open already. A second copy would show the same, and the way back would lead to it.
    if (getShownPath() === route) return;
    perfMark(`session-open:${sessionId}`);
    const session = sessionOf(sessionId);
    if (session) trackSessionSwitched(session);
    if (findSessionScreen()) replaceToSession(router, sessionId);
    else router.push(route);
}

/** Opens a session's screen in place of the current one. */
export function replaceToSession(router: Omit<Router, 'push'>, sessionId: string): void {
    const route = getSessionRoute(sessionId);
    if (findSessionScreen() === 'behind') {
        router.dismissTo(route);
        return;
    }
    // The router puts the session screen that was prepared last in this place, whichever session that one shows.
    router.prefetch(route);
    router.replace(route);
}

/** The session is held, and not on the screen yet. */
function isAhead(sessionId: string): boolean {
    return sessionOf(sessionId) !== undefined && sessionId !== storage.getState().currentViewingSessionId;
}

/** Loads the newest messages and prepares the screen while the finger is still down. */
export function prefetchSession(router: Pick<Router, 'prefetch'>, sessionId: string): void {
    if (!isAhead(sessionId)) return;
    perfMark(`session-preload:${sessionId}`);
    sync.preloadSession(sessionId);
    // One that lies behind takes the session as it is. A prepared one would be left over.
    if (findSessionScreen() === 'behind') return;
    try {
        router.prefetch(getSessionRoute(sessionId));
    } catch (error) {
        console.warn('Unable to prefetch session screen', error);
    }
}

/** The function stays the same as long as the router does. */
export function useNavigateToSession(): (sessionId: string) => void {
    const router = useRouter();
    return useCallback((sessionId) => navigateToSession(router, sessionId), [router]);
}

/** A finger that begins to scroll has touched a row, too: only one that rests for a moment means the session. */
const REST_MS = 80;
/** How far a resting finger trembles, in points. */
const TREMBLE = 4;
let resting: ReturnType<typeof setTimeout> | undefined;
let restingAt = 0;

interface Touch {
    nativeEvent: { pageY: number; changedTouches?: ArrayLike<{ pageY: number }> };
}

/** A browser tells it only for each finger. */
const heightOf = ({ nativeEvent }: Touch) => (nativeEvent.changedTouches?.[0] ?? nativeEvent).pageY;

function beginRest(touch: Touch, onRested: () => void): void {
    clearTimeout(resting);
    restingAt = heightOf(touch);
    resting = setTimeout(onRested, REST_MS);
}

/** What a row that opens a session does under the finger. */
export function useSessionPressHandlers(sessionId: string) {
    const router = useRouter();
    return {
        onPressIn: (touch: Touch) => beginRest(touch, () => prefetchSession(router, sessionId)),
        onTouchMove: (touch: Touch) => {
            if (Math.abs(heightOf(touch) - restingAt) > TREMBLE) clearTimeout(resting);
        },
        onPressOut: () => clearTimeout(resting),
        // The list has taken the finger. The phone holds the end of a short press back until after the rest.
        onTouchCancel: () => clearTimeout(resting),
        onPress: () => {
            // After a quick tap, too, the messages are on their way while the screen is drawn.
            if (isAhead(sessionId)) sync.preloadSession(sessionId);
            navigateToSession(router, sessionId);
        },
    };
}
