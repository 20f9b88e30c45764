import { EASE_OUT, overlayEnter } from './motion';
import { useReduceMotion } from './useReduceMotion';

const fading = {
    animationName: { from: { opacity: 0 } },
    animationDuration: overlayEnter.duration,
    animationTimingFunction: `cubic-bezier(${EASE_OUT})`,
};

/** A CSS animation. If a script faded the layer in, its blur might stay without the page behind it. */
export const useFadeIn = () => (useReduceMotion() ? undefined : fading);
