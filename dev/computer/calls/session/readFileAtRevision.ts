/*
 * Reads a file as of one Git revision, named by its full lowercase hash of 40 or 64 digits. Branch
 * names and short hashes are rejected.
 */
import { z } from 'zod';
import { readFileAtRevision as read } from '../../scratch/files';
import { sessionCall } from '../call';

const params = z.object({ path: z.string().min(1), revision: z.string().regex(/^([0-9a-f]{40}|[0-9a-f]{64})$/) });

export const readFileAtRevision = sessionCall('readFileAtRevision', params, ({ computer, session }, given) =>
    read(computer.scratch, given.path, given.revision, session.path, computer.mostFileBytes),
);
