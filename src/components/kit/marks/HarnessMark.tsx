import Svg, { Path } from 'react-native-svg';
import type { StartableHarness } from '@/constants/harnesses';
import { OMBRIX_MARK_PATHS, OMBRIX_MARK_STROKE_WIDTH, OMBRIX_MARK_VIEW_BOX } from './brandMark';

interface Mark {
    viewBox: string;
    strokeWidth: number;
    /** A line without a colour of its own takes the one given to the mark. */
    lines: readonly { path: string; color?: string }[];
}

/** Plain marks that can still be told apart at eight points. */
const marks: Record<StartableHarness, Mark> = {
    claude: {
        viewBox: '0 0 24 24',
        strokeWidth: 5,
        lines: [{ path: 'M18.5 6A9 9 0 1 0 18.5 18', color: '#8B5CF6' }],
    },
    codex: {
        viewBox: '0 0 24 24',
        strokeWidth: 4,
        lines: [{ path: 'M4 5L11 12L4 19M14 19H21' }],
    },
    agy: {
        viewBox: '-3 -3 30 30',
        strokeWidth: 5,
        lines: [
            { path: 'M4 20L12 4', color: '#0EA5A4' },
            { path: 'M12 4L20 20M12 16H12.1', color: '#F59E0B' },
        ],
    },
    kez: {
        viewBox: OMBRIX_MARK_VIEW_BOX,
        strokeWidth: OMBRIX_MARK_STROKE_WIDTH,
        lines: OMBRIX_MARK_PATHS.map((path) => ({ path })),
    },
};

/** A browser would let a long name beside the mark press it together. */
const beside = [{ flexShrink: 0 }];

interface HarnessMarkProps {
    harness: StartableHarness;
    width: number;
    height: number;
    color: string;
}

export function HarnessMark({ harness, width, height, color }: HarnessMarkProps) {
    const { viewBox, strokeWidth, lines } = marks[harness];
    return (
        <Svg
            aria-hidden
            style={beside}
            width={width}
            height={height}
            viewBox={viewBox}
            fill="none"
            strokeWidth={strokeWidth}
        >
            {lines.map((line) => (
                <Path
                    key={line.path}
                    d={line.path}
                    stroke={line.color ?? color}
                    strokeLinecap="round"
                    strokeLinejoin={harness === 'kez' ? 'miter' : 'round'}
                />
            ))}
        </Svg>
    );
}
