import { createContext, type Ref, use, useEffect, useLayoutEffect } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView, ScrollViewProps } from 'react-native';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { ShiftingScrollView } from './ShiftingScrollView';
import type { ScrollShifter, ScrollTracker } from './scrollTracker';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** The list makes its scroll view itself: this is the way to it. */
export const ScrollContext = createContext<{
    tracker: ScrollTracker;
    shiftRef: Ref<ScrollShifter>;
    /** Takes the way to tell the list where it stands. */
    setListListener: (listener: (offset: number) => void) => void;
    /** The list is about to be sent elsewhere: until then its offset means nothing. */
    isGoing: () => boolean;
} | null>(null);

/** Tells the tracker of every movement. */
export function TrackedScrollView({ onScroll, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
    const { tracker, shiftRef, setListListener, isGoing } = use(ScrollContext)!;

    useLayoutEffect(() => {
        setListListener((y) => onScroll?.({ nativeEvent: { contentOffset: { x: 0, y } } } as ScrollEvent));
    }, [setListListener, onScroll]);

    // With every drawing of the list, before that has measured its rows.
    useLayoutEffect(() => tracker.rowsDrawn());

    // A swipe home drags the list first, and the phone tells of no end of that.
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
