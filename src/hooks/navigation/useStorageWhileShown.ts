import { useNavigation } from 'expo-router';
import { useMemo, useSyncExternalStore } from 'react';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';

type Screen = { isFocused(): boolean; addListener(event: 'focus', listener: () => void): () => void };

function follow<Value>(screen: Screen, select: (state: StorageState) => Value | null) {
    let held: Value | null = null;
    return {
        read: () => {
            if (held === null || screen.isFocused()) held = select(storage.getState());
            return held;
        },
        subscribe: (changed: () => void) => {
            const ends = [storage.subscribe(changed), screen.addListener('focus', changed)];
            return () => {
                for (const end of ends) end();
            };
        },
    };
}

/**
 * Something of the store for a screen that others may cover. Once it has come it stands still until the screen is in
 * front again, so that what nobody sees is not drawn. The selector and what it gives must stay the same between calls.
 */
export function useStorageWhileShown<Value>(select: (state: StorageState) => Value | null): Value | null {
    const screen = useNavigation();
    const { subscribe, read } = useMemo(() => follow(screen, select), [screen, select]);
    return useSyncExternalStore(subscribe, read);
}
