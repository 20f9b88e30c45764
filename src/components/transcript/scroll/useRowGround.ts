import { use, useCallback } from 'react';
import type { Ground } from '@/components/kit/decision/ground';
import { ScrollContext } from './TrackedScrollView';

/** Tells the controls of a row when the list has moved them, because other rows have come or changed their height. */
export function useRowGround(rowId: string): Ground {
    const { tracker } = use(ScrollContext)!;
    return useCallback((onMove) => tracker.watch(rowId, onMove), [tracker, rowId]);
}
