import { gitCommand } from '@/utils/git/gitCommand';
import { decodeGitPath } from '@/utils/git/gitPath';
import { NOT_REACHED, sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import type { ProjectFile, ProjectFiles } from '../records';

const LISTING = gitCommand('ls-files', '--cached --others --exclude-standard');

/** A slash at the end of the path belongs to the name of a folder. */
export function projectFileAt(fullPath: string): ProjectFile {
    const slash = fullPath.lastIndexOf('/', fullPath.length - 2);
    const fileName = fullPath.slice(slash + 1) || fullPath;
    return { fileName, filePath: fullPath.slice(0, Math.max(0, slash)), fullPath };
}

/**
 * All files of the session's folder that git does not ignore. Null if git lists none, undefined if the computer did not
 * answer.
 */
export async function getProjectFiles(sessionId: string): Promise<ProjectFiles | null | undefined> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) return null;
    const answer = await sessionBash(sessionId, { command: LISTING, cwd, timeout: 15_000 });
    if (answer.exitCode === NOT_REACHED) return undefined;
    if (!answer.success || typeof answer.stdout !== 'string' || !answer.stdout) return null;
    const files = answer.stdout
        .split('\n')
        .filter((line) => line.trim() !== '')
        .map((line) => projectFileAt(decodeGitPath(line).replace(/^\.\//, '')));
    return { files, fetchedAt: Date.now() };
}
