import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash } from '../../ops/sessionFiles';
import { metadataOf } from '../../ops/sessionMetadata';
import type { GitFileStatus } from '../../records';
import { isFolder } from '../gitStatusFiles';
import { buildPrintShortCommand, readPrintedVersion } from '../longFile';
import { resolveListedPath } from '../sessionFileLinks';
import { FULL_FILE_CONTEXT, type ImageSides } from './diffListItem';
import { ChangedMeanwhile, FetchFailure } from './fetchFailure';
import { fetchImage } from './fetchImage';
import type { FetchOptions } from './fetchOptions';
import { buildGitDiffCommand } from './gitCommands';
import { isImagePath } from './imageFiles';
import { readLongPatch } from './longPatch';
import { MAX_GIT_PREVIEW_LINES, TOO_MANY_LINES } from './previewLimits';
import { type NewFileContent, readNewFile } from './readNewFile';

/** Git compares twice: for the length of the patch, and for the patch. */
const DIFF_TIMEOUT_MS = 10_000;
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
    cwd: string;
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

async function fetchPatch(
    place: Place,
    file: GitFileStatus,
    isExpanded: boolean,
    options: FetchOptions,
): Promise<Content> {
    const { sessionId, cwd, absolutePath, relativePath, oldPath } = place;
    const isNew = file.status === 'added';
    if (isNew && file.linesAdded > MAX_GIT_PREVIEW_LINES) return { kind: 'message', message: TOO_MANY_LINES };
    const isDeleted = file.status === 'deleted';
    const contextLines = isExpanded ? FULL_FILE_CONTEXT : undefined;
    for (const comparison of file.isWrittenAnew ? [{ inFolder: true }, ...COMPARISONS] : COMPARISONS) {
        const print = buildGitDiffCommand(relativePath, { contextLines, oldPath, isDeleted, ...comparison });
        const command = buildPrintShortCommand(print);
        const answer = await sessionBash(sessionId, { command, cwd, timeout: DIFF_TIMEOUT_MS });
        // Before the first commit git has nothing to compare with.
        if (isNew && answer.exitCode > 0) return readNewFile(sessionId, cwd, absolutePath);
        if (!answer.success) throw new FetchFailure(answer);
        const long = readPrintedVersion(answer.stdout);
        if (long) {
            // If the whole file is too large, only its changes are shown.
            if (isExpanded && !long.checksum) return fetchPatch(place, file, false, options);
            return readLongPatch({ sessionId, print }, long, options);
        }
        const patch = textOrEmpty(answer.stdout);
        if (patch.startsWith(CONFLICT)) return { kind: 'message', message: markTurningSigns(patch.trim()) };
        if (patch.trim()) return { kind: 'patch', patch };
    }
    return UNCHANGED;
}

async function fetchContent(
    sessionId: string,
    file: GitFileStatus,
    isExpanded: boolean,
    options: FetchOptions,
): Promise<Content> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) throw new Error('No session path');
    if (isFolder(file.fullPath)) return { kind: 'message', message: t('diff.ownRepository') };
    const link = resolveListedPath(file.fullPath, cwd);
    if (!link?.relativePath) throw new Error('File is outside the session root.');
    const { absolutePath, relativePath } = link;
    const oldPath = (file.oldPath !== undefined && resolveListedPath(file.oldPath, cwd)?.relativePath) || undefined;
    const place = { sessionId, cwd, absolutePath, relativePath, oldPath };
    if (isImagePath(file.fullPath)) {
        const before = file.status === 'untracked' ? null : (oldPath ?? relativePath);
        return fetchImage({ sessionId, cwd, before, after: file.status === 'deleted' ? null : absolutePath }, options);
    }
    if (file.status === 'untracked') return readNewFile(sessionId, cwd, absolutePath);
    return fetchPatch(place, file, isExpanded, options);
}

/** Fetches what has changed in one file since the last commit. Never fails: an error is part of the result. */
export async function fetchWorkingCopyFile(
    sessionId: string,
    file: GitFileStatus,
    isExpanded: boolean,
    options: FetchOptions = {},
    attempts = 3,
): Promise<LegacyFileResult> {
    try {
        return { file, content: await fetchContent(sessionId, file, isExpanded, options), error: null };
    } catch (error) {
        if (error instanceof ChangedMeanwhile && attempts > 1) {
            return fetchWorkingCopyFile(sessionId, file, isExpanded, options, attempts - 1);
        }
        const isSilence = error instanceof FetchFailure && error.isSilence;
        return { file, content: null, error: (error instanceof Error && error.message) || DIFF_FAILED, isSilence };
    }
}
