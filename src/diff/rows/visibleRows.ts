import type { DiffRow } from '../model';

/** How many rows further down the cut may be, so that a run of changes is shown to its end. */
const RUN_ALLOWANCE = 200;
const BAR_ROWS = 2;

const isChange = (row: DiffRow | undefined) => row?.kind === 'line' && row.type !== 'ctx';

/** A single hunk needs no header. Rows that are no hunk may stand above it. */
export function hasSeveralHunks(rows: readonly DiffRow[]): boolean {
    const first = rows.findIndex(({ kind }) => kind === 'hunk');
    return first >= 0 && rows.some(({ kind }, index) => kind === 'hunk' && index > first);
}

/** The rows that a file shows, and how many are folded away below them. */
export function selectVisibleRows(
    all: readonly DiffRow[],
    {
        showHunkHeaders,
        expanded,
        collapseAfter,
        foldsExactly = false,
    }: { showHunkHeaders: boolean; expanded: boolean; collapseAfter: number; foldsExactly?: boolean },
): { rows: readonly DiffRow[]; hiddenCount: number } {
    const rows = showHunkHeaders ? all : all.filter(({ kind }) => kind !== 'hunk');
    // Hiding so few rows saves no room, because the bar that unfolds them takes as much.
    const spared = foldsExactly ? BAR_ROWS : 0;
    if (expanded || rows.length <= collapseAfter + spared) return { rows, hiddenCount: 0 };
    let cut = collapseAfter;
    const last = collapseAfter + (foldsExactly ? 0 : RUN_ALLOWANCE);
    while (cut < last && isChange(rows[cut - 1]) && isChange(rows[cut])) cut++;
    return { rows: rows.slice(0, cut), hiddenCount: rows.length - cut };
}
