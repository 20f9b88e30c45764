interface GestureConfig {
    /** The mouse buttons to which the gesture answers, as bits. */
    mouseButton?: number;
}

export interface PlayedGestures {
    /** For each view that can be dragged: whether the app no longer reacts after a mouse has dragged the view. */
    isStuckAfterMouse(): boolean[];
}

const LEFT = 1;

/**
 * The gesture library of a phone with a mouse. It notices that a button is down while the mouse moves, and begins to
 * drag. It does not notice that the button comes up again, so the drag never ends.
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
