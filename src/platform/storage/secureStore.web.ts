import type { SecureStore } from './secureStore.types';

const PREFIX = 'secure/';
const memory = new Map<string, string>();

/** A browser has no key store. This twin serves development and tests; in Node it lives as long as the process. */
const storage =
    typeof window !== 'undefined' && window.localStorage
        ? {
              get: (key: string) => window.localStorage.getItem(PREFIX + key),
              set: (key: string, value: string) => window.localStorage.setItem(PREFIX + key, value),
              delete: (key: string) => window.localStorage.removeItem(PREFIX + key),
          }
        : {
              get: (key: string) => memory.get(key) ?? null,
              set: (key: string, value: string) => void memory.set(key, value),
              delete: (key: string) => void memory.delete(key),
          };

export const secureStore: SecureStore = {
    getItem: storage.get,
    setItem: storage.set,
    getItemAsync: async (key) => storage.get(key),
    setItemAsync: async (key, value) => storage.set(key, value),
    deleteItemAsync: async (key) => storage.delete(key),
};
