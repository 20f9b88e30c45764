import { use, useCallback } from 'react';
import type { Ground } from '@/components/kit/decision/ground';
import { ScrollContext } from './TrackedScrollView';

/** For the controls of a row: the list moves them by itself when other rows come or change their height. */
export function useRowGround(rowId: string): Ground {
    const { tracker } = use(ScrollContext)!;
    return useCallback((onMove) => tracker.watch(rowId, onMove), [tracker, rowId]);
}
