import { PixelRatio } from 'react-native';
import { useHeaderHeight, useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { useSafeArea } from '@/platform/screen/safeArea';
import { COMPOSER_MARGIN, MOBILE_COMPOSER_CHROME_HEIGHT, MOBILE_COMPOSER_METRICS as metrics } from './composerMetrics';

/** The height of the beginning of an agent's request, with its answers. */
const REQUEST = 220;

/**
 * How high the field may grow: at least one line, but so that header, keyboard and buttons have room beside it. While
 * the agent waits for an answer, its request gets room too.
 */
export function useMostFieldHeight(isAgentWaiting: boolean): number {
    const { top, bottom } = useSafeArea();
    const taken = top + useHeaderHeight() + MOBILE_COMPOSER_CHROME_HEIGHT + 2 * COMPOSER_MARGIN;
    const asked = isAgentWaiting ? REQUEST * PixelRatio.getFontScale() : 0;
    const left = useLayoutDimensions().height - useKeyboardInset() - bottom - taken - asked;
    return Math.min(metrics.inputMaxHeight, Math.max(metrics.inputMinHeight, left));
}
