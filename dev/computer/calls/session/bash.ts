/*
 * Runs a command for the session, in the session's own folder unless `cwd` is given.
 */
import { z } from 'zod';
import { sessionCall } from '../call';
import { runPhoneCommand } from '../phoneCommand';

const params = z.object({ command: z.string(), cwd: z.string().optional(), timeout: z.number().positive().optional() });

export const bash = sessionCall('bash', params, async ({ computer, session }, { command, cwd, timeout }) => {
    const answer = await runPhoneCommand(computer, command, cwd ?? session.path, timeout);
    // A failed command repeats its `stderr` as `error`.
    return answer.success ? answer : { ...answer, error: answer.stderr };
});
