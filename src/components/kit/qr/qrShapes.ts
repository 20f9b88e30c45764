import { FINDER_SIZE, type QRMatrix } from './qrMatrix';

/** Light modules around the code. */
const QUIET_ZONE = 2;
/** Neighbours reach into each other, so that no seam shows between them. */
const OVERLAP = 0.5;

interface FinderSquare {
    x: number;
    y: number;
    side: number;
    radius: number;
    isDark: boolean;
}

/** The side of one module in a drawing of this size. */
export function moduleSide(matrix: QRMatrix, size: number): number {
    return size / (matrix.size + 2 * QUIET_ZONE);
}

/**
 * The outlines of all dark modules, as one path: a phone draws that many times quicker than hundreds of shapes. A
 * corner is round where neither of its two neighbours is dark.
 */
export function moduleOutlines(matrix: QRMatrix, size: number): string {
    const cell = moduleSide(matrix, size);
    const round = Math.min(cell / 3, size * 0.01);
    const outlines: string[] = [];
    for (let y = 0; y < matrix.size; y++) {
        for (let x = 0; x < matrix.size; x++) {
            const { current, top, right, bottom, left } = matrix.getNeighbors(x, y);
            if (!current) continue;
            outlines.push(
                roundedSquare(
                    (x + QUIET_ZONE) * cell - OVERLAP,
                    (y + QUIET_ZONE) * cell - OVERLAP,
                    cell + 2 * OVERLAP,
                    [
                        left || top ? 0 : round,
                        right || top ? 0 : round,
                        right || bottom ? 0 : round,
                        left || bottom ? 0 : round,
                    ],
                ),
            );
        }
    }
    return outlines.join('');
}

/** The radii go clockwise from the top left corner. */
function roundedSquare(
    x: number,
    y: number,
    side: number,
    [topLeft, topRight, bottomRight, bottomLeft]: [number, number, number, number],
): string {
    const right = x + side;
    const bottom = y + side;
    const corner = (radius: number, endX: number, endY: number) =>
        radius > 0 ? `A${short(radius)} ${short(radius)} 0 0 1 ${short(endX)} ${short(endY)}` : '';
    return [
        `M${short(x)} ${short(y + topLeft)}`,
        corner(topLeft, x + topLeft, y),
        `H${short(right - topRight)}`,
        corner(topRight, right, y + topRight),
        `V${short(bottom - bottomRight)}`,
        corner(bottomRight, right - bottomRight, bottom),
        `H${short(x + bottomLeft)}`,
        corner(bottomLeft, x, bottom - bottomLeft),
        'Z',
    ].join('');
}

const short = (value: number) => Math.round(value * 1000) / 1000;

/** The three figures by which a camera finds the code, each of three squares, in the order in which they are drawn. */
export function finderSquares(matrix: QRMatrix, size: number): FinderSquare[] {
    const cell = moduleSide(matrix, size);
    const far = matrix.size - FINDER_SIZE;
    const origins = [
        [0, 0],
        [far, 0],
        [0, far],
    ] as const;
    return origins.flatMap(([moduleX, moduleY]) => {
        const square = (inset: number, side: number, radius: number, isDark: boolean): FinderSquare => ({
            x: (moduleX + QUIET_ZONE + inset) * cell,
            y: (moduleY + QUIET_ZONE + inset) * cell,
            side: side * cell,
            radius: radius * cell,
            isDark,
        });
        return [square(0, 7, 1.5, true), square(1, 5, 0.5, false), square(2, 3, 1, true)];
    });
}
