import { addTestHook } from '../testHooks';
import type { CodeUpdates, UpdateManifest } from './codeUpdates.types';

// A page is always the newest: only a test can offer more.
let offered: UpdateManifest | null = null;
addTestHook('offerCodeUpdate', (manifest: UpdateManifest) => {
    offered = manifest;
});

export const codeUpdates: CodeUpdates = {
    find: async () => offered,
    download: async () => {},
};
