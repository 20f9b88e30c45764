import { gitCommand } from '@/utils/git/gitCommand';
import { decodeGitPath } from '@/utils/git/gitPath';
import { NO_REPOSITORY } from '../ops/gitStatusSync';
import { metadataOf } from '../ops/sessionMetadata';
import type { ProjectFile, ProjectFiles } from '../records';
import { isWorkingCopy } from './isWorkingCopy';
import { fetchList } from './printed/printedList';

const LISTING = gitCommand('ls-files', '--cached --others --exclude-standard');

/** A slash at the end of the path belongs to the name of a folder. */
export function projectFileAt(fullPath: string): ProjectFile {
    const slash = fullPath.lastIndexOf('/', fullPath.length - 2);
    const fileName = fullPath.slice(slash + 1) || fullPath;
    return { fileName, filePath: fullPath.slice(0, Math.max(0, slash)), fullPath };
}

function readListing(text: string): ProjectFiles | null {
    const files = text
        .split('\n')
        .filter((line) => line.trim() !== '')
        .map((line) => projectFileAt(decodeGitPath(line).replace(/^\.\//, '')));
    return files.length > 0 ? { files, fetchedAt: Date.now() } : null;
}

/**
 * All files of the session's folder that git does not ignore. Null if git lists none, undefined if it could not be
 * asked, or cannot read the repository.
 */
export async function getProjectFiles(sessionId: string): Promise<ProjectFiles | null | undefined> {
    if (!metadataOf(sessionId)?.path) return null;
    const fetched = await fetchList({ sessionId, print: LISTING, read: readListing });
    if (fetched.kind === 'read') return fetched.content;
    if (fetched.kind !== 'failed' || fetched.exitCode !== NO_REPOSITORY) return undefined;
    return (await isWorkingCopy(sessionId, fetched.error)) ? undefined : null;
}
