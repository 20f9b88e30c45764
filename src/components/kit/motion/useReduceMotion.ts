import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';

let isReduced = false;
const listeners = new Set<() => void>();

function update(reduced: boolean): void {
    if (reduced === isReduced) return;
    isReduced = reduced;
    for (const listener of listeners) listener();
}

// One watch on the system serves every view. It begins with the app, so that the first view that asks knows.
AccessibilityInfo.isReduceMotionEnabled().then(update);
AccessibilityInfo.addEventListener('reduceMotionChanged', update);

function subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
}

/** Whether the system asks for less motion. Follows a switch while the app runs, which Reanimated's own hook does not. */
export const useReduceMotion = (): boolean => useSyncExternalStore(subscribe, () => isReduced);
