/*
 * Draws a small gauge from two circles of the same shape, a full ring below and a dash above it
 * whose length follows `percent`.
 */
import Svg, { Circle } from 'react-native-svg';
import { useUnistyles } from 'react-native-unistyles';

const SIZE = 14;
/**
 * The radius plus half the stroke, 5.75 + 1.25, is exactly half of `SIZE`, so the ring reaches the
 * edge without being cut.
 */
const ring = { cx: SIZE / 2, cy: SIZE / 2, r: 5.75, strokeWidth: 2.5, fill: 'none' };
const CIRCUMFERENCE = 2 * Math.PI * ring.r;

/** A ring that fills clockwise from the top, and darkens as it does. */
export function ContextGaugeIcon({ percent }: { percent: number }) {
    const { theme } = useUnistyles();
    // Values outside 0 to 100 are clamped, which keeps the dash within one turn.
    const share = Math.min(100, Math.max(0, percent)) / 100;
    return (
        <Svg aria-hidden width={SIZE} height={SIZE} viewBox={`0 0 ${SIZE} ${SIZE}`}>
            <Circle {...ring} stroke={theme.colors.divider} />
            <Circle
                {...ring}
                stroke={theme.dark ? '#FFFFFF' : '#000000'}
                strokeOpacity={0.35 + 0.65 * share}
                strokeLinecap="round"
                strokeDasharray={[share * CIRCUMFERENCE, CIRCUMFERENCE]}
                transform={`rotate(-90 ${ring.cx} ${ring.cy})`}
            />
        </Svg>
    );
}
