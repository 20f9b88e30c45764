/*
 * Reads a file for the session, limited by the computer's `mostFileBytes`.
 */
import { z } from 'zod';
import { readScratchFile } from '../../scratch/files';
import { sessionCall } from '../call';

export const readFile = sessionCall(
    'readFile',
    z.object({ path: z.string().min(1) }),
    ({ computer, session }, { path }) => readScratchFile(computer.scratch, path, session.path, computer.mostFileBytes),
);
