type Key = 'Enter' | 'Escape' | 'Tab' | 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

/** Keys that the owner of a text field may want for itself, by each name that a keyboard gives them. */
const keys: Record<string, Key | undefined> = {
    Enter: 'Enter',
    Escape: 'Escape',
    Tab: 'Tab',
    ArrowUp: 'ArrowUp',
    Up: 'ArrowUp',
    ArrowDown: 'ArrowDown',
    Down: 'ArrowDown',
    ArrowLeft: 'ArrowLeft',
    Left: 'ArrowLeft',
    ArrowRight: 'ArrowRight',
    Right: 'ArrowRight',
};

export interface KeyPress {
    key: Key;
    shiftKey: boolean;
    /** The key went down earlier and is still held. */
    isHeld: boolean;
}

/** Returns undefined for a key that only types. */
export function readKeyPress(pressed: { key: string; shiftKey?: boolean; repeat?: boolean }): KeyPress | undefined {
    const key = keys[pressed.key];
    return key && { key, shiftKey: pressed.shiftKey ?? false, isHeld: pressed.repeat ?? false };
}
