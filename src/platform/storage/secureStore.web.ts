/*
 * Keeps values in `browserStorage` under a prefix that sets them apart from other keys there. The
 * async calls do the same work at once, but turn a throw into a rejection.
 */
import { browserStorage, hearOtherTabs } from './browserStorage';
import type { SecureStore } from './secureStore.types';

const PREFIX = 'secure/';

const getItem = (key: string) => browserStorage.getItem(PREFIX + key);
const setItem = (key: string, value: string) => browserStorage.setItem(PREFIX + key, value);

/** A browser has no key store. This twin serves development and tests. */
export const secureStore: SecureStore = {
    getItem,
    setItem,
    getItemAsync: async (key) => getItem(key),
    setItemAsync: async (key, value) => setItem(key, value),
    deleteItemAsync: async (key) => browserStorage.removeItem(PREFIX + key),
    hearOthers: (key, listener) =>
        hearOtherTabs((changed, before, now) => {
            // Changes to other keys arrive here too: a listener for 'token' hears only of
            // 'secure/token'.
            if (changed === PREFIX + key) listener(before, now);
        }),
};
