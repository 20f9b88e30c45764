/*
 * Runs the press handlers and the navigation without rendering anything, and records which router
 * methods they call. The first table moves a finger under fake timers and checks what is
 * prefetched. The second puts a made-up stack of screens into the browser navigation store and
 * checks how the next session is opened.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { storage } from '@/sync/storage/storage';
import { sampleSession } from '@/sync/storage/testing/sampleRecords';
import { useBrowserNavigationStore } from './browserNavigation';
import { navigateToSession, useSessionPressHandlers } from './useNavigateToSession';

/**
 * `vi.mock` is moved above the imports, so the object that its factory returns must be hoisted as
 * well.
 */
const router = vi.hoisted(() => ({ prefetch: vi.fn() }));
vi.mock('expo-router', () => ({ useRouter: () => router }));
vi.mock('@/sync/sync', () => ({ sync: { preloadSession: () => {} } }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Row = ReturnType<typeof useSessionPressHandlers>;
const at = (pageY: number) => ({ nativeEvent: { pageY } });

// The press begins at 100. A move to 102 stays within the 4 points of `TREMBLE`, one to 92 does
// not.
it.each<[string, (row: Row) => void, string[][]]>([
    ['rests', (row) => row.onTouchMove(at(102)), [['/session/s1']]],
    ['begins to scroll', (row) => row.onTouchMove(at(92)), []],
    ['is taken by the list', (row) => row.onTouchCancel(), []],
])('the screens prepared for a finger that %s', (_, move, prepared) => {
    router.prefetch.mockClear();
    // `prefetchSession` does nothing for a session that the store does not know.
    storage.getState().applySessions([sampleSession({ id: 's1' })]);
    const row = useSessionPressHandlers('s1');
    row.onPressIn(at(100));
    vi.advanceTimersByTime(30);
    move(row);
    // Now 130 ms have passed since the press, more than the 80 of `REST_MS`, so a timer that was
    // not cleared has fired.
    vi.advanceTimersByTime(100);
    row.onPressOut();
    expect(router.prefetch.mock.calls).toEqual(prepared);
});

const HOME = 'index';
const SESSION = 'session/[id]';

// The order of the steps counts: `prefetch` must come before `replace`, or the router could show
// another session's screen.
it.each<[string, boolean, string[], string[]]>([
    ['a phone', false, [HOME, SESSION, 'session/[id]/info'], ['push']],
    ['a tablet’s empty home', true, [HOME], ['push']],
    ['a screen above that home', true, [HOME, 'session/recent'], ['push']],
    ['an open session', true, [HOME, SESSION], ['prefetch', 'replace']],
    ['a screen above a session', true, [HOME, SESSION, 'settings/index', 'settings/account'], ['dismissTo']],
])('opens a session from %s, and leaves none behind on a tablet', (_, isBesideSidebar, screens, steps) => {
    const taken: string[] = [];
    const step = (name: string) => () => void taken.push(name);
    const stack = { index: screens.length - 1, routes: screens.map((name) => ({ name })) };
    const readNavigator = () => ({ index: 0, routes: [{ name: '(app)', state: stack }, { name: '+not-found' }] });
    useBrowserNavigationStore.setState({ isBesideSidebar, readNavigator });
    const onto = { push: step('push'), replace: step('replace'), dismissTo: step('dismissTo') };
    navigateToSession({ ...onto, prefetch: step('prefetch') }, 's2');
    expect(taken).toEqual(steps);
});
