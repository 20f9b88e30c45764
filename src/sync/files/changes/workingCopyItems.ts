import { countPatchStats } from '@/diff/lineCounts';
import { t } from '@/text/t';
import type { GitFileStatus, GitStatusFiles } from '../../records';
import type { DiffListItem } from './diffListItem';
import type { LegacyFileResult } from './fetchWorkingCopyFile';
import { countTextLinesWithin } from './previewLimits';

let collator: Intl.Collator | undefined;

/** Made at the first call, because that loads the language's tables. */
export function nameOrder(): Intl.Collator['compare'] {
    collator ??= new Intl.Collator();
    return collator.compare;
}

/** Lists each file once, by name. A file that is both staged and unstaged is listed as staged. */
export function listChangedFiles(status: GitStatusFiles | null): GitFileStatus[] {
    const byPath = new Map<string, GitFileStatus>();
    for (const file of status ? [...status.stagedFiles, ...status.unstagedFiles] : []) {
        const staged = byPath.get(file.fullPath);
        if (!staged) byPath.set(file.fullPath, file);
        // Git no longer tracks this file, and gives no counts for it.
        else if (staged.status === 'deleted' && file.status === 'untracked') {
            byPath.set(file.fullPath, { ...file, status: 'modified', isWrittenAnew: true });
        }
    }
    const compare = nameOrder();
    return [...byPath.values()].sort((a, b) => compare(a.fullPath, b.fullPath));
}

const KINDS: Partial<Record<GitFileStatus['status'], DiffListItem['kind']>> = {
    added: 'added',
    untracked: 'added',
    deleted: 'deleted',
    renamed: 'renamed',
};

/** What git's list alone tells about a file. */
export function listedItem({ fullPath, status, linesAdded, linesRemoved, sinceCommit }: GitFileStatus): DiffListItem {
    return {
        path: fullPath,
        kind: KINDS[status] ?? 'modified',
        additions: sinceCommit?.added ?? linesAdded,
        deletions: sinceCommit?.removed ?? linesRemoved,
    };
}

export function workingCopyItem({ file, content, error }: LegacyFileResult, isWhole = false): DiffListItem {
    const item: DiffListItem = { ...listedItem(file), error, isWhole };
    const { path } = item;
    switch (content?.kind) {
        case undefined:
            return item;
        case 'message':
            return { ...item, message: content.message };
        case 'image':
            return { ...item, image: content };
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

/** The number of characters that an item holds. */
export function lettersOf({ source, image }: DiffListItem): number {
    const text = source?.kind === 'patch' ? source.patch : source?.newText;
    return (text?.length ?? 0) + (image?.before?.length ?? 0) + (image?.after?.length ?? 0);
}
