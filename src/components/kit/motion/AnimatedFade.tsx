import { type ReactNode, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { fadeHide, fadeShow } from './motion';

interface Props {
    visible: boolean;
    children?: ReactNode;
    style?: StyleProp<ViewStyle>;
}

/** Fades a part of a screen without unmounting it: hidden children keep their state, and take no touches. */
export function AnimatedFade({ visible, children, style }: Props) {
    const opacity = useSharedValue(visible ? 1 : 0);
    const faded = useAnimatedStyle(() => ({ opacity: opacity.get() }));
    useEffect(() => {
        // Set even if the opacity has this value already: the opposite fade may have only just begun, and would go on.
        opacity.set(visible ? withTiming(1, fadeShow) : withTiming(0, fadeHide));
    }, [visible, opacity]);
    return (
        <Animated.View aria-hidden={!visible} style={[style, faded, !visible && styles.hidden]}>
            {children}
        </Animated.View>
    );
}

const styles = StyleSheet.create({
    // In a browser this also takes the children out of the focus order, once they have faded.
    hidden: { pointerEvents: 'none', _web: { visibility: 'hidden', transition: 'visibility 0s 140ms' } },
});
