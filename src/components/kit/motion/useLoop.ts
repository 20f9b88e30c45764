import { useIsFocused } from 'expo-router';
import { useEffect } from 'react';
import {
    cancelAnimation,
    type SharedValue,
    useSharedValue,
    type WithTimingConfig,
    withRepeat,
    withTiming,
} from 'react-native-reanimated';

interface Loop {
    from: number;
    to: number;
    timing: WithTimingConfig;
    /** Moves back and forth, instead of starting over each time. */
    turnsBack: boolean;
}

/**
 * Moves from one value to another again and again. It rests while the screen is covered, where it would otherwise go on
 * working frame by frame. Pass the same `timing` object each time: a new one starts the loop again.
 */
export function useLoop(isRunning: boolean, { from, to, timing, turnsBack }: Loop): SharedValue<number> {
    const isSeen = useIsFocused();
    const value = useSharedValue(from);
    const moves = isRunning && isSeen;
    useEffect(() => {
        if (!moves) return;
        // Each repetition begins at the value that the first one found here.
        value.set(from);
        value.set(withRepeat(withTiming(to, timing), -1, turnsBack));
        return () => cancelAnimation(value);
    }, [moves, value, from, to, timing, turnsBack]);
    return value;
}
