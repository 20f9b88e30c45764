import type { Ref } from 'react';
import type { ScrollView, ScrollViewProps } from 'react-native';
import type { ScrollShifter } from './scrollTracker';

/** The scroll view of an inverted list. Through `shiftRef` its owner moves it along with its rows. */
export interface ShiftingScrollViewProps extends ScrollViewProps {
    ref?: Ref<ScrollView>;
    shiftRef: Ref<ScrollShifter>;
}
