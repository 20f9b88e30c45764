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
    /** Each second time it goes back the way it came. */
    turnsBack: boolean;
}

/**
 * Moves from one value to another again and again. Below another screen it rests, since nothing else would keep it from
 * working on there, frame by frame. The loop must stay the same object.
 */
export function useLoop(isRunning: boolean, { from, to, timing, turnsBack }: Loop): SharedValue<number> {
    const isSeen = useIsFocused();
    const value = useSharedValue(from);
    const moves = isRunning && isSeen;
    useEffect(() => {
        if (!moves) return;
        // A repetition goes back to wherever the first one began.
        value.set(from);
        value.set(withRepeat(withTiming(to, timing), -1, turnsBack));
        return () => cancelAnimation(value);
    }, [moves, value, from, to, timing, turnsBack]);
    return value;
}
