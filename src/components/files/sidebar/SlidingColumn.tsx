/*
 * Animates the width of a clipping container between zero and the full width, while the content
 * inside keeps its own fixed width and so does not reflow. The content is rendered while it is
 * shown or still sliding out, and a timer as long as the slide then removes it.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { View } from 'react-native';
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { Guard } from '@/components/kit/Guard';
import { sidebarSlide } from '@/components/kit/motion/motion';

const clipped = { flexDirection: 'row', overflow: 'hidden' } as const;

/** A column whose content keeps its width while it slides, and is unmounted once it has slid out. */
export function SlidingColumn({ width, isShown, children }: { width: number; isShown: boolean; children: ReactNode }) {
    // Lags behind `isShown` only on the way out. On the way in, `isShown` alone mounts the content
    // at once.
    const [lingers, setLingers] = useState(isShown);
    useEffect(() => {
        if (isShown) return setLingers(true);
        // If the column is shown again before the slide ends, the cleanup stops this timer.
        // Otherwise it would still fire and clear `lingers`, and the next slide out would start
        // with its content already gone.
        const timer = setTimeout(() => setLingers(false), sidebarSlide.duration);
        return () => clearTimeout(timer);
    }, [isShown]);
    const sliding = useAnimatedStyle(() => ({ width: withTiming(isShown ? width : 0, sidebarSlide) }));
    return (
        <Animated.View style={[clipped, sliding]}>
            {isShown || lingers ? (
                <View role="complementary" style={[styles.column, { width }]}>
                    <Guard>{children}</Guard>
                </View>
            ) : null}
        </Animated.View>
    );
}

const styles = StyleSheet.create((theme) => ({
    column: { borderLeftWidth: 1, borderColor: theme.colors.divider, backgroundColor: theme.colors.header.background },
}));
