/*
 * Draws a mouse on a phone from vector shapes. Later shapes cover earlier ones, so their order
 * matters: the phone, the tail, the body, the ears, the head that overlaps them, then the face and
 * the paws.
 */
import Svg, { Circle, Ellipse, Path, Rect } from 'react-native-svg';

/**
 * These colours are fixed and do not follow the theme.
 */
const fur = '#A9ADB8';
const ear = '#F3B7C4';
const ink = '#2B2C33';

/** The picture of the changelog, readable on any theme. */
export function MouseOnThePhone({ size }: { size: number }) {
    // The shapes use a grid of 64 units that is scaled to the size: at 40, one unit is 0.625, so a
    // stroke of 3.5 becomes about 2.2.
    return (
        <Svg aria-hidden width={size} height={size} viewBox="0 0 64 64">
            <Rect x="4" y="42" width="56" height="18" rx="6" fill={ink} />
            <Rect x="9" y="46" width="42" height="10" rx="2.5" fill="#6FB1FF" />
            <Circle cx="55.5" cy="51" r="1.8" fill="#F5F5F5" />
            <Path d="M46 38 C57 38 60 30 54 24" stroke={ear} strokeWidth="3" strokeLinecap="round" fill="none" />
            <Ellipse cx="36" cy="31" rx="14" ry="12" fill={fur} />
            <Circle cx="14" cy="15" r="7" fill={fur} />
            <Circle cx="14" cy="15" r="4" fill={ear} />
            <Circle cx="31" cy="14" r="7" fill={fur} />
            <Circle cx="31" cy="14" r="4" fill={ear} />
            <Ellipse cx="22" cy="26" rx="13" ry="11.5" fill={fur} />
            <Circle cx="17" cy="24" r="2" fill={ink} />
            <Circle cx="27" cy="24" r="2" fill={ink} />
            <Ellipse cx="21" cy="30" rx="2.4" ry="1.8" fill={ear} />
            <Path d="M18 42 h6 M36 42 h7" stroke={ear} strokeWidth="3.5" strokeLinecap="round" />
        </Svg>
    );
}
