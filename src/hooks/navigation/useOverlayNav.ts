import { create } from 'zustand';

interface OverlaySteps {
    canBack: boolean;
    canForward: boolean;
    /** Whether it took a step. */
    back(): boolean;
    forward(): boolean;
}

interface OverlayNav extends OverlaySteps {
    publish(steps: Partial<OverlaySteps>): void;
    reset(): void;
}

const none: OverlaySteps = { canBack: false, canForward: false, back: () => false, forward: () => false };

/**
 * The history of panels inside the open screen, which the shell's way back goes through first. A screen that has one
 * publishes it while it has focus, and resets this when the `back` here is still its own.
 */
export const useOverlayNav = create<OverlayNav>()((set) => ({
    ...none,
    publish: (steps) => set(steps),
    reset: () => set(none),
}));
