/*
 * Measures the browser's screen and window in CSS pixels. Node has no `window`, so there the
 * screen has a fixed size.
 */
import { useWindowDimensions } from 'react-native';
import type { ScreenMetrics } from './screenMetrics.types';

const inNode = typeof window === 'undefined';
const phone = { width: 412, height: 915 };

export const screenMetrics: ScreenMetrics = {
    screen: () => (inNode ? phone : { width: window.screen.width, height: window.screen.height }),
    useWindow: useWindowDimensions,
};
