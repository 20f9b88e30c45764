import { z } from 'zod';
import { sessionCall } from '../call';

/** Calls of the protocol that no phone sends. */
export const unsupported = ['writeFile', 'getDirectoryTree', 'listDirectory', 'setAvatar', 'switch'].map((name) =>
    sessionCall(name, z.unknown(), () => ({ success: false, error: 'Not supported' })),
);
