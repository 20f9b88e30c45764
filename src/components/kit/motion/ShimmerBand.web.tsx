import type { TextStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { Typography } from '@/constants/Typography';
import type { ShimmerBandProps } from './ShimmerBand.types';
import { shimmerBandOffset, shimmerBandWidth } from './shimmerSweep';

/** The browser cannot use a view as a mask, but it can cut a background to the letters above it. */
export function ShimmerBand({ text, style, baseColor, highlightColor, labelWidth, progress }: ShimmerBandProps) {
    const moving = useAnimatedStyle(
        () => ({ backgroundPositionX: `${shimmerBandOffset(progress.get(), labelWidth)}px` }) as TextStyle,
    );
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
        <Animated.Text aria-hidden numberOfLines={1} style={[Typography.default(), style, band, moving]}>
            {text}
        </Animated.Text>
    );
}
