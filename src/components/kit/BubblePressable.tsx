/*
 * Wraps a `Pressable` that changes its scale while a finger is on it. Press events drive both the
 * `pressed` state, which picks the style, and the scale, which `scaleFeedback` can switch off
 * without losing `pressedStyle`.
 */
import { memo, type Ref, useEffect, useState } from 'react';
import { Pressable, type PressableProps, type StyleProp, type View, type ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { usePressScale } from './usePressScale';

export interface BubblePressableProps extends Omit<PressableProps, 'style'> {
    ref?: Ref<View>;
    style?: StyleProp<ViewStyle> | ((state: { pressed: boolean }) => StyleProp<ViewStyle>);
    pressedStyle?: StyleProp<ViewStyle>;
    /** How large it grows under the finger. */
    bubbleScale?: number;
    scaleFeedback?: boolean;
}

const AnimatedPressable = Animated.createAnimatedComponent(Pressable);

export const BubblePressable = memo((props: BubblePressableProps) => {
    const { style, pressedStyle, bubbleScale = 1.025, scaleFeedback = true, onPressIn, onPressOut, ...rest } = props;
    // `Pressable` tells its pressed state only to a style that is a function. Here it gets an
    // array, so the state is kept here too.
    const [pressed, setPressed] = useState(false);
    const { scaleStyle, grow, release, reset } = usePressScale(bubbleScale);
    // biome-ignore lint/correctness/useExhaustiveDependencies: only the change ends a growth that is still going on
    useEffect(() => {
        // Once the flag is off, `onPressOut` no longer calls `release`, so a press begun before
        // the change must be ended here.
        if (!scaleFeedback) reset();
    }, [scaleFeedback]);
    return (
        <AnimatedPressable
            {...rest}
            style={[
                typeof style === 'function' ? style({ pressed }) : style,
                pressed && pressedStyle,
                scaleFeedback && scaleStyle,
            ]}
            onPressIn={(event) => {
                setPressed(true);
                if (scaleFeedback) grow();
                onPressIn?.(event);
            }}
            onPressOut={(event) => {
                setPressed(false);
                if (scaleFeedback) release();
                onPressOut?.(event);
            }}
        />
    );
});
