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
 * Beside the sidebar: whether a session's screen is open, or lies behind the open one. The next session takes the place
 * of that screen. Nobody goes back to it, and each screen that is left behind would go on following its session.
 */
function findSessionScreen(): 'open' | 'behind' | null {
    const screens = useBrowserNavigationStore.getState().isBesideSidebar ? listOpenScreens() : [];
    if (screens.at(-1) === SESSION_SCREEN) return 'open';
    return screens.includes(SESSION_SCREEN) ? 'behind' : null;
}

/** Opens a session's screen on top of the current one, even before the session is loaded. */
export function navigateToSession(router: Router, sessionId: string): void {
    const route = getSessionRoute(sessionId);
    // Beside a sidebar the session may be open already. A second screen would show the same, and "back" would lead to
    // the first.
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
    // The router opens the session screen that was prefetched last, whichever session that one shows. So this session's
    // screen is prefetched first.
    router.prefetch(route);
    router.replace(route);
}

/** Whether the session is known and not on the screen yet. */
function isAhead(sessionId: string): boolean {
    return sessionOf(sessionId) !== undefined && sessionId !== storage.getState().currentViewingSessionId;
}

/** Loads the newest messages and prepares the screen while the finger is still down. */
export function prefetchSession(router: Pick<Router, 'prefetch'>, sessionId: string): void {
    if (!isAhead(sessionId)) return;
    perfMark(`session-preload:${sessionId}`);
    sync.preloadSession(sessionId);
    // A session screen that lies behind the open one is used again, and a prefetched one would be left over.
    if (findSessionScreen() === 'behind') return;
    try {
        router.prefetch(getSessionRoute(sessionId));
    } catch (error) {
        console.warn('Unable to prefetch session screen', error);
    }
}

/** Returns the same function as long as the router stays the same. */
export function useNavigateToSession(): (sessionId: string) => void {
    const router = useRouter();
    return useCallback((sessionId) => navigateToSession(router, sessionId), [router]);
}

/**
 * A finger that begins to scroll also touches a row. Only a finger that rests for this long means to open the session.
 */
const REST_MS = 80;
/** How far a resting finger may move, in points. */
const TREMBLE = 4;
let resting: ReturnType<typeof setTimeout> | undefined;
let restingAt = 0;

interface Touch {
    nativeEvent: { pageY: number; changedTouches?: ArrayLike<{ pageY: number }> };
}

/** In a browser only `changedTouches` contain the position. */
const heightOf = ({ nativeEvent }: Touch) => (nativeEvent.changedTouches?.[0] ?? nativeEvent).pageY;

function beginRest(touch: Touch, onRested: () => void): void {
    clearTimeout(resting);
    restingAt = heightOf(touch);
    resting = setTimeout(onRested, REST_MS);
}

/** Touch handlers for a row that opens a session. */
export function useSessionPressHandlers(sessionId: string) {
    const router = useRouter();
    return {
        onPressIn: (touch: Touch) => beginRest(touch, () => prefetchSession(router, sessionId)),
        onTouchMove: (touch: Touch) => {
            if (Math.abs(heightOf(touch) - restingAt) > TREMBLE) clearTimeout(resting);
        },
        onPressOut: () => clearTimeout(resting),
        // Called when the list takes over the finger to scroll. `onPressOut` comes too late for that: after a short
        // touch, React Native delays it until the finger would count as resting.
        onTouchCancel: () => clearTimeout(resting),
        onPress: () => {
            // After a quick tap nothing is loaded yet. The messages are fetched while the screen is drawn.
            if (isAhead(sessionId)) sync.preloadSession(sessionId);
            navigateToSession(router, sessionId);
        },
    };
}
