import { toQR } from 'toqr';

/** How much of a code may be unreadable: about 7, 15, 25 and 30 per cent. */
export type ErrorCorrectionLevel = 'low' | 'medium' | 'quartile' | 'high';

/** The encoder's number for each level. */
const LEVELS = { medium: 0, low: 1, high: 2, quartile: 3 } as const;

/** Side of a finder pattern, in modules. */
export const FINDER_SIZE = 7;

/** The modules of a code, without the three finder patterns, which are drawn as figures of their own. */
export class QRMatrix {
    readonly size: number;

    /** Row by row, 1 for dark. */
    constructor(readonly bits: ArrayLike<number>) {
        this.size = Math.sqrt(bits.length);
    }

    getPixel(x: number, y: number): boolean {
        const { size } = this;
        if (x < 0 || y < 0 || x >= size || y >= size) return false;
        const isAtSide = x < FINDER_SIZE || x >= size - FINDER_SIZE;
        if (y < FINDER_SIZE && isAtSide) return false;
        if (y >= size - FINDER_SIZE && x < FINDER_SIZE) return false;
        return this.bits[y * size + x] === 1;
    }

    getNeighbors(x: number, y: number) {
        return {
            current: this.getPixel(x, y),
            top: this.getPixel(x, y - 1),
            right: this.getPixel(x + 1, y),
            bottom: this.getPixel(x, y + 1),
            left: this.getPixel(x - 1, y),
        };
    }
}

export function createQRMatrix(text: string, level: ErrorCorrectionLevel): QRMatrix {
    return new QRMatrix(toQR(text, LEVELS[level]));
}
