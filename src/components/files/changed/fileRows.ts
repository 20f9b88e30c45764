/*
 * Turns git's changes and search results into the flat rows of a file list, with headings as rows
 * of their own, and words the subtitle of a changed file.
 */
import type { GitFileStatus, GitStatusFiles } from '@/sync/records';
import type { FileEntry } from '@/sync/suggestions/fileEntries';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';

export type FileListRow = { key: string } & (
    | { kind: 'heading'; group: 'staged' | 'unstaged' | 'found'; title: string }
    | { kind: 'changed'; file: GitFileStatus }
    | { kind: 'found'; file: FileEntry }
);

/**
 * A group without files gives no rows, so no heading stands alone.
 */
function groupRows(group: 'staged' | 'unstaged', files: readonly GitFileStatus[]): FileListRow[] {
    if (files.length === 0) return [];
    const heading: FileListRow = {
        kind: 'heading',
        key: group,
        group,
        title: t(`files.${group}Changes`, { count: files.length }),
    };
    // The group is part of the key because one file can have both staged and unstaged changes.
    // `src/a.ts` then gives `staged:src/a.ts` and `unstaged:src/a.ts`, and keys must be unique in
    // the list.
    const rows = files.map((file): FileListRow => ({ kind: 'changed', key: `${group}:${file.fullPath}`, file }));
    return [heading, ...rows];
}

export const changedRows = ({ stagedFiles, unstagedFiles }: GitStatusFiles): FileListRow[] =>
    groupRows('staged', stagedFiles).concat(groupRows('unstaged', unstagedFiles));

/**
 * Rows for the files that a search has found. Without a query, when a folder without changes lists its files, they have
 * no heading.
 */
export function foundRows(files: readonly FileEntry[], query: string): FileListRow[] {
    const rows = files.map((file): FileListRow => ({ kind: 'found', key: `found:${file.fullPath}`, file }));
    if (query === '') return rows;
    const title = t('files.searchResults', { count: files.length });
    return [{ kind: 'heading', key: 'found', group: 'found', title }, ...rows];
}

/**
 * Counts of zero are left out. In the folder `src`, 3 added and 0 removed lines give `src • +3`,
 * with 2 removed it is `src • +3 -2`, and without either just `src`.
 */
export function describeChange({ filePath, linesAdded, linesRemoved }: GitFileStatus): string {
    const counts = [linesAdded > 0 && `+${linesAdded}`, linesRemoved > 0 && `-${linesRemoved}`].filter(Boolean);
    const folder = markTurningSigns(filePath) || t('files.projectRoot');
    return counts.length > 0 ? `${folder} • ${counts.join(' ')}` : folder;
}
