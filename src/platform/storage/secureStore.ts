import * as SecureStoreModule from 'expo-secure-store';
import type { SecureStore } from './secureStore.types';

/** A worthless value, with an encryption key of its own. */
const PROBE = 'probe';
const apart = { keychainService: PROBE };

/**
 * When the phone's key store does not answer, the library takes the key for lost: it deletes the value that it should
 * read, and returns null. So this reads the worthless value first. If that one is gone, it is written again, which
 * fails until the key store answers. Then the real value is left alone.
 */
async function proveThatItAnswers(): Promise<void> {
    if ((await SecureStoreModule.getItemAsync(PROBE, apart)) !== null) return;
    await SecureStoreModule.setItemAsync(PROBE, PROBE, apart);
}

/** The same for a read that nobody can wait for. */
function proveThatItAnswersNow(): void {
    if (SecureStoreModule.getItem(PROBE, apart) === null) SecureStoreModule.setItem(PROBE, PROBE, apart);
}

export const secureStore: SecureStore = {
    getItem: (key) => {
        proveThatItAnswersNow();
        return SecureStoreModule.getItem(key);
    },
    setItem: (key, value) => SecureStoreModule.setItem(key, value),
    getItemAsync: async (key) => {
        await proveThatItAnswers();
        return SecureStoreModule.getItemAsync(key);
    },
    setItemAsync: (key, value) => SecureStoreModule.setItemAsync(key, value),
    deleteItemAsync: (key) => SecureStoreModule.deleteItemAsync(key),
    // On a phone only this app writes to its store.
    hearOthers: () => {},
};
