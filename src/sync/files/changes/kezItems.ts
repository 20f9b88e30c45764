/*
 * Turns the Git state and the file contents that an agent has reported into what the list of
 * changes shows. `kezItem` starts from the counts and names in the state and adds a message, an
 * image or a text source once contents have been read. `kezNotices` tells what the list leaves
 * out, and `kezEmptyText` relies on it to decide whether an empty list really means that nothing
 * has changed.
 */
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import type { JorviAgentGitFile, JorviAgentGitState } from '@/wire/kezGit';
import { type DiffListItem, FULL_FILE_CONTEXT } from './diffListItem';
import type { JorviAgentFileContent } from './readKezGitFile';

export interface KezFileResult {
    content: JorviAgentFileContent | null;
    error: string | null;
    /** Kez did not answer, which says nothing about the file. */
    isSilence?: boolean;
}

const DIFF_BUDGET = { timeoutMs: 200, maxEditLength: 2_000 };

/**
 * A status without an entry, such as 'conflicted' or 'submodule', is shown as 'modified' by the
 * fallback in `kezItem`.
 */
const KINDS: Partial<Record<JorviAgentGitFile['status'], DiffListItem['kind']>> = {
    added: 'added',
    untracked: 'added',
    copied: 'added',
    deleted: 'deleted',
    renamed: 'renamed',
};

export function kezItem(file: JorviAgentGitFile, result: KezFileResult | undefined, isExpanded: boolean): DiffListItem {
    // Without a previous path the path stands in for it, so the comparison below finds no move and
    // sets no origin.
    const { path, previousPath = path, status, insertions: additions = 0, deletions = 0 } = file;
    const item: DiffListItem = { path, kind: KINDS[status] ?? 'modified', additions, deletions, error: result?.error };
    // In git's words, as other sessions show them.
    const way = status === 'copied' ? 'copy' : 'rename';
    if (previousPath !== path) item.origin = markTurningSigns(`${way} from ${previousPath}`);
    const content = result?.content;
    // Without contents the item still carries its counts and, if reading failed, the error.
    if (!content) return item;
    if (content.kind === 'message') return { ...item, message: content.message };
    if (content.kind === 'image') return { ...item, image: { before: content.before, after: content.after } };
    const { oldText, newText } = content;
    // Equal texts would give a diff without rows, so words take its place. An added file that is
    // empty has two empty sides and ends here as well.
    if (oldText === newText) {
        return { ...item, message: newText ? 'File contents match the comparison base.' : t('files.fileEmpty') };
    }
    const contextLines = isExpanded ? FULL_FILE_CONTEXT : undefined;
    return {
        ...item,
        isWhole: isExpanded,
        source: { kind: 'contents', path, oldText, newText, diffBudget: DIFF_BUDGET, contextLines },
    };
}

/** Notices about what cannot be seen from the list itself. */
export function kezNotices({ files, changedFiles, filesTruncated, countsExact, conflicted }: JorviAgentGitState) {
    return [
        filesTruncated &&
            `Showing ${files.length} of ${changedFiles} changed files. Open the workspace on your computer to see the full list.`,
        !countsExact && 'Change counts are approximate for this workspace.',
        conflicted && 'This workspace has unresolved merge conflicts.',
    ].filter((notice) => notice !== false);
}

export function kezEmptyText(state: JorviAgentGitState): string {
    // A count of zero is not enough: if the counts are approximate, the notice about that keeps
    // the list from being called unchanged.
    const isClean = state.changedFiles === 0 && kezNotices(state).length === 0;
    return isClean ? t('files.noChanges') : 'No file details are available for this comparison.';
}
