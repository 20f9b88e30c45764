import { memo, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withRepeat, withTiming } from 'react-native-reanimated';
import { useReduceMotion } from './motion/useReduceMotion';

interface StatusDotProps {
    color: string;
    isPulsing?: boolean;
    size?: number;
    style?: StyleProp<ViewStyle>;
}

export const StatusDot = memo(({ color, isPulsing = false, size = 6, style }: StatusDotProps) => {
    const opacity = useSharedValue(1);
    const pulsing = useAnimatedStyle(() => ({ opacity: opacity.get() }));
    const reduceMotion = useReduceMotion();
    const moves = isPulsing && !reduceMotion;
    useEffect(() => {
        if (moves) opacity.set(withRepeat(withTiming(0.3, { duration: 1000 }), -1, true));
        else if (opacity.get() !== 1) opacity.set(withTiming(1, { duration: 200 }));
    }, [moves, opacity]);
    return (
        <Animated.View
            style={[{ width: size, height: size, borderRadius: size / 2, backgroundColor: color }, pulsing, style]}
        />
    );
});
