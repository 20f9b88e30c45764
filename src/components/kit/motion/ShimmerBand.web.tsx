import { useEffect, useRef } from 'react';
import { Text, type TextStyle } from 'react-native';
import { Typography } from '@/constants/Typography';
import type { ShimmerBandProps } from './ShimmerBand.types';
import { SHIMMER_LOOP, SWEEP_FRACTION, shimmerBandOffset, shimmerBandWidth } from './shimmerSweep';

/** The browser cannot use a view as a mask, but it can cut a background to the letters above it. */
export function ShimmerBand({ text, style, baseColor, highlightColor, labelWidth }: ShimmerBandProps) {
    const letters = useRef<Text & HTMLElement>(null);
    // The browser's own animation costs nothing while the screen is covered.
    useEffect(() => {
        const stops = [0, SWEEP_FRACTION, 1].map((offset) => ({
            offset,
            backgroundPositionX: `${shimmerBandOffset(offset, labelWidth)}px`,
        }));
        const sweep = letters.current?.animate(stops, { duration: SHIMMER_LOOP, iterations: Infinity });
        return () => sweep?.cancel();
    }, [labelWidth]);
    const band = {
        position: 'absolute',
        top: 0,
        left: 0,
        right: 0,
        pointerEvents: 'none',
        color: 'transparent',
        backgroundClip: 'text',
        backgroundColor: baseColor,
        backgroundImage: `linear-gradient(to top right, ${baseColor}, ${highlightColor}, ${baseColor})`,
        backgroundRepeat: 'no-repeat',
        backgroundSize: `${shimmerBandWidth(labelWidth)}px 100%`,
    } as TextStyle;
    return (
        <Text ref={letters} aria-hidden numberOfLines={1} style={[Typography.default(), style, band]}>
            {text}
        </Text>
    );
}
