import type { KeyValueStore } from './keyValueStore.types';

/** On a phone without free space a write fails. That costs what was not kept, and never what the caller is about. */
export function keepWhatFits(store: KeyValueStore): KeyValueStore {
    return {
        ...store,
        set: (key, value) => {
            try {
                store.set(key, value);
            } catch (error) {
                console.error(`Failed to keep ${key}:`, error);
            }
        },
    };
}
