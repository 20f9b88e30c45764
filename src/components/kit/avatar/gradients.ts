interface Gradient {
    /** The ground runs from the first colour to the second, in this direction: clockwise from the top, 1 a full turn. */
    colors: readonly [from: string, to: string];
    turn: number;
    /** A light on the ground, in parts of the picture's size. */
    glow: { color: string; x: number; y: number; reach: number };
}

const palettes = [
    ['#FF5E62', '#FFB457', '#FFE29A'],
    ['#1B5CFF', '#1FC8E3', '#8DF5D0'],
    ['#4F25D9', '#B14CFF', '#FF8ACB'],
    ['#0B7A53', '#43BF86', '#DDF47E'],
    ['#A80F4C', '#FF4F7B', '#FFC09F'],
    ['#2B2F77', '#7A4CC2', '#FF9A76'],
    ['#2E9E57', '#9FDC5C', '#FFF59A'],
    ['#8F1D14', '#F0532D', '#FFC23D'],
    ['#3F7FF0', '#93CBFF', '#F6E8FF'],
    ['#B9476B', '#F09A8A', '#FFE3BF'],
    ['#07354A', '#0E9AA7', '#97F5D8'],
    ['#FF4F9A', '#9365FF', '#6BDDFF'],
    ['#EB4B05', '#FFA200', '#FFEB7A'],
    ['#33405C', '#7A90B8', '#E4ECFA'],
    ['#0069B0', '#00BFA6', '#FFF48A'],
    ['#430C47', '#A23B8F', '#FFC4D2'],
    ['#119B8C', '#74E3BE', '#FFF9CC'],
    ['#1B37B5', '#7757FF', '#FF866B'],
    ['#56651B', '#ADB336', '#FBE896'],
    ['#113A66', '#1FBD95', '#BC8BFF'],
] as const;

const layouts = [
    { turn: 0.375, x: 0.74, y: 0.22, reach: 0.62 },
    { turn: 0.125, x: 0.26, y: 0.26, reach: 0.7 },
    { turn: 0.5, x: 0.5, y: 0.92, reach: 0.66 },
    { turn: 0.25, x: 0.3, y: 0.78, reach: 0.56 },
    { turn: 0.875, x: 0.66, y: 0.6, reach: 0.46 },
] as const;

/** Positions are fixed for good, like those of the shapes. */
export const gradients: readonly Gradient[] = palettes.flatMap(([from, to, color]) =>
    layouts.map(({ turn, ...place }) => ({ colors: [from, to], turn, glow: { color, ...place } }) as const),
);

/** The grey that is as bright as the colour. Gradients between such greys are as bright as those between the colours. */
export function greyOf(color: string): string {
    const [red, green, blue] = [1, 3, 5].map((start) => Number.parseInt(color.slice(start, start + 2), 16)) as [
        number,
        number,
        number,
    ];
    const grey = Math.round(0.3 * red + 0.59 * green + 0.11 * blue)
        .toString(16)
        .padStart(2, '0');
    return `#${grey}${grey}${grey}`;
}
