/*
 * Runs a command in the folder the phone names, passing on no time limit.
 */
import { z } from 'zod';
import { machineCall } from '../call';
import { runPhoneCommand } from '../phoneCommand';

const params = z.object({ command: z.string(), cwd: z.string() });

export const bash = machineCall('bash', params, ({ computer }, { command, cwd }) =>
    runPhoneCommand(computer, command, cwd),
);
