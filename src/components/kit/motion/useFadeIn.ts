import { useAnimatedStyle } from 'react-native-reanimated';
import { overlayEnter } from './motion';
import { useArrival } from './useArrival';

/** The style with which a layer fades in when it is mounted. */
export function useFadeIn() {
    const progress = useArrival(overlayEnter);
    return useAnimatedStyle(() => ({ opacity: progress.get() }));
}
