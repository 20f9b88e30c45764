import { useFlashListContext } from '@shopify/flash-list';
import { type RefObject, use, useCallback, useLayoutEffect, useRef } from 'react';
import type { View } from 'react-native';
import type { DiffHunkRow, DiffLineRow, DiffRow } from '@/diff/model';
import { topOfRow } from './RowBlocks';
import { RowWindow } from './rowWindow';

const isSameLine = (row: DiffRow, { type, oldNo, newNo }: DiffLineRow) =>
    row.kind === 'line' && row.type === type && row.oldNo === oldNo && row.newNo === newNo;

interface Rows {
    rows: readonly DiffRow[];
    /** The view that holds them. */
    body: RefObject<View | null>;
    /** Undefined if their lines break. Then each row has a height of its own, and all are mounted. */
    rowHeight: number | undefined;
}

/**
 * Keeps the line below a hunk's header at its place on the screen when unchanged lines come in above it. To be called
 * when the header is pressed, in place of `onExpandContext`.
 */
export function useKeptLine({ rows, body, rowHeight }: Rows, onExpandContext?: (hunk: DiffHunkRow) => void) {
    const movement = use(RowWindow);
    const list = useFlashListContext();
    const kept = useRef<{ top: number; line: DiffLineRow }>(undefined);
    const topOf = useCallback(
        (index: number) => (rowHeight === undefined ? topOfRow(body.current, index) : index * rowHeight),
        [body, rowHeight],
    );
    useLayoutEffect(() => {
        const before = kept.current;
        kept.current = undefined;
        const index = before ? rows.findIndex((row) => isSameLine(row, before.line)) : -1;
        if (!before || index < 0) return;
        movement?.shift(topOf(index) - before.top);
        // Otherwise the list would hear of the new height only a frame later, and show another place until then.
        list?.layout();
    }, [rows, topOf, movement, list]);
    const expand = useCallback(
        (hunk: DiffHunkRow) => {
            const index = rows.findIndex(({ key }) => key === hunk.key) + 1;
            const line = rows[index];
            if (movement && line?.kind === 'line') kept.current = { top: topOf(index), line };
            onExpandContext?.(hunk);
        },
        [rows, topOf, movement, onExpandContext],
    );
    return onExpandContext && expand;
}
