/*
 * Checks how line counts are shortened, when a badge is left out, and which source wins on a row
 * and on a workspace.
 */
import { expect, it } from 'vitest';
import type { GitStatus } from '@/sync/records';
import { compactCount, rowLineChanges, visibleKezGitLineChanges, workspaceLineChanges } from './lineChanges';

// Rounding to whole lines comes first, so 999.5 is already 1000. Below 5000 the count is rounded
// to hundreds: 1050 gives 10.5, then 11, then 1.1k. From 5000 on it is rounded to thousands.
it.each([
    [Number.NaN, '0'],
    [-4, '0'],
    [999.4, '999'],
    [999.5, '1k'],
    [1050, '1.1k'],
    [1150, '1.2k'],
    [1234, '1.2k'],
    [4949, '4.9k'],
    [4950, '5k'],
    [5499, '5k'],
    [5500, '6k'],
    [999_999, '1000k'],
])('%s is written %s', (count, text) => expect(compactCount(count)).toBe(text));

it('files without changed lines give no badge', () => {
    const summary = { changedFiles: 3, countsExact: false, insertions: 0, deletions: 0 };
    expect(visibleKezGitLineChanges(summary)).toBeNull();
    // One kind of change is enough for a badge, and approximate is the reverse of countsExact.
    expect(visibleKezGitLineChanges({ ...summary, deletions: 2 })).toEqual({
        insertions: 0,
        deletions: 2,
        approximate: true,
    });
});

it.each([
    ['a session that reports no lines', 0, null, { insertions: 1, deletions: 0 }],
    ['a session that reports some', 5, { insertions: 5 }, { insertions: 1 }],
    ['a session that reports nothing', null, { insertions: 3, deletions: 2 }, { insertions: 1 }],
])('%s shows other changes on its row than on its workspace', (_, reported, onRow, onWorkspace) => {
    // A null in gitChangedFiles is what marks a session that reports nothing; 0 lines in 1 file is
    // a report.
    const session = {
        gitChangedFiles: reported === null ? null : 1,
        gitCountsExact: false,
        gitInsertions: reported,
        gitDeletions: null,
    };
    // All lines and unstaged lines differ, so the result shows which of them was used.
    const git = { linesAdded: 3, linesRemoved: 2, unstagedLinesAdded: 1, unstagedLinesRemoved: 0 } as GitStatus;
    if (onRow) expect(rowLineChanges(session, git)).toMatchObject(onRow);
    else expect(rowLineChanges(session, git)).toBeNull();
    expect(workspaceLineChanges(session, git)).toMatchObject(onWorkspace);
    // Without a git status the report is all there is, and 0 or no reported lines give null, hence
    // undefined here.
    expect(workspaceLineChanges(session, null)?.insertions).toBe(reported || undefined);
});
