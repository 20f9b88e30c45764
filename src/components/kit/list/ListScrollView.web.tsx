import type { Ref } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, type ScrollViewProps } from 'react-native';

/**
 * What a long list scrolls in. Below another screen it has no size, and counts as scrolled to its top: a list that
 * hears of that draws its first rows, and stands there as an empty page when it is back where it was.
 */
export function ListScrollView({ onScroll, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
    const scrolled = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
        if (event.nativeEvent.layoutMeasurement.height > 0) onScroll?.(event);
    };
    return <ScrollView {...props} onScroll={scrolled} />;
}
