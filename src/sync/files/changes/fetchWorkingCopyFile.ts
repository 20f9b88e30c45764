import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { metadataOf } from '../../ops/sessionMetadata';
import type { GitFileStatus } from '../../records';
import { isFolder } from '../gitStatusFiles';
import { askPrinted, fetchText, MOST_BYTES, type PrintedText, plainText } from '../printed/printedText';
import { resolveListedPath } from '../sessionFileLinks';
import { FULL_FILE_CONTEXT, type ImageSides } from './diffListItem';
import { FetchFailure, requireFetched } from './fetchFailure';
import { fetchImage } from './fetchImage';
import { buildGitDiffCommand } from './gitCommands';
import { isImagePath } from './imageFiles';
import { MAX_GIT_PREVIEW_LINES, TOO_MANY_LINES } from './previewLimits';
import { type NewFileContent, readNewFile } from './readNewFile';

const DIFF_FAILED = 'Failed to fetch diff';

type Content = ({ kind: 'image' } & ImageSides) | { kind: 'patch'; patch: string } | NewFileContent;

export interface LegacyFileResult {
    file: GitFileStatus;
    content: Content | null;
    error: string | null;
    /** The computer did not answer. */
    isSilence?: boolean;
}

/** The content of a file in which git sees no change. */
export const UNCHANGED: Content = { kind: 'patch', patch: '' };
/** For a conflict in which it sees no change, git prints nothing but a line that begins like this. */
const CONFLICT = '* Unmerged path ';

interface Place {
    sessionId: string;
    absolutePath: string;
    relativePath: string;
    /** The earlier path of a moved file. */
    oldPath?: string;
}

/**
 * The comparisons to try until one shows a change, beginning with git's usual patch. If that is empty for a file that
 * git lists, the change is hidden by a filter for reading, lies inside a submodule, or is staged and no longer in the
 * folder.
 */
const COMPARISONS = [{}, { options: '--no-textconv --ignore-submodules=none ' }, { options: '--cached ' }];

/** Null for a patch that is not text. */
const patchText = (sessionId: string, print: string): PrintedText<{ kind: 'patch'; patch: string } | null> => ({
    sessionId,
    ask: () => askPrinted(sessionId, print),
    print: () => print,
    mostBytes: MOST_BYTES,
    form: 'patch',
    read: async (arrived) => {
        const patch = await plainText(arrived);
        return patch === null ? null : { kind: 'patch', patch };
    },
});

async function fetchPatch(
    place: Place,
    file: GitFileStatus,
    isExpanded: boolean,
    signal?: AbortSignal,
): Promise<Content> {
    const { sessionId, absolutePath, relativePath, oldPath } = place;
    const isNew = file.status === 'added';
    if (isNew && file.linesAdded > MAX_GIT_PREVIEW_LINES) return { kind: 'message', message: TOO_MANY_LINES };
    const isDeleted = file.status === 'deleted';
    const contextLines = isExpanded ? FULL_FILE_CONTEXT : undefined;
    for (const comparison of file.isWrittenAnew ? [{ inFolder: true }, ...COMPARISONS] : COMPARISONS) {
        const print = buildGitDiffCommand(relativePath, { contextLines, oldPath, isDeleted, ...comparison });
        const fetched = await fetchText(patchText(sessionId, print), { signal });
        // Before the first commit git has nothing to compare with.
        if (isNew && fetched.kind === 'failed' && (fetched.exitCode ?? 0) > 0) {
            return readNewFile(sessionId, absolutePath, signal);
        }
        // If the whole file is too large, only its changes are shown.
        if (isExpanded && fetched.kind === 'tooLarge') return fetchPatch(place, file, false, signal);
        const content = requireFetched(fetched);
        if (!content) return { kind: 'message', message: t('diff.binaryFile') };
        const { patch } = content;
        if (patch.startsWith(CONFLICT)) return { kind: 'message', message: markTurningSigns(patch.trim()) };
        if (patch.trim()) return content;
    }
    // The name was not in UTF-8. Some of its letters have been replaced on the way here, so git finds no such file.
    if (relativePath.includes('\uFFFD')) throw new FetchFailure({ error: t('files.failedToRead') });
    return UNCHANGED;
}

async function fetchContent(
    sessionId: string,
    file: GitFileStatus,
    isExpanded: boolean,
    signal?: AbortSignal,
): Promise<Content> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) throw new Error('No session path');
    if (isFolder(file.fullPath)) return { kind: 'message', message: t('diff.ownRepository') };
    const link = resolveListedPath(file.fullPath, cwd);
    if (!link?.relativePath) throw new Error('File is outside the session root.');
    const { absolutePath, relativePath } = link;
    const oldPath = (file.oldPath !== undefined && resolveListedPath(file.oldPath, cwd)?.relativePath) || undefined;
    const place = { sessionId, absolutePath, relativePath, oldPath };
    if (isImagePath(file.fullPath)) {
        const before = file.status === 'untracked' ? null : (oldPath ?? relativePath);
        return fetchImage({ sessionId, before, after: file.status === 'deleted' ? null : absolutePath }, signal);
    }
    if (file.status === 'untracked') return readNewFile(sessionId, absolutePath, signal);
    return fetchPatch(place, file, isExpanded, signal);
}

/**
 * Fetches what has changed in one file since the last commit. Never fails: an error is part of the result. After the
 * signal no more pieces of a long text are fetched.
 */
export async function fetchWorkingCopyFile(
    sessionId: string,
    file: GitFileStatus,
    isExpanded: boolean,
    signal?: AbortSignal,
): Promise<LegacyFileResult> {
    try {
        return { file, content: await fetchContent(sessionId, file, isExpanded, signal), error: null };
    } catch (error) {
        const isSilence = error instanceof FetchFailure && error.isSilence;
        return { file, content: null, error: (error instanceof Error && error.message) || DIFF_FAILED, isSilence };
    }
}
