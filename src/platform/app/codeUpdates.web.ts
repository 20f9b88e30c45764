import { addTestHook } from '../testHooks';
import type { CodeUpdates, UpdateManifest } from './codeUpdates.types';

// A web page always runs the newest code, so only a test can offer an update.
let offered: UpdateManifest | null = null;
addTestHook('offerCodeUpdate', (manifest: UpdateManifest) => {
    offered = manifest;
});

export const codeUpdates: CodeUpdates = {
    find: async () => offered,
    download: async () => {},
};
