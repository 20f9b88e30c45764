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
 * Reads from the store for a screen that others may cover. While the screen is covered the value stays as it was, so
 * that nothing is rendered that nobody sees. Pass the same `select` function each time. Its result must stay the same
 * object as long as nothing has changed.
 */
export function useStorageWhileShown<Value>(select: (state: StorageState) => Value | null): Value | null {
    const screen = useNavigation();
    const { subscribe, read } = useMemo(() => follow(screen, select), [screen, select]);
    return useSyncExternalStore(subscribe, read);
}
