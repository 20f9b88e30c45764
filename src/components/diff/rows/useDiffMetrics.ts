import { useMemo } from 'react';
import { useStore } from 'zustand';
import { charWidths } from '@/diff/rows/charWidths';
import { gutterWidthFor } from '@/diff/rows/geometry';

export const DEFAULT_DIFF_FONT_SIZE = 12;
/** What a character is taken to be wide, beside its size, until it is measured. */
const USUAL_WIDTH = 0.6;

export interface DiffMetrics {
    fontSize: number;
    lineHeight: number;
    charWidth: number;
    gutterWidth(maxLineNo: number, showLineNumbers: boolean): number;
}

/** From these all sizes of a diff are computed, so that no row needs measuring. */
export function useDiffMetrics(fontSize: number): DiffMetrics {
    const charWidth = useStore(charWidths, (widths) => widths[fontSize] ?? fontSize * USUAL_WIDTH);
    return useMemo(
        () => ({
            fontSize,
            lineHeight: Math.round(fontSize * 1.5),
            charWidth,
            gutterWidth: (maxLineNo, showLineNumbers) => gutterWidthFor(charWidth, maxLineNo, showLineNumbers),
        }),
        [fontSize, charWidth],
    );
}
