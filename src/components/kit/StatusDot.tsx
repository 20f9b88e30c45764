/*
 * Draws a round dot that pulses only when asked to and while motion is not reduced.
 */
import { memo } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { Pulse } from './motion/Pulse';
import { useReduceMotion } from './motion/useReduceMotion';

interface StatusDotProps {
    color: string;
    isPulsing?: boolean;
    size?: number;
    style?: StyleProp<ViewStyle>;
}

export const StatusDot = memo(({ color, isPulsing = false, size = 6, style }: StatusDotProps) => {
    const reduceMotion = useReduceMotion();
    // Half the size as radius makes the circle: 6 gives 3. The caller's `style` follows and can
    // override this.
    const dot = { width: size, height: size, borderRadius: size / 2, backgroundColor: color };
    return <Pulse isPulsing={isPulsing && !reduceMotion} style={[dot, style]} />;
});
