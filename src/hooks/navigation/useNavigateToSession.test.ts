import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { storage } from '@/sync/storage/storage';
import { sampleSession } from '@/sync/storage/testing/sampleRecords';
import { useSessionPressHandlers } from './useNavigateToSession';

const router = vi.hoisted(() => ({ prefetch: vi.fn() }));
vi.mock('expo-router', () => ({ useRouter: () => router }));
vi.mock('@/sync/sync', () => ({ sync: { preloadSession: () => {} } }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('a finger that scrolls prepares no screen, and one that rests does', () => {
    storage.getState().applySessions([sampleSession({ id: 's1' })]);
    const row = useSessionPressHandlers('s1');
    row.onPressIn();
    vi.advanceTimersByTime(30);
    row.onTouchCancel();
    vi.advanceTimersByTime(100);
    row.onPressOut();
    expect(router.prefetch).not.toHaveBeenCalled();

    row.onPressIn();
    vi.advanceTimersByTime(100);
    expect(router.prefetch).toHaveBeenCalledExactlyOnceWith('/session/s1');
});
