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

    // biome-ignore lint/correctness/useExhaustiveDependencies: another number of rows is what makes the list deaf
    useEffect(() => {
        const timer = setTimeout(() => tellAgain.current?.(), LIST_DEAF_MS);
        return () => clearTimeout(timer);
    }, [rowCount]);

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
