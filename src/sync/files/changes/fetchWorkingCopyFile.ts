import { decodeBase64 } from '@/encryption/base64';
import { decodeUTF8 } from '@/encryption/text';
import { t } from '@/text/t';
import { textOrEmpty } from '@/utils/values/fields';
import { sessionBash, sessionReadFile } from '../../ops/sessionFiles';
import { metadataOf } from '../../ops/sessionMetadata';
import type { GitFileStatus } from '../../records';
import { resolveListedPath } from '../sessionFileLinks';
import { FULL_FILE_CONTEXT, type ImageSides } from './diffListItem';
import { buildGitDiffCommand, buildGitShowBase64Command } from './gitCommands';
import { imageDataUri, isImagePath } from './imageFiles';

const DIFF_TIMEOUT_MS = 5_000;
const IMAGE_TIMEOUT_MS = 8_000;
const DIFF_FAILED = 'Failed to fetch diff';

type Content =
    ({ kind: 'image' } & ImageSides) | { kind: 'patch'; patch: string } | { kind: 'newFile'; contents: string };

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
}

/** The computer may put anything where a text belongs. */

async function fetchImage(
    { sessionId, cwd, absolutePath, relativePath }: Place,
    file: GitFileStatus,
): Promise<Content> {
    const command = buildGitShowBase64Command(relativePath);
    const [before, after] = await Promise.all([
        file.status === 'untracked' ? null : sessionBash(sessionId, { command, cwd, timeout: IMAGE_TIMEOUT_MS }),
        file.status === 'deleted' ? null : sessionReadFile(sessionId, absolutePath),
    ]);
    return {
        kind: 'image',
        before: before?.success ? imageDataUri(file.fullPath, textOrEmpty(before.stdout)) : null,
        after: after?.success ? imageDataUri(file.fullPath, textOrEmpty(after.content)) : null,
    };
}

async function fetchPatch({ sessionId, cwd, relativePath }: Place, isExpanded: boolean): Promise<Content> {
    const command = buildGitDiffCommand(relativePath, isExpanded ? { contextLines: FULL_FILE_CONTEXT } : {});
    const answer = await sessionBash(sessionId, { command, cwd, timeout: DIFF_TIMEOUT_MS });
    if (!answer.success) throw new Error(textOrEmpty(answer.error));
    return { kind: 'patch', patch: textOrEmpty(answer.stdout) };
}

async function fetchNewFile({ sessionId, absolutePath }: Place): Promise<Content> {
    const { success, content, error } = await sessionReadFile(sessionId, absolutePath);
    if (!success || typeof content !== 'string') throw new Error(textOrEmpty(error) || t('files.failedToRead'));
    try {
        return { kind: 'newFile', contents: decodeUTF8(decodeBase64(content)) };
    } catch {
        throw new Error('Failed to decode file');
    }
}

function fetchContent(sessionId: string, file: GitFileStatus, isExpanded: boolean): Promise<Content> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) throw new Error('No session path');
    const link = resolveListedPath(file.fullPath, cwd);
    if (!link?.relativePath) throw new Error('File is outside the session root.');
    const place = { sessionId, cwd, absolutePath: link.absolutePath, relativePath: link.relativePath };
    if (isImagePath(file.fullPath)) return fetchImage(place, file);
    return file.status === 'untracked' ? fetchNewFile(place) : fetchPatch(place, isExpanded);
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
