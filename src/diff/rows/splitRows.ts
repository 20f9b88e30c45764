/*
 * Turns the single column of rows into pairs for a view with two sides. One position moves through
 * the rows, and each pass takes a run of unchanged, then removed, then added lines; other rows
 * span both sides.
 */
import type { DiffLineType } from '../hunks/hunk';
import type { DiffHunkRow, DiffLineRow, DiffMessageRow, DiffRow } from '../model';

export type SplitRow =
    | { kind: 'full'; key: string; row: DiffHunkRow | DiffMessageRow }
    | { kind: 'pair'; key: string; left?: DiffLineRow; right?: DiffLineRow };

/** The rows side by side: removed lines stand at the left of the added lines that follow them. */
export function buildSplitRows(rows: readonly DiffRow[]): SplitRow[] {
    const split: SplitRow[] = [];
    let at = 0;
    // Moves `at` past the run, so the order of the calls decides what is paired. A run may be
    // empty.
    const takeRun = (type: DiffLineType) => {
        const run: DiffLineRow[] = [];
        for (let row = rows[at]; row?.kind === 'line' && row.type === type; row = rows[++at]) run.push(row);
        return run;
    };
    for (let row = rows[at]; row; row = rows[at]) {
        if (row.kind !== 'line') {
            split.push({ kind: 'full', key: row.key, row });
            at++;
        }
        for (const line of takeRun('ctx')) split.push({ kind: 'pair', key: line.key, left: line, right: line });
        const removed = takeRun('del');
        const added = takeRun('add');
        // The longer run sets the number of pairs: two removed lines and one added give two, the
        // second without a right side.
        for (let index = 0; index < Math.max(removed.length, added.length); index++) {
            const [left, right] = [removed[index], added[index]];
            split.push({ kind: 'pair', key: `${left?.key ?? '_'}|${right?.key ?? '_'}`, left, right });
        }
    }
    return split;
}
