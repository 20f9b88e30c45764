import { countPatchStats } from '@/diff/lineCounts';
import { t } from '@/text/t';
import type { GitFileStatus, GitStatusFiles } from '../../records';
import type { DiffListItem } from './diffListItem';
import type { LegacyFileResult } from './fetchWorkingCopyFile';
import { countTextLinesWithin } from './previewLimits';

let collator: Intl.Collator | undefined;

/** The first call loads the language's tables. */
export function nameOrder(): Intl.Collator['compare'] {
    collator ??= new Intl.Collator();
    return collator.compare;
}

/** Each file once, by name. One that is both staged and unstaged has its staged entry. */
export function listChangedFiles(status: GitStatusFiles | null): GitFileStatus[] {
    const byPath = new Map<string, GitFileStatus>();
    for (const file of status ? [...status.stagedFiles, ...status.unstagedFiles] : []) {
        if (!byPath.has(file.fullPath)) byPath.set(file.fullPath, file);
    }
    const compare = nameOrder();
    return [...byPath.values()].sort((a, b) => compare(a.fullPath, b.fullPath));
}

export function workingCopyItem({ file, content, error }: LegacyFileResult): DiffListItem {
    const { fullPath: path, status, linesAdded: additions, linesRemoved: deletions } = file;
    const kind = status === 'untracked' ? 'added' : status === 'deleted' ? 'deleted' : 'modified';
    const item: DiffListItem = { path, kind, additions, deletions, error };
    switch (content?.kind) {
        case undefined:
            return item;
        case 'image':
            return { ...item, image: { before: content.before, after: content.after } };
        case 'patch':
            return { ...item, ...countPatchStats(content.patch), source: content };
        case 'newFile':
            return {
                ...item,
                additions: countTextLinesWithin(content.contents, Number.POSITIVE_INFINITY) ?? 0,
                deletions: 0,
                message: content.contents === '' ? t('files.fileEmpty') : undefined,
                source: { kind: 'contents', path, oldText: '', newText: content.contents },
            };
    }
}
