import { createContext, type Ref, use, useEffect, useLayoutEffect } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView, ScrollViewProps } from 'react-native';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { ShiftingScrollView } from './ShiftingScrollView';
import type { ScrollShifter, ScrollTracker } from './scrollTracker';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** The list creates its scroll view itself. Through this context the scroll view gets what it needs. */
export const ScrollContext = createContext<{
    tracker: ScrollTracker;
    shiftRef: Ref<ScrollShifter>;
    /** Takes the function that tells the list its offset. */
    setListListener: (listener: (offset: number) => void) => void;
    /** Whether the list is about to be sent to another place. Until it is there, its offset means nothing. */
    isGoing: () => boolean;
} | null>(null);

/** Tells the tracker of every movement. */
export function TrackedScrollView({ onScroll, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
    const { tracker, shiftRef, setListListener, isGoing } = use(ScrollContext)!;

    useLayoutEffect(() => {
        setListListener((y) => onScroll?.({ nativeEvent: { contentOffset: { x: 0, y } } } as ScrollEvent));
    }, [setListListener, onScroll]);

    // Runs with every rendering of the list, before the list has measured its rows.
    useLayoutEffect(() => tracker.rowsDrawn());

    // A swipe that leaves the app drags the list first, and the phone does not report the end of that drag.
    useEffect(() => appLifecycle.subscribe(() => tracker.setDragging(false)), [tracker]);

    const scrolled = (event: ScrollEvent) => {
        if (tracker.isCovered || isGoing()) return;
        const { contentOffset, layoutMeasurement } = event.nativeEvent;
        tracker.scrolled(contentOffset.y, layoutMeasurement.height);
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
