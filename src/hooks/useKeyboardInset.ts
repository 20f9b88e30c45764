import { useSyncExternalStore } from 'react';
import { keyboard } from '@/platform/input/keyboard';
import { useSafeArea } from '@/platform/screen/safeArea';

/** How far the keyboard reaches above the navigation bar, as soon as it begins to move. */
export function useKeyboardInset(): number {
    const covered = useSyncExternalStore(keyboard.subscribe, keyboard.height);
    return Math.max(0, covered - useSafeArea().bottom);
}
