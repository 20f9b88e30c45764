import { use, useCallback, useLayoutEffect, useRef } from 'react';
import type { DiffHunkRow, DiffLineRow, DiffRow } from '@/diff/model';
import { RowWindow } from './rowWindow';

const isSameLine = (row: DiffRow, { type, oldNo, newNo }: DiffLineRow) =>
    row.kind === 'line' && row.type === type && row.oldNo === oldNo && row.newNo === newNo;

/**
 * Keeps the line below a hunk's header at its place on the screen when unchanged lines come in above it. Call the
 * returned function when the header is pressed.
 */
export function useKeptLine(rows: readonly DiffRow[], rowHeight: number): (hunk: DiffHunkRow) => void {
    const movement = use(RowWindow);
    const kept = useRef<{ index: number; line: DiffLineRow }>(undefined);
    useLayoutEffect(() => {
        const before = kept.current;
        kept.current = undefined;
        const index = before ? rows.findIndex((row) => isSameLine(row, before.line)) : -1;
        if (before && index >= 0) movement?.shift((index - before.index) * rowHeight);
    }, [rows, rowHeight, movement]);
    return useCallback(
        (hunk) => {
            const index = rows.findIndex(({ key }) => key === hunk.key) + 1;
            const line = rows[index];
            if (line?.kind === 'line') kept.current = { index, line };
        },
        [rows],
    );
}
