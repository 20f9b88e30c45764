/*
 * Asks expo-updates for newer code and fetches it; a build with updates turned off gets null
 * without asking.
 */
import { checkForUpdateAsync, fetchUpdateAsync, isEnabled } from 'expo-updates';
import type { CodeUpdates, UpdateManifest } from './codeUpdates.types';

export const codeUpdates: CodeUpdates = {
    find: async () => {
        if (!isEnabled) return null;
        const { isAvailable, manifest } = await checkForUpdateAsync();
        return isAvailable ? (manifest as UpdateManifest) : null;
    },
    download: async () => {
        await fetchUpdateAsync();
    },
};
