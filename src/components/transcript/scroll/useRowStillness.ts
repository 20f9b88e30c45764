import { use, useCallback } from 'react';
import type { StandStill } from '@/components/tools/prompts/standStill';
import { ScrollContext } from './TrackedScrollView';

/** For a row that may come to wait for an answer. */
export function useRowStillness(rowId: string): StandStill {
    const { tracker } = use(ScrollContext)!;
    return useCallback(() => tracker.keepStill(rowId), [tracker, rowId]);
}
