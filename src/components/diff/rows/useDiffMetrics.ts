import { useMemo } from 'react';
import { useStore } from 'zustand';
import { charWidths } from '@/diff/rows/charWidths';
import { gutterWidthFor } from '@/diff/rows/geometry';

export const DEFAULT_DIFF_FONT_SIZE = 12;
/** A character's width relative to the font size, until it is measured. */
const USUAL_WIDTH = 0.6;

export interface DiffMetrics {
    fontSize: number;
    lineHeight: number;
    charWidth: number;
    gutterWidth(maxLineNo: number, showLineNumbers: boolean): number;
}

/** All sizes of a diff are computed from these, so that no row has to be measured. */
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
