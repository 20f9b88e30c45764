/*
 * Wraps a Pressable around a shade whose opacity follows the finger, and passes all other props
 * and the caller's own press-in and press-out handlers through.
 */
import type { ReactNode } from 'react';
import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';

/**
 * Pressable also takes functions for style and children. Both are narrowed here, because the
 * children are placed as plain nodes after the shade.
 */
interface Props extends Omit<PressableProps, 'style' | 'children'> {
    style?: StyleProp<ViewStyle>;
    children: ReactNode;
}

const easing = Easing.out(Easing.quad);

/** A row that lights up as soon as a finger touches it, and fades back slowly. */
export function RowPressable({ style, children, onPressIn, onPressOut, ...rest }: Props) {
    // A shared value animates without rendering the row again.
    const opacity = useSharedValue(0);
    const shade = useAnimatedStyle(() => ({ opacity: opacity.get() }));
    return (
        <Pressable
            role="button"
            {...rest}
            style={style}
            onPressIn={(event) => {
                // Timing starts from the current opacity, so a short tap turns back from wherever
                // the shade has got to.
                opacity.set(withTiming(1, { duration: 70, easing }));
                onPressIn?.(event);
            }}
            onPressOut={(event) => {
                opacity.set(withTiming(0, { duration: 240, easing }));
                onPressOut?.(event);
            }}
        >
            <Animated.View style={[styles.shade, shade]} />
            {children}
        </Pressable>
    );
}

/**
 * The shade is drawn before the children and so lies behind them.
 */
const styles = StyleSheet.create((theme) => ({
    shade: { ...StyleSheet.absoluteFill, pointerEvents: 'none', backgroundColor: theme.colors.surfacePressed },
}));
