import { useFocusEffect } from 'expo-router';
import { useCallback, useRef } from 'react';

/**
 * For an answer that may come after the person has gone elsewhere. The promise resolves at once while this screen is
 * the one on top, else when it is again, and never once the screen is closed.
 */
export function useWhenShown(): () => Promise<void> {
    const isShown = useRef(false);
    const waiting = useRef<(() => void)[]>([]);
    useFocusEffect(
        useCallback(() => {
            isShown.current = true;
            for (const resume of waiting.current.splice(0)) resume();
            return () => {
                isShown.current = false;
            };
        }, []),
    );
    return () => new Promise((resolve) => (isShown.current ? resolve() : waiting.current.push(resolve)));
}
