import { memo, useEffect, useState } from 'react';
import { View } from 'react-native';
import { cancelAnimation, Easing, useSharedValue, withRepeat, withTiming } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '../Text';
import { ShimmerBand } from './ShimmerBand';
import type { ShimmerLabel } from './ShimmerBand.types';
import { SHIMMER_LOOP } from './shimmerSweep';
import { useReduceMotion } from './useReduceMotion';

/** A label of one line with a light passing over its letters: something works on what it names. */
export const ShimmerText = memo((label: ShimmerLabel) => {
    const reduceMotion = useReduceMotion();
    const text = (
        <Text numberOfLines={1} style={[label.style, { color: label.baseColor }]}>
            {label.text}
        </Text>
    );
    return reduceMotion ? text : <Shimmer {...label}>{text}</Shimmer>;
});

function Shimmer({ children, ...label }: ShimmerLabel & { children: React.ReactNode }) {
    const [labelWidth, setLabelWidth] = useState(0);
    const progress = useSharedValue(0);
    useEffect(() => {
        progress.set(withRepeat(withTiming(1, { duration: SHIMMER_LOOP, easing: Easing.linear }), -1));
        return () => cancelAnimation(progress);
    }, [progress]);
    return (
        <View
            accessible
            accessibilityRole="text"
            accessibilityLabel={label.text}
            style={styles.box}
            onLayout={({ nativeEvent }) => setLabelWidth(nativeEvent.layout.width)}
        >
            {children}
            {labelWidth > 0 ? <ShimmerBand {...label} labelWidth={labelWidth} progress={progress} /> : null}
        </View>
    );
}

const styles = StyleSheet.create({
    box: { alignSelf: 'flex-start', maxWidth: '100%', overflow: 'hidden' },
});
