import { z } from 'zod';
import { runShell } from '../../scratch/shell';
import { sessionCall } from '../call';

const params = z.object({ command: z.string(), cwd: z.string().optional(), timeout: z.number().positive().optional() });

export const bash = sessionCall('bash', params, async ({ computer, session }, { command, cwd, timeout }) => {
    const answer = await runShell(computer.scratch, command, cwd ?? session.path, timeout, computer.mostPrintedBytes);
    return answer.success ? answer : { ...answer, error: answer.stderr };
});
