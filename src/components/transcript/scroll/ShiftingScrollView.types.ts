import type { Ref } from 'react';
import type { ScrollView, ScrollViewProps } from 'react-native';
import type { ScrollShifter } from './scrollTracker';

/** The scroll view of an inverted list. It shifts when its owner says so. */
export interface ShiftingScrollViewProps extends ScrollViewProps {
    ref?: Ref<ScrollView>;
    shiftRef: Ref<ScrollShifter>;
}
