import { gitCommand } from '@/utils/git/gitCommand';
import { textOrEmpty } from '@/utils/values/fields';
import { NO_REPOSITORY } from '../ops/gitStatusSync';
import { sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';

const TIMEOUT_MS = 5_000;

/**
 * Git ends with the same code where there is no repository and where it cannot, or will not, read the one there is.
 * `reason` is what it said.
 */
export async function isWorkingCopy(sessionId: string, reason: string): Promise<boolean> {
    // Git refuses a repository of another user, and names the setting that allows it.
    if (reason.includes('safe.directory')) return true;
    const request = {
        command: gitCommand('rev-parse', '--is-inside-work-tree'),
        cwd: metadataOf(sessionId)?.path,
        timeout: TIMEOUT_MS,
    };
    const { exitCode, stdout } = await sessionBash(sessionId, request, 'briefly');
    // An answer that was lost does not tell that there is none.
    return exitCode !== NO_REPOSITORY && textOrEmpty(stdout).trim() !== 'false';
}
