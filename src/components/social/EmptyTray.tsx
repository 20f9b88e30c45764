import Svg, { Path } from 'react-native-svg';
import { useUnistyles } from 'react-native-unistyles';

/** The picture of an inbox with nothing in it: a tray, and a letter on its way. */
export function EmptyTray() {
    const tint = useUnistyles().theme.colors.textSecondary;
    const line = {
        fill: 'none',
        stroke: tint,
        strokeWidth: 3,
        strokeLinecap: 'round',
        strokeLinejoin: 'round',
    } as const;
    return (
        <Svg aria-hidden width={64} height={64} viewBox="0 0 64 64">
            <Path d="M24 8 L50 4 L53 22 L27 26 Z M24 8 L39 17 L50 4" {...line} />
            <Path d="M10 15 L17 14 M13 23 L19 22" {...line} opacity={0.5} />
            <Path d="M4 45 L12 33 H52 L60 45" {...line} />
            <Path d="M2.5 45 H22 A10 7 0 0 0 42 45 H61.5 V56 A6 6 0 0 1 55.5 62 H8.5 A6 6 0 0 1 2.5 56 Z" fill={tint} />
        </Svg>
    );
}
