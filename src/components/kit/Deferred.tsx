import { memo, type ReactNode } from 'react';
import { useHasElapsed } from './useHasElapsed';

/**
 * Lets a screen draw its frame first, and its heavy content a moment later. With `enabled` the content comes at once.
 */
export const Deferred = memo(({ enabled = false, children }: { enabled?: boolean; children?: ReactNode }) => {
    const isShown = useHasElapsed(10, enabled);
    return isShown ? children : null;
});
