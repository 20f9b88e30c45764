/*
 * Renders a plain label and, unless the system asks for less motion, lays a moving band over it.
 * The plain text stays beneath and gives the box its size, from which the band is then measured.
 */
import { memo, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '../Text';
import { ShimmerBand } from './ShimmerBand';
import type { ShimmerLabel } from './ShimmerBand.types';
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
    // 0 means not measured yet: the first render shows the plain label alone, and the band joins
    // it after `onLayout`.
    const [labelWidth, setLabelWidth] = useState(0);
    return (
        <View style={styles.box} onLayout={({ nativeEvent }) => setLabelWidth(nativeEvent.layout.width)}>
            {children}
            {labelWidth > 0 ? <ShimmerBand {...label} labelWidth={labelWidth} /> : null}
        </View>
    );
}

/**
 * `flex-start` keeps the box from stretching to its parent's width, so the measured width is that
 * of the label and the light does not cross empty space.
 */
const styles = StyleSheet.create({
    box: { alignSelf: 'flex-start', maxWidth: '100%', overflow: 'hidden' },
});
