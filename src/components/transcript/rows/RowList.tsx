import { type ReactNode, type Ref, startTransition, useLayoutEffect, useMemo, useState } from 'react';
import { ShiftingScrollView } from '../scroll/ShiftingScrollView';
import type { Scroller } from '../scroll/scrollTracker';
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

/** Draws the rows that are near the screen: those in sight at once, those ahead of the finger in slices. */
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
        <ShiftingScrollView ref={scrollerRef} tracker={tracker} older={older} newer={newer} beyondRows={beyondRows}>
            {items
                .slice(first, last + 1)
                .reverse()
                .map(renderItem)}
        </ShiftingScrollView>
    );
}
