import { use, useCallback } from 'react';
import { ScrollContext } from './TrackedScrollView';

/** To be called as the person opens more lines of a row, so that these come below the line that was pressed. */
export function useRowOpening(rowId: string): () => void {
    const { tracker } = use(ScrollContext)!;
    return useCallback(() => tracker.unfolds(rowId), [tracker, rowId]);
}
