import { createContext, type Ref, use, useEffect, useRef } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView, ScrollViewProps } from 'react-native';
import { ShiftingScrollView } from './ShiftingScrollView';
import type { Scroller, ScrollTracker } from './scrollTracker';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** The list passes over scroll events for 100 ms after its rows have changed. */
const LIST_DEAF_MS = 120;

/** The list makes its scroll view itself: this is the way to it. */
export const ScrollContext = createContext<{
    tracker: ScrollTracker;
    shiftRef: Ref<Scroller['shift']>;
    rowCount: number;
} | null>(null);

/** Tells the tracker of every movement, and sees to it that the list learns in the end where it stands. */
export function TrackedScrollView({ onScroll, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
    const { tracker, shiftRef, rowCount } = use(ScrollContext)!;
    const tellAgain = useRef<() => void>(undefined);
    const toldAtCount = useRef(rowCount);

    // Counted from the list's last drawing: it may take several to place new rows, and turns deaf only then.
    useEffect(() => {
        if (toldAtCount.current === rowCount) return;
        toldAtCount.current = -1;
        const timer = setTimeout(() => {
            toldAtCount.current = rowCount;
            tellAgain.current?.();
        }, LIST_DEAF_MS);
        return () => clearTimeout(timer);
    });

    const scrolled = (event: ScrollEvent) => {
        const { nativeEvent } = event;
        tellAgain.current = () => onScroll?.({ nativeEvent } as ScrollEvent);
        tracker.scrolled(nativeEvent.contentOffset.y);
        onScroll?.(event);
    };
    return (
        <ShiftingScrollView
            {...props}
            shiftRef={shiftRef}
            onScroll={scrolled}
            onScrollBeginDrag={() => tracker.setDragging(true)}
            onScrollEndDrag={() => tracker.setDragging(false)}
        />
    );
}
