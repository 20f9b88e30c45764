import type { ReactNode, Ref } from 'react';
import type { Scroller, ScrollTracker } from './scrollTracker';

/** The scroll view of a list that stands on its head. It tells the tracker of every movement, and shifts on its word. */
export interface ShiftingScrollViewProps {
    ref: Ref<Scroller>;
    tracker: ScrollTracker;
    testID: string;
    children: ReactNode;
}
