import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { Listeners } from '@/utils/listeners';

let isReduced = false;
const listeners = new Listeners();

function update(reduced: boolean): void {
    if (reduced === isReduced) return;
    isReduced = reduced;
    listeners.tell();
}

// One subscription for all views. It begins with the app, so that the answer is known before the first view asks.
AccessibilityInfo.isReduceMotionEnabled().then(update);
AccessibilityInfo.addEventListener('reduceMotionChanged', update);

/** Whether the system asks for less motion. Follows a switch while the app runs, which Reanimated's own hook does not. */
export const useReduceMotion = (): boolean => useSyncExternalStore(listeners.subscribe, () => isReduced);
