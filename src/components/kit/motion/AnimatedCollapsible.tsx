import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { collapsibleEnter, collapsibleExit, collapsibleLayout } from './motion';

/** A section that opens under a control, and moves along when it changes its size. */
export function AnimatedCollapsible({ children, style }: { children?: ReactNode; style?: StyleProp<ViewStyle> }) {
    return (
        <Animated.View entering={collapsibleEnter} exiting={collapsibleExit} layout={collapsibleLayout} style={style}>
            {children}
        </Animated.View>
    );
}
