import { useEffect } from 'react';
import { type SharedValue, useSharedValue, type WithTimingConfig, withTiming } from 'react-native-reanimated';

/**
 * Goes from 0 to 1 when a view is mounted. Use it in place of Reanimated's `entering`: a view that has `exiting` too,
 * and leaves just as it has come, may stay on the phone for good, unseen, and take every touch.
 */
export function useArrival(timing: WithTimingConfig): SharedValue<number> {
    const progress = useSharedValue(0);
    useEffect(() => {
        progress.set(withTiming(1, timing));
    }, [progress, timing]);
    return progress;
}
