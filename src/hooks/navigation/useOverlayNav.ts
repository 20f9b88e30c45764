import { create } from 'zustand';

interface OverlaySteps {
    canBack: boolean;
    canForward: boolean;
    /** Returns whether there was a step to take. */
    back(): boolean;
    forward(): boolean;
}

interface OverlayNav extends OverlaySteps {
    publish(steps: Partial<OverlaySteps>): void;
    reset(): void;
}

const none: OverlaySteps = { canBack: false, canForward: false, back: () => false, forward: () => false };

/**
 * The history of panels inside the open screen. The shell's "back" goes through these first. A screen with such panels
 * publishes their steps while it has focus. Later it calls `reset`, unless another screen has published its own `back`
 * by then.
 */
export const useOverlayNav = create<OverlayNav>()((set) => ({
    ...none,
    publish: (steps) => set(steps),
    reset: () => set(none),
}));
