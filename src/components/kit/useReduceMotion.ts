import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';

let isReduced = false;
let isWatching = false;
const listeners = new Set<() => void>();

function update(reduced: boolean): void {
    if (reduced === isReduced) return;
    isReduced = reduced;
    for (const listener of listeners) listener();
}

/** One watch on the system serves every view, for as long as the app runs. */
function subscribe(listener: () => void): () => void {
    if (!isWatching) {
        isWatching = true;
        AccessibilityInfo.isReduceMotionEnabled().then(update);
        AccessibilityInfo.addEventListener('reduceMotionChanged', update);
    }
    listeners.add(listener);
    return () => listeners.delete(listener);
}

/** Whether the system asks for less motion. Follows a switch while the app runs, which Reanimated's own hook does not. */
export const useReduceMotion = (): boolean => useSyncExternalStore(subscribe, () => isReduced);
