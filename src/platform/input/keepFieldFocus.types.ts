import type { BlurEvent, View } from 'react-native';

/**
 * Props for the view around a button, which keep the focus in the text field while the button is clicked, so that the
 * person can type on. They do not go on the button itself: the first click of a double click may disable it, and then
 * it gets no events.
 */
export interface KeepFieldFocus {
    onMouseDown?: (event: { preventDefault(): void }) => void;
}

/** Moves the focus from a button to the field, as after a press by the keyboard. Leaves any other focus alone. */
export type TakeFocusFromButton = (field: { focus(): void } | null) => void;

/** Whether the focus goes from a field to something in this view, as by a key or a screen reader. */
export type MovesFocusInto = (view: View | null, blur: BlurEvent) => boolean;
