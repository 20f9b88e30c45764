import { PixelRatio } from 'react-native';
import { useHeaderHeight, useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { useSafeArea } from '@/platform/screen/safeArea';
import { COMPOSER_MARGIN, MOBILE_COMPOSER_CHROME_HEIGHT, MOBILE_COMPOSER_METRICS as metrics } from './composerMetrics';

/** The beginning of what an agent asks, and its answers. */
const REQUEST = 220;

/**
 * How high the field may grow, at least by one line: header, keyboard and buttons stay beside it, and while the agent
 * waits for an answer, what it asks.
 */
export function useMostFieldHeight(isAgentWaiting: boolean): number {
    const { top, bottom } = useSafeArea();
    const taken = top + useHeaderHeight() + MOBILE_COMPOSER_CHROME_HEIGHT + 2 * COMPOSER_MARGIN;
    const asked = isAgentWaiting ? REQUEST * PixelRatio.getFontScale() : 0;
    const left = useLayoutDimensions().height - useKeyboardInset() - bottom - taken - asked;
    return Math.min(metrics.inputMaxHeight, Math.max(metrics.inputMinHeight, left));
}
