import { Easing, FadeOut, FadeOutUp, LinearTransition, type WithTimingConfig } from 'react-native-reanimated';

// How the kit's overlays come and go. Where the system asks for reduced motion each of these is skipped, and its end
// shows at once.

/** 1 − (1 − t)³, written as a curve that the browser can run too. */
export const EASE_OUT = [1 / 3, 1, 2 / 3, 1] as const;
const easeOut = Easing.bezier(...EASE_OUT);
/** t³ */
const easeIn = Easing.bezier(1 / 3, 0, 2 / 3, 0);

export const overlayEnter: WithTimingConfig = { duration: 180, easing: easeOut };
export const overlayExit = FadeOut.duration(140).easing(easeIn);

/**
 * Has a curve of its own: a browser's first frame may have a time before the start, and there Reanimated's default
 * curve is already above 0.
 */
export const dialogEnter: WithTimingConfig = { duration: 200, easing: easeOut };

export const popupEnter: WithTimingConfig = { duration: 190, easing: easeOut };
export const popupExit = FadeOut.duration(140).easing(easeIn);

export const collapsibleEnter: WithTimingConfig = { duration: 180, easing: easeOut };
export const collapsibleExit = FadeOutUp.duration(130).easing(easeIn);
export const collapsibleLayout = LinearTransition.duration(180).easing(easeOut);

export const fadeShow: WithTimingConfig = { duration: 180, easing: easeOut };
export const fadeHide: WithTimingConfig = { duration: 140, easing: easeIn };

export const chevronTurn: WithTimingConfig = { duration: 160, easing: easeOut };
export const sidebarSlide: WithTimingConfig = { duration: 250, easing: easeOut };
