import { Dimensions, Platform } from 'react-native';
import type { ScreenMetrics } from './screenMetrics.types';

export const screenMetrics: ScreenMetrics = {
    screen: () => Dimensions.get('screen'),
    window: () => Dimensions.get('window'),
    styleRuntimeMeasures: Number(Platform.Version) >= 30,
};
