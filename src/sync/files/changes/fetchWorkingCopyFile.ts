import { t } from '@/text/t';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash, sessionReadFile } from '../../ops/sessionFiles';
import { metadataOf } from '../../ops/sessionMetadata';
import type { GitFileStatus } from '../../records';
import { resolveListedPath } from '../sessionFileLinks';
import { FULL_FILE_CONTEXT, type ImageSides } from './diffListItem';
import { buildGitDiffCommand, buildGitShowBase64Command } from './gitCommands';
import { imageDataUri, isImagePath } from './imageFiles';
import { MAX_GIT_PREVIEW_LINES, TOO_MANY_LINES } from './previewLimits';
import { type NewFileContent, readNewFile } from './readNewFile';

const DIFF_TIMEOUT_MS = 5_000;
const IMAGE_TIMEOUT_MS = 8_000;
const DIFF_FAILED = 'Failed to fetch diff';

type Content = ({ kind: 'image' } & ImageSides) | { kind: 'patch'; patch: string } | NewFileContent;

export interface LegacyFileResult {
    file: GitFileStatus;
    content: Content | null;
    error: string | null;
}

interface Place {
    sessionId: string;
    cwd: string;
    absolutePath: string;
    relativePath: string;
    /** Where a moved file comes from. */
    oldPath?: string;
}

/** With one side missing a changed picture would look like a new or a deleted one, so both have to answer. */
async function fetchImage(place: Place, file: GitFileStatus): Promise<Content> {
    const { sessionId, cwd, absolutePath, relativePath, oldPath = relativePath } = place;
    const command = buildGitShowBase64Command(oldPath);
    const [before, after] = await Promise.all([
        file.status === 'untracked' ? null : sessionBash(sessionId, { command, cwd, timeout: IMAGE_TIMEOUT_MS }),
        file.status === 'deleted' ? null : sessionReadFile(sessionId, absolutePath),
    ]);
    for (const side of [before, after]) {
        if (side && !side.success) throw new Error(textOrEmpty(side.error) || t('files.failedToRead'));
    }
    return {
        kind: 'image',
        before: before && imageDataUri(oldPath, textOrEmpty(before.stdout)),
        after: after && imageDataUri(file.fullPath, textOrEmpty(after.content)),
    };
}

async function fetchPatch(place: Place, file: GitFileStatus, isExpanded: boolean): Promise<Content> {
    const { sessionId, cwd, absolutePath, relativePath, oldPath } = place;
    const isNew = file.status === 'added';
    if (isNew && file.linesAdded > MAX_GIT_PREVIEW_LINES) return { kind: 'message', message: TOO_MANY_LINES };
    const contextLines = isExpanded ? FULL_FILE_CONTEXT : undefined;
    const command = buildGitDiffCommand(relativePath, { contextLines, oldPath });
    const answer = await sessionBash(sessionId, { command, cwd, timeout: DIFF_TIMEOUT_MS });
    if (answer.success) return { kind: 'patch', patch: textOrEmpty(answer.stdout) };
    // Before the first commit git has nothing to compare with.
    if (isNew && answer.exitCode > 0) return readNewFile(sessionId, cwd, absolutePath);
    throw new Error(textOrEmpty(answer.error));
}

function fetchContent(sessionId: string, file: GitFileStatus, isExpanded: boolean): Promise<Content> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) throw new Error('No session path');
    const link = resolveListedPath(file.fullPath, cwd);
    if (!link?.relativePath) throw new Error('File is outside the session root.');
    const { absolutePath, relativePath } = link;
    const oldPath = (file.oldPath !== undefined && resolveListedPath(file.oldPath, cwd)?.relativePath) || undefined;
    const place = { sessionId, cwd, absolutePath, relativePath, oldPath };
    if (isImagePath(file.fullPath)) return fetchImage(place, file);
    if (file.status === 'untracked') return readNewFile(sessionId, cwd, absolutePath);
    return fetchPatch(place, file, isExpanded);
}

/** What has changed in one file since the last commit. Never fails. */
export async function fetchWorkingCopyFile(
    sessionId: string,
    file: GitFileStatus,
    isExpanded: boolean,
): Promise<LegacyFileResult> {
    try {
        return { file, content: await fetchContent(sessionId, file, isExpanded), error: null };
    } catch (error) {
        return { file, content: null, error: (error instanceof Error && error.message) || DIFF_FAILED };
    }
}
