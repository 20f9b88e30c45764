import { memo, type ReactNode, useEffect, useState } from 'react';

/** Lets a screen draw its frame first, and its heavy content a moment later. */
export const Deferred = memo(({ enabled = false, children }: { enabled?: boolean; children?: ReactNode }) => {
    const [isShown, setShown] = useState(enabled);
    useEffect(() => {
        const timer = setTimeout(() => setShown(true), 10);
        return () => clearTimeout(timer);
    }, []);
    return isShown ? children : null;
});
