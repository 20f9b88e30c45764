import type { ReactNode, Ref } from 'react';
import type { Scroller, ScrollTracker } from './scrollTracker';

/**
 * A scroll view that stands on its head, so that it rests at the newest end and older pages move nothing. It tells the
 * tracker of its size and of every movement, and shifts on the tracker's word.
 *
 * Its rows are turned back as one block and follow each other in the order of reading: a new one at the end leaves all
 * others as they are.
 */
export interface ShiftingScrollViewProps {
    ref: Ref<Scroller>;
    tracker: ScrollTracker;
    /** Oldest first. */
    children: ReactNode;
    /** Blank room above the rows, and below them. */
    older: number;
    newer: number;
    /** What stands above all that. */
    beyondRows: ReactNode;
}
