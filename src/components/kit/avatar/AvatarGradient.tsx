import { memo, useId } from 'react';
import Svg, { Circle, LinearGradient, RadialGradient, Rect, Stop } from 'react-native-svg';
import type { GeneratedAvatarProps } from './AvatarBrutalist';
import { pickGradient } from './avatarPick';
import { gradients, greyOf } from './gradients';
import { polar } from './paths';

/** Two colours that run into each other, with a light on them. */
export const AvatarGradient = memo(({ id, size = 48, square = false, monochrome = false }: GeneratedAvatarProps) => {
    // In a browser the ids of all SVG fills on a page share one namespace, so each avatar needs ids of its own.
    const name = useId();
    const { colors, turn, glow } = gradients[pickGradient(id)]!;
    const paint = monochrome ? greyOf : (color: string) => color;
    const [from, to] = [polar(-0.5, turn, [0.5, 0.5]), polar(0.5, turn, [0.5, 0.5])];
    const fills = [`url(#${name}ground)`, `url(#${name}glow)`];
    return (
        <Svg aria-hidden width={size} height={size} viewBox="0 0 100 100">
            <LinearGradient id={`${name}ground`} x1={from[0]} y1={from[1]} x2={to[0]} y2={to[1]}>
                <Stop offset={0} stopColor={paint(colors[0])} />
                <Stop offset={1} stopColor={paint(colors[1])} />
            </LinearGradient>
            <RadialGradient id={`${name}glow`} cx={glow.x} cy={glow.y} r={glow.reach}>
                <Stop offset={0} stopColor={paint(glow.color)} />
                <Stop offset={1} stopColor={paint(glow.color)} stopOpacity={0} />
            </RadialGradient>
            {fills.map((fill) =>
                square ? (
                    <Rect key={fill} width={100} height={100} fill={fill} />
                ) : (
                    <Circle key={fill} cx={50} cy={50} r={50} fill={fill} />
                ),
            )}
        </Svg>
    );
});
