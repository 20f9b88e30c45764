import type { GestureResponderEvent } from 'react-native';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';
import { isLeftOver } from './isLeftOver';
import { useKnownSince } from './useKnownSince';

/**
 * For a control that comes into sight where people tap twice: whether a press is such a second tap. `what` names the
 * thing that lies over the control, or that it means: the control counts as new when that changes.
 */
export function useLeftOver(what: string): (press: GestureResponderEvent) => boolean {
    const knownSince = useKnownSince(what);
    return (press) => isLeftOver(press, knownSince.current - DOUBLE_TAP_MS);
}
