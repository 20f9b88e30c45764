import { type Ref, useRef } from 'react';
import {
    type LayoutChangeEvent,
    type NativeScrollEvent,
    type NativeSyntheticEvent,
    ScrollView,
    type ScrollViewProps,
} from 'react-native';

/**
 * What a long list scrolls in. Below another screen it has no size, and counts as scrolled to its top: a list that
 * hears of that draws its first rows, and stands there as an empty page when it is back where it was. What it scrolled
 * in its last moment before that it hears when it is back.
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
    return <ScrollView {...props} onScroll={scrolled} onLayout={laidOut} />;
}
