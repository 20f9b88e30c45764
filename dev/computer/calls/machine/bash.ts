import { z } from 'zod';
import { runShell } from '../../scratch/shell';
import { machineCall } from '../call';

const params = z.object({ command: z.string(), cwd: z.string() });

export const bash = machineCall('bash', params, ({ computer }, { command, cwd }) =>
    runShell(computer.scratch, command, cwd, undefined, computer.mostPrintedBytes),
);
