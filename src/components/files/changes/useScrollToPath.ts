import { useEffect, useRef } from 'react';

/** Scrolls once to each new path, as soon as the items contain it and have had a frame for their layout. */
export function useScrollToPath(
    path: string | undefined,
    items: readonly { path: string }[],
    scrollToIndex: (index: number) => void,
): void {
    const reached = useRef<string>(undefined);
    useEffect(() => {
        if (path === undefined) reached.current = undefined;
        if (path === reached.current) return;
        const index = items.findIndex((item) => item.path === path);
        if (index < 0) return;
        const frame = requestAnimationFrame(() => {
            reached.current = path;
            scrollToIndex(index);
        });
        return () => cancelAnimationFrame(frame);
    }, [path, items, scrollToIndex]);
}
