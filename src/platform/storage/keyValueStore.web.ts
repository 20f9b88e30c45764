import { browserStorage } from './browserStorage';
import { keepWhatFits } from './keepWhatFits';
import type { KeyValueStore } from './keyValueStore.types';

/** Numbers and texts are kept apart, as on the phone: a text is not readable as a number. */
function open(id: string): KeyValueStore {
    const prefix = `${id}/`;
    const keys = () => {
        const found: string[] = [];
        for (let index = 0; index < browserStorage.length; index++) {
            const key = browserStorage.key(index);
            if (key?.startsWith(prefix)) found.push(key.slice(prefix.length));
        }
        return found;
    };
    return {
        getString: (key) => {
            const raw = browserStorage.getItem(prefix + key);
            return raw?.startsWith('s') ? raw.slice(1) : undefined;
        },
        getNumber: (key) => {
            const raw = browserStorage.getItem(prefix + key);
            return raw?.startsWith('n') ? Number(raw.slice(1)) : undefined;
        },
        set: (key, value) => browserStorage.setItem(prefix + key, (typeof value === 'number' ? 'n' : 's') + value),
        delete: (key) => browserStorage.removeItem(prefix + key),
        getAllKeys: keys,
        clearAll: () => {
            for (const key of keys()) browserStorage.removeItem(prefix + key);
        },
    };
}

/** The signed-in account's state on this device. Logout wipes it. A write that fails is logged, and no more. */
export const accountStore = keepWhatFits(open('account'));

/** What belongs to the installation, such as the relay's address. It outlives a logout. A write that fails throws. */
export const installationStore = open('installation');
