import { Easing, useAnimatedStyle, useSharedValue, withSpring, withTiming } from 'react-native-reanimated';

/** The small growth of what lies under a finger. It is animated without React: a touch renders nothing. */
export function usePressScale(grown: number) {
    const scale = useSharedValue(1);
    return {
        scaleStyle: useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] })),
        grow: () => scale.set(withTiming(grown, { duration: 65, easing: Easing.out(Easing.quad) })),
        /** Starts from the size that the growth has reached, and may shrink below the full size for a moment. */
        release: () => scale.set(withSpring(1, { damping: 14, stiffness: 520, mass: 0.4, overshootClamping: false })),
        reset: () => scale.set(1),
    };
}
