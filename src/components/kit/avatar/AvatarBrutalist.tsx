import { memo } from 'react';
import Svg, { Circle, Path, Rect } from 'react-native-svg';
import { pickColorPair, pickShape, shapePath } from './avatarPick';

export interface GeneratedAvatarProps {
    /** The same id gives the same picture, everywhere and for good. */
    id: string;
    size?: number;
    square?: boolean;
    monochrome?: boolean;
}

/** A tinted shape on a coloured disc. The shape takes up four fifths of it. */
export const AvatarBrutalist = memo(({ id, size = 32, square = false, monochrome = false }: GeneratedAvatarProps) => {
    const { tint, background } = pickColorPair(id, monochrome);
    return (
        <Svg aria-hidden width={size} height={size} viewBox="-12.5 -12.5 125 125">
            {square ? (
                <Rect x={-12.5} y={-12.5} width={125} height={125} fill={background} />
            ) : (
                <Circle cx={50} cy={50} r={62.5} fill={background} />
            )}
            <Path d={shapePath(pickShape(id))} fill={tint} fillRule="evenodd" />
        </Svg>
    );
});
