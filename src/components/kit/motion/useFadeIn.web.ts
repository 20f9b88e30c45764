import { EASE_OUT, overlayEnter } from './motion';
import { useReduceMotion } from './useReduceMotion';

const fading = {
    animationName: { from: { opacity: 0 } },
    animationDuration: overlayEnter.duration,
    animationTimingFunction: `cubic-bezier(${EASE_OUT})`,
};

/** By the browser's own means: what a script has faded in may stay without the page behind it, which it blurs. */
export const useFadeIn = () => (useReduceMotion() ? undefined : fading);
