import { Dimensions } from 'react-native';
import { useSafeAreaFrame } from 'react-native-safe-area-context';
import type { ScreenMetrics } from './screenMetrics.types';

export const screenMetrics: ScreenMetrics = {
    screen: () => Dimensions.get('screen'),
    // This hook measures the app's own view. The system's size of the window ignores the divider of a split screen.
    useWindow: useSafeAreaFrame,
};
