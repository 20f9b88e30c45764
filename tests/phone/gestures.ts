interface GestureConfig {
    /** Those of a mouse that the gesture answers to, as bits. */
    mouseButton?: number;
}

export interface PlayedGestures {
    /** Of each view that can be dragged: whether a mouse that has dragged it leaves an app that hears nothing. */
    isStuckAfterMouse(): boolean[];
}

const LEFT = 1;

/**
 * The gesture library with a mouse. It hears of a button that is down while the mouse moves, and begins to drag. That the
 * button is up again it never hears, and so it never ends.
 */
export function playGestures(): PlayedGestures & { gestureModule: object } {
    const drags = new Map<number, GestureConfig>();
    return {
        gestureModule: {
            createGestureHandler(name: string, tag: number, config: GestureConfig) {
                if (name === 'PanGestureHandler') drags.set(tag, config);
            },
            updateGestureHandler(tag: number, config: GestureConfig) {
                if (drags.has(tag)) drags.set(tag, config);
            },
            dropGestureHandler: (tag: number) => drags.delete(tag),
        },
        isStuckAfterMouse: () => [...drags.values()].map(({ mouseButton }) => ((mouseButton || LEFT) & LEFT) > 0),
    };
}
