import { type ReactNode, type Ref, startTransition, useLayoutEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import { ShiftingScrollView } from '../scroll/ShiftingScrollView';
import type { Scroller } from '../scroll/scrollTracker';
import { upsideDown } from '../scroll/upsideDown';
import type { Demand, RowLayout } from './rowLayout';

interface Props<Item> {
    layout: RowLayout;
    scrollerRef: Ref<Scroller>;
    /** Newest first. */
    items: readonly Item[];
    /** Gives a keyed view that stands in a `Cell`. */
    renderItem: (item: Item) => ReactNode;
    /** What stands above the oldest row. */
    beyondRows: ReactNode;
}

/**
 * Draws the rows that are near the screen. Its scroll view stands on its head, so that it rests at the newest end and
 * older pages move nothing. The rows are turned back as one block and follow each other in the order of reading: a new
 * one at the end leaves all others as they are.
 */
export function RowList<Item extends { id: string }>(props: Props<Item>) {
    const { layout, scrollerRef, items, renderItem, beyondRows } = props;
    const { tracker } = layout;
    const [demand, setDemand] = useState<Demand>({ reach: 0, isUrgent: true });
    const drawing = useMemo(() => layout.plan(items, demand), [layout, items, demand]);

    useLayoutEffect(
        () =>
            tracker.subscribe(() => {
                const next = layout.nextDemand();
                if (next?.isUrgent) setDemand(next);
                else if (next) startTransition(() => setDemand(next));
            }),
        [layout, tracker],
    );
    // Also when only the rows were drawn again: they may have other heights now.
    useLayoutEffect(() => layout.drawn(drawing));

    const { first, last, newer, older } = drawing;
    return (
        <View style={frame} onLayout={({ nativeEvent }) => tracker.resized(nativeEvent.layout.height)}>
            <ShiftingScrollView ref={scrollerRef} tracker={tracker} testID="transcript">
                <View style={[upsideDown, { paddingTop: older, paddingBottom: newer }]}>
                    {items
                        .slice(first, last + 1)
                        .reverse()
                        .map(renderItem)}
                </View>
                <View style={upsideDown}>{beyondRows}</View>
            </ShiftingScrollView>
        </View>
    );
}

const frame = { flex: 1, overflow: 'hidden', ...upsideDown } as const;
