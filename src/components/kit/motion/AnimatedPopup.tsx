/*
 * Wraps a floating card in one animated view. A progress value from 0 to 1 drives the entrance,
 * while the departure is left to Reanimated's `exiting`, which is set aside when the card has to
 * vanish at once.
 */
import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useCover } from '../decision/useCover';
import { popupEnter, popupExit } from './motion';
import { useArrival } from './useArrival';

interface Props {
    children?: ReactNode;
    exitImmediately?: boolean;
    style?: StyleProp<ViewStyle>;
}

/** How a floating card comes and goes: it fades in while it rises and grows to its place. */
export function AnimatedPopup({ children, exitImmediately = false, style }: Props) {
    useCover();
    const progress = useArrival(popupEnter);
    // At progress 0 the card is transparent, 8 points low and at 0.96 of its size; at 0.5 it is 4
    // points low and at 0.98; at 1 both transforms are neutral.
    const rising = useAnimatedStyle(() => ({
        opacity: progress.get(),
        transform: [{ translateY: 8 * (1 - progress.get()) }, { scale: 0.96 + 0.04 * progress.get() }],
    }));
    return (
        <Animated.View exiting={exitImmediately ? undefined : popupExit} style={[style, rising]}>
            {children}
        </Animated.View>
    );
}
