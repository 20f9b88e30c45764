import { type Ref, useRef } from 'react';
import {
    type LayoutChangeEvent,
    type NativeScrollEvent,
    type NativeSyntheticEvent,
    ScrollView,
    type ScrollViewProps,
} from 'react-native';

/**
 * The scroll view of a FlashList. A browser's tells only where a movement begins and ends, unless it has a
 * `scrollEventThrottle`: until it rests, rows that are mounted only near the screen would be missing.
 *
 * On a covered screen it has no size, and the browser reports that it is scrolled to the top. A list that believes this
 * draws its first rows, and is an empty page when the screen comes back at its old place. So these reports are dropped,
 * and a scroll that the list has missed is reported once the screen is back.
 */
export function ListScrollView({ onScroll, onLayout, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
    const heard = useRef(0);
    const scrolled = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
        const { layoutMeasurement, contentOffset } = event.nativeEvent;
        if (layoutMeasurement.height === 0) return;
        heard.current = contentOffset.y;
        onScroll?.(event);
    };
    const laidOut = (event: LayoutChangeEvent) => {
        onLayout?.(event);
        const { target: view } = event.nativeEvent as unknown as { target: HTMLElement };
        if (view.clientHeight > 0 && view.scrollTop !== heard.current) view.dispatchEvent(new Event('scroll'));
    };
    return <ScrollView scrollEventThrottle={16} {...props} onScroll={scrolled} onLayout={laidOut} />;
}
