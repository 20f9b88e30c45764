import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { collapsibleEnter, collapsibleExit, collapsibleLayout } from './motion';
import { useArrival } from './useArrival';

/** A section that opens under a control. It also moves smoothly when its size changes. */
export function AnimatedCollapsible({ children, style }: { children?: ReactNode; style?: StyleProp<ViewStyle> }) {
    const progress = useArrival(collapsibleEnter);
    const sliding = useAnimatedStyle(() => ({
        opacity: progress.get(),
        transform: [{ translateY: 25 * (progress.get() - 1) }],
    }));
    return (
        // Two views, because `exiting` does not work reliably on a view that also has `layout` or `entering`.
        <Animated.View exiting={collapsibleExit}>
            <Animated.View layout={collapsibleLayout} style={[style, sliding]}>
                {children}
            </Animated.View>
        </Animated.View>
    );
}
