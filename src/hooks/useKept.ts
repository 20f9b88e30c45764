import { useSyncExternalStore } from 'react';
import { Listeners } from '@/utils/listeners';

const kept = new Map<string, unknown>();
const listeners = new Listeners();

type Change<Value> = (derive: (held: Value | undefined) => Value | undefined) => void;

/**
 * A state that outlives its view, as long as the app runs: what a person has typed or chosen is there again when the
 * view comes back. Changing it to undefined removes it.
 */
export function useKept<Value>(key: string): [Value | undefined, Change<Value>] {
    const value = useSyncExternalStore(listeners.subscribe, () => kept.get(key) as Value | undefined);
    const change: Change<Value> = (derive) => {
        const next = derive(kept.get(key) as Value | undefined);
        if (next === undefined) kept.delete(key);
        else kept.set(key, next);
        listeners.tell();
    };
    return [value, change];
}
