import * as SecureStoreModule from 'expo-secure-store';
import type { SecureStore } from './secureStore.types';

/** Worth nothing, and under a key of its own. */
const PROBE = 'probe';
const apart = { keychainService: PROBE };

/**
 * To the library a key store that does not answer is one that has lost its key: it deletes what it was to read, and tells
 * of nothing there. So it meets the probe first, which can be written anew only once the key store answers again.
 */
async function proveThatItAnswers(): Promise<void> {
    if ((await SecureStoreModule.getItemAsync(PROBE, apart)) !== null) return;
    await SecureStoreModule.setItemAsync(PROBE, PROBE, apart);
}

export const secureStore: SecureStore = {
    getItem: (key) => SecureStoreModule.getItem(key),
    setItem: (key, value) => SecureStoreModule.setItem(key, value),
    getItemAsync: async (key) => {
        await proveThatItAnswers();
        return SecureStoreModule.getItemAsync(key);
    },
    setItemAsync: (key, value) => SecureStoreModule.setItemAsync(key, value),
    deleteItemAsync: (key) => SecureStoreModule.deleteItemAsync(key),
    // On a phone nobody else writes there.
    hearOthers: () => {},
};
