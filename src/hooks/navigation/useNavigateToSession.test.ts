import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { storage } from '@/sync/storage/storage';
import { sampleSession } from '@/sync/storage/testing/sampleRecords';
import { useSessionPressHandlers } from './useNavigateToSession';

const router = vi.hoisted(() => ({ prefetch: vi.fn() }));
vi.mock('expo-router', () => ({ useRouter: () => router }));
vi.mock('@/sync/sync', () => ({ sync: { preloadSession: () => {} } }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Row = ReturnType<typeof useSessionPressHandlers>;
const at = (pageY: number) => ({ nativeEvent: { pageY } });

it.each<[string, (row: Row) => void, string[][]]>([
    ['rests', (row) => row.onTouchMove(at(102)), [['/session/s1']]],
    ['begins to scroll', (row) => row.onTouchMove(at(92)), []],
    ['is taken by the list', (row) => row.onTouchCancel(), []],
])('the screens prepared for a finger that %s', (_, move, prepared) => {
    router.prefetch.mockClear();
    storage.getState().applySessions([sampleSession({ id: 's1' })]);
    const row = useSessionPressHandlers('s1');
    row.onPressIn(at(100));
    vi.advanceTimersByTime(30);
    move(row);
    vi.advanceTimersByTime(100);
    row.onPressOut();
    expect(router.prefetch.mock.calls).toEqual(prepared);
});
