/*
 * Checks, row by row, which source wins for the subtitle, the number of files and the line counts.
 * The fixtures give each source different values, so a result shows where it came from.
 */
import { expect, it } from 'vitest';
import type { GitStatus, GitStatusFiles } from '@/sync/records';
import { sampleKezMetadata, sampleMetadata } from '@/sync/storage/testing/sampleRecords';
import { resolveSessionGitPresentation } from './sessionGitPresentation';

/**
 * The blanks around the branch are there to be trimmed. A time of 1 counts as fetched; with 0 the
 * line counts of the status are passed over.
 */
const status = (more: Partial<GitStatus> = {}) =>
    ({ branch: ' main ', linesAdded: 12, linesRemoved: 0, lastUpdatedAt: 1, ...more }) as GitStatus;
const file = (fullPath: string, linesAdded: number) => ({ fullPath, linesAdded, linesRemoved: 1 });
/**
 * File a is both staged and unstaged: it counts once among the 2 files, but its lines are summed
 * twice, 1 + 2 + 4 = 7 added and 3 removed.
 */
const files = {
    branch: 'listed',
    stagedFiles: [file('a', 1)],
    unstagedFiles: [file('a', 2), file('b', 4)],
} as GitStatusFiles;
const named = (name: string) => sampleMetadata({ workspace: { id: 'w', kind: 'worktree', name }, gitBranch: 'told' });
/**
 * Counts that are not exact must come out marked as approximate.
 */
const kez = (insertions: number) =>
    sampleKezMetadata({ git: { changedFiles: 3, insertions, deletions: 0, countsExact: false } });
const lines = (insertions: number, deletions: number, approximate = false) => ({ insertions, deletions, approximate });

it.each<[string, Parameters<typeof resolveSessionGitPresentation>, unknown[]]>([
    ['nothing known', [null, null], [undefined, null, null]],
    ['a workspace', [named(' fix '), status()], ['fix', null, lines(12, 0)]],
    ['a workspace of blanks', [named('  '), status(), files], ['main', 2, lines(12, 0)]],
    ['only what the session told', [named(''), null], ['told', null, null]],
    ['a status never fetched', [null, status({ branch: null, lastUpdatedAt: 0 }), files], ['listed', 2, lines(7, 3)]],
    ['what Kez estimates', [kez(5), status(), files], ['main', 3, lines(5, 0, true)]],
    ['Kez without changed lines', [kez(0), status()], ['main', 3, null]],
])('presents %s', (_, given, [subtitle, changedFileCount, changes]) => {
    expect(resolveSessionGitPresentation(...given)).toEqual({ subtitle, changedFileCount, changes });
});
