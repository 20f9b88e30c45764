import { memo, type Ref, useEffect, useState } from 'react';
import { Pressable, type PressableProps, type StyleProp, type View, type ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { usePressScale } from './usePressScale';

interface BubblePressableProps extends Omit<PressableProps, 'style'> {
    ref?: Ref<View>;
    style?: StyleProp<ViewStyle> | ((state: { pressed: boolean }) => StyleProp<ViewStyle>);
    pressedStyle?: StyleProp<ViewStyle>;
    /** The area's scale while a finger presses it. */
    bubbleScale?: number;
    scaleFeedback?: boolean;
}

/** Whether a press lets the area grow. The app always asks for "native", so that it looks the same in a browser. */
export function resolveBubblePressableFeedback({
    platform,
    scaleFeedback = true,
}: {
    platform: 'native' | 'web';
    scaleFeedback?: boolean;
}): { animateScale: boolean } {
    return { animateScale: platform !== 'web' && scaleFeedback };
}

const AnimatedPressable = Animated.createAnimatedComponent(Pressable);

export const BubblePressable = memo((props: BubblePressableProps) => {
    const { style, pressedStyle, bubbleScale = 1.025, scaleFeedback, onPressIn, onPressOut, ...rest } = props;
    const { animateScale } = resolveBubblePressableFeedback({ platform: 'native', scaleFeedback });
    const [pressed, setPressed] = useState(false);
    const { scaleStyle, grow, release, reset } = usePressScale(bubbleScale);
    // biome-ignore lint/correctness/useExhaustiveDependencies: only the change ends a growth that is still going on
    useEffect(() => {
        if (!animateScale) reset();
    }, [animateScale]);
    return (
        <AnimatedPressable
            {...rest}
            style={[
                typeof style === 'function' ? style({ pressed }) : style,
                pressed && pressedStyle,
                animateScale && scaleStyle,
            ]}
            onPressIn={(event) => {
                setPressed(true);
                if (animateScale) grow();
                onPressIn?.(event);
            }}
            onPressOut={(event) => {
                setPressed(false);
                if (animateScale) release();
                onPressOut?.(event);
            }}
        />
    );
});
