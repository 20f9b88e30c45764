/*
 * Scrolls the strip just far enough to show the selected tab, and carries the offset from one
 * mount to the next in a map outside the hook. Tabs and row report their layouts, and the effect
 * compares them with the stored offset.
 */
import { useEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, ScrollView, ScrollViewProps } from 'react-native';
import { revealingOffset } from './worktreeTabs';

/** The scroll offset of each worktree's tabs. Every switch of tabs mounts the strip anew, and it must not jump. */
const offsets = new Map<string, number>();

/** Keeps the strip's scroll offset, and the selected tab in view. */
export function useTabScroll(worktreeId: string, selectedId: string) {
    const ref = useRef<ScrollView>(null);
    const isRestored = useRef(false);
    const [width, setWidth] = useState(0);
    const [places, setPlaces] = useState<Record<string, { x: number; width: number }>>({});
    const { x, width: tabWidth } = places[selectedId] ?? {};
    useEffect(() => {
        // Nothing can be worked out until both the selected tab and the row have been measured.
        if (x === undefined || tabWidth === undefined || width === 0) return;
        const offset = revealingOffset({ x, width: tabWidth }, offsets.get(worktreeId) ?? 0, width);
        if (offset === null) return;
        offsets.set(worktreeId, offset);
        ref.current?.scrollTo({ x: offset, animated: true });
    }, [x, tabWidth, width, worktreeId]);

    const row: ScrollViewProps = {
        scrollEventThrottle: 16,
        onScroll: ({ nativeEvent }) => offsets.set(worktreeId, nativeEvent.contentOffset.x),
        onLayout: ({ nativeEvent }) => setWidth(nativeEvent.layout.width),
        onContentSizeChange: () => {
            const offset = offsets.get(worktreeId) ?? 0;
            // Restores only once, without animation, and only when the content has a size to
            // scroll in. Later size changes, such as a new tab, must not pull the row back.
            if (!isRestored.current && offset > 0) ref.current?.scrollTo({ x: offset, animated: false });
            isRestored.current = true;
        },
    };
    // Merges into the latest state, since several tabs may report before the next render.
    const onTabLayout = (id: string, { nativeEvent: { layout } }: LayoutChangeEvent) =>
        setPlaces((known) => ({ ...known, [id]: layout }));
    return { ref, row, onTabLayout };
}
