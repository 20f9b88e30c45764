/*
 * Moves its children sideways for a moment when a parent calls `shake` through the ref. The
 * keyframes become timed steps that run one after another on a shared value, which the animated
 * style reads as a horizontal shift.
 */
import { type Ref, useImperativeHandle } from 'react';
import type { ViewProps } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withSequence, withTiming } from 'react-native-reanimated';
import { shakeKeyframes } from './shakeKeyframes';

const SHAKE_MS = 300;

export interface ShakerHandle {
    shake(): void;
}

/** Shakes its children, to say that something cannot be done now. */
export function Shaker({ ref, style, ...rest }: ViewProps & { ref?: Ref<ShakerHandle> }) {
    const offset = useSharedValue(0);
    const shifted = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
    useImperativeHandle(ref, () => ({
        shake: () => {
            const keyframes = shakeKeyframes();
            // Splits a fixed total among the steps: the six default keyframes, 0, 3, -3, 3, -3 and
            // 0, take 50 ms each.
            const duration = SHAKE_MS / keyframes.length;
            offset.set(withSequence(...keyframes.map((keyframe) => withTiming(keyframe, { duration }))));
        },
    }));
    return <Animated.View {...rest} style={[shifted, style]} />;
}
