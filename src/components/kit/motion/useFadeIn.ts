import { useAnimatedStyle } from 'react-native-reanimated';
import { overlayEnter } from './motion';
import { useArrival } from './useArrival';

/** The style of a layer that has just come. */
export function useFadeIn() {
    const progress = useArrival(overlayEnter);
    return useAnimatedStyle(() => ({ opacity: progress.get() }));
}
