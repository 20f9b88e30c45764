import type { DiffHunkLine, DiffLineType } from '../hunks/hunk';

/**
 * Marks a line of which only the line ending has changed. The first line of a stretch is shown for the whole stretch.
 * The last line of a file gets a line break when others are added below it: beside these it shows as it is, unchanged.
 */
export type EndingChange = 'first' | 'further' | { kept: Pick<DiffHunkLine, 'oldNo' | 'newNo'> };

/**
 * The lines, by their index, that a change removes and adds again with another line ending, which nobody could see.
 * They are looked for from both ends of a replaced stretch, so that an edit in the middle of a converted file still
 * shows.
 */
export function findEndingChanges(lines: readonly DiffHunkLine[]): ReadonlyMap<number, EndingChange> {
    const found = new Map<number, EndingChange>();
    const endOfRun = (start: number, type: DiffLineType) => {
        let end = start;
        while (lines[end]?.type === type) end++;
        return end;
    };
    for (let at = 0; at < lines.length; at++) {
        if (lines[at]?.type !== 'del') continue;
        const removedEnd = endOfRun(at, 'del');
        const addedEnd = endOfRun(removedEnd, 'add');
        const most = Math.min(removedEnd - at, addedEnd - removedEnd);
        const areEqual = (removed: number, added: number) =>
            withoutEnding(lines[removed]!.text) === withoutEnding(lines[added]!.text);
        let above = 0;
        while (above < most && areEqual(at + above, removedEnd + above)) {
            found.set(at + above, above === 0 ? 'first' : 'further');
            found.set(removedEnd + above++, 'further');
        }
        let below = 1;
        while (above + below <= most && areEqual(removedEnd - below, addedEnd - below)) {
            found.set(removedEnd - below, 'further');
            found.set(addedEnd - below++, 'further');
        }
        if (below > 1) found.set(addedEnd - below + 1, 'first');
        const keep = (shown: number, removed: number, added: number) => {
            if (lines[removed]!.text !== lines[added]!.text || addedEnd - at === 2) return;
            found.set(shown, { kept: { oldNo: lines[removed]!.oldNo, newNo: lines[added]!.newNo } });
        };
        if (above === 1) keep(at, at, removedEnd);
        if (below === 2) keep(addedEnd - 1, removedEnd - 1, addedEnd - 1);
        at = addedEnd - 1;
    }
    return found;
}

const withoutEnding = (text: string) => (text.endsWith('\r') ? text.slice(0, -1) : text);
