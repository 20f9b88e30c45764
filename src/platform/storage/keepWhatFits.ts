import type { AccountStore, KeyValueStore } from './keyValueStore.types';

/** On a phone without free space a write fails. Then only that value is lost: the caller goes on without an error. */
export function keepWhatFits(store: KeyValueStore): AccountStore {
    let isClosed = false;
    return {
        ...store,
        close: () => {
            isClosed = true;
        },
        set: (key, value) => {
            if (isClosed) return;
            try {
                store.set(key, value);
            } catch (error) {
                console.error(`Failed to keep ${key}:`, error);
            }
        },
    };
}
