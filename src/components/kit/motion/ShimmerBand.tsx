/*
 * Lays a second copy of a label over the first and lights it up: the letters are the mask, and
 * behind them a band with a gradient travels over a fill in the base colour. One endless loop
 * supplies the progress, which the sweep functions turn into the band's place.
 */
import MaskedView from '@react-native-masked-view/masked-view';
import { LinearGradient } from 'expo-linear-gradient';
import { View } from 'react-native';
import Animated, { Easing, useAnimatedStyle } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '../Text';
import type { ShimmerBandProps } from './ShimmerBand.types';
import { SHIMMER_LOOP, shimmerBandOffset, shimmerBandWidth } from './shimmerSweep';
import { useLoop } from './useLoop';

/**
 * Linear, because the offset function itself divides the loop into a crossing and a pause; another
 * curve would move the end of the crossing away from 1700 ms.
 */
const sweep = { from: 0, to: 1, timing: { duration: SHIMMER_LOOP, easing: Easing.linear }, turnsBack: false };

/** The moving light, seen through the letters of the label alone. */
export function ShimmerBand({ text, style, baseColor, highlightColor, labelWidth }: ShimmerBandProps) {
    const progress = useLoop(true, sweep);
    // For a label 200 wide the band is 80 wide and goes from -80 to 200. It is outside the label
    // at both ends, so the jump back to the start is not seen.
    const moving = useAnimatedStyle(() => ({
        transform: [{ translateX: shimmerBandOffset(progress.get(), labelWidth) }],
    }));
    return (
        <MaskedView
            pointerEvents="none"
            style={{ position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 }}
            maskElement={
                <Text aria-hidden numberOfLines={1} style={[style, styles.mask]}>
                    {text}
                </Text>
            }
        >
            <View style={[styles.fill, { backgroundColor: baseColor }]}>
                <Animated.View style={[styles.fill, { width: shimmerBandWidth(labelWidth) }, moving]}>
                    <LinearGradient
                        colors={[baseColor, highlightColor, baseColor]}
                        start={{ x: 0, y: 1 }}
                        end={{ x: 1, y: 0 }}
                        style={{ flex: 1 }}
                    />
                </Animated.View>
            </View>
        </MaskedView>
    );
}

/**
 * A mask counts only how opaque its pixels are. The solid colour comes last in the style list, so
 * that a translucent colour in the label's own style cannot weaken the light.
 */
const styles = StyleSheet.create({
    mask: { color: '#000000' },
    fill: { flex: 1 },
});
