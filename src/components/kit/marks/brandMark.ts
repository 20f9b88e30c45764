/** The product's mark: two mirrored strokes, in a box that just holds them with their round ends. */
export const OMBRIX_MARK_VIEW_BOX = '94 185 324 141';
export const OMBRIX_MARK_STROKE_WIDTH = 52;
export const OMBRIX_MARK_PATHS = [
    'M120.344 211.008 L185 300 L295.835 219.473',
    'M391.656 211.008 L327 300 L216.165 219.473',
] as const;

export const brandMarkHeight = (width: number) => (width * 141) / 324;
