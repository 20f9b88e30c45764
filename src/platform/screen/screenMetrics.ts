import { Dimensions } from 'react-native';
import { useSafeAreaFrame } from 'react-native-safe-area-context';
import type { ScreenMetrics } from './screenMetrics.types';

export const screenMetrics: ScreenMetrics = {
    screen: () => Dimensions.get('screen'),
    // The one that measures the app's own view. What the system tells of a window misses the divider of a split screen.
    useWindow: useSafeAreaFrame,
};
