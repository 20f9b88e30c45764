/*
 * Reads the Git state of the session's folder, and answers a failure with the code `unavailable`
 * when there is none.
 */
import { z } from 'zod';
import { failure } from '../../scratch/files';
import { readGitState } from '../../scratch/gitState';
import { sessionCall } from '../call';

export const gitState = sessionCall('gitState', z.object({}), async ({ computer, session }) => {
    const git = await readGitState(computer.scratch, session.path);
    return git ? { success: true, git } : failure('unavailable', 'This workspace is not a Git repository');
});
