import { keepWhatFits } from './keepWhatFits';
import type { KeyValueStore } from './keyValueStore.types';

interface TextStorage {
    readonly length: number;
    key(index: number): string | null;
    getItem(key: string): string | null;
    setItem(key: string, value: string): void;
    removeItem(key: string): void;
}

/** Node has no local storage: there the values live as long as the process. */
function memoryStorage(): TextStorage {
    const values = new Map<string, string>();
    return {
        get length() {
            return values.size;
        },
        key: (index) => [...values.keys()][index] ?? null,
        getItem: (key) => values.get(key) ?? null,
        setItem: (key, value) => {
            values.set(key, value);
        },
        removeItem: (key) => {
            values.delete(key);
        },
    };
}

const storage: TextStorage =
    typeof window !== 'undefined' && window.localStorage ? window.localStorage : memoryStorage();

/** Numbers and texts are kept apart, as on the phone: a text is not readable as a number. */
function open(id: string): KeyValueStore {
    const prefix = `${id}/`;
    const keys = () => {
        const found: string[] = [];
        for (let index = 0; index < storage.length; index++) {
            const key = storage.key(index);
            if (key?.startsWith(prefix)) found.push(key.slice(prefix.length));
        }
        return found;
    };
    return {
        getString: (key) => {
            const raw = storage.getItem(prefix + key);
            return raw?.startsWith('s') ? raw.slice(1) : undefined;
        },
        getNumber: (key) => {
            const raw = storage.getItem(prefix + key);
            return raw?.startsWith('n') ? Number(raw.slice(1)) : undefined;
        },
        set: (key, value) => storage.setItem(prefix + key, (typeof value === 'number' ? 'n' : 's') + value),
        delete: (key) => storage.removeItem(prefix + key),
        getAllKeys: keys,
        clearAll: () => {
            for (const key of keys()) storage.removeItem(prefix + key);
        },
    };
}

/** The signed-in account's state on this device. Logout wipes it. A write that fails is logged, and no more. */
export const accountStore = keepWhatFits(open('account'));

/** What belongs to the installation, such as the relay's address. It outlives a logout. A write that fails throws. */
export const installationStore = open('installation');
