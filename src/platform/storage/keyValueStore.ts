import { createMMKV } from 'react-native-mmkv';
import { keepWhatFits } from './keepWhatFits';
import type { KeyValueStore } from './keyValueStore.types';

function open(id: string): KeyValueStore {
    // A phone that goes off in the middle of a write damages the file. By default the library would then empty it.
    const store = createMMKV({ id, recoveryStrategy: 'recover-on-error' });
    return {
        getString: (key) => store.getString(key),
        getNumber: (key) => store.getNumber(key),
        set: (key, value) => store.set(key, value),
        delete: (key) => {
            store.remove(key);
        },
        getAllKeys: () => store.getAllKeys(),
        clearAll: () => store.clearAll(),
    };
}

/** The signed-in account's state on this device. Logout wipes it. A write that fails is logged, and no more. */
export const accountStore = keepWhatFits(open('account'));

/** What belongs to the installation, such as the relay's address. It outlives a logout. A write that fails throws. */
export const installationStore = open('installation');
