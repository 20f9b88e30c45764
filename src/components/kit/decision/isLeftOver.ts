import type { GestureResponderEvent } from 'react-native';
import { touches } from '@/platform/input/touches';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';
import { fingers } from '@/utils/input/fingers';

/**
 * Whether a press is that of a finger which has been tapping this place since before the control came up there, at
 * `cameAt`, and cannot have noticed it yet. Only for controls that come up where people tap twice: elsewhere the second
 * tap may well be meant.
 */
export function isLeftOver(press: GestureResponderEvent, cameAt: number, noticedAfter = DOUBLE_TAP_MS): boolean {
    return touches.originOf(press) !== 'noFinger' && fingers.isLeftOver(cameAt, noticedAfter);
}
