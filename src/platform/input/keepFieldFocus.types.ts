import type { BlurEvent, View } from 'react-native';

/**
 * Props for the view around a button, which keep the focus in the text field while the button is clicked, so that the
 * person can type on. They do not go on the button itself: the first click of a double click may disable it, and then
 * it gets no events.
 */
export interface KeepFieldFocus {
    onMouseDown?: (event: { preventDefault(): void }) => void;
}

/**
 * Props for the view around a text field in which a person writes while they also press buttons elsewhere. After the
 * click of a mouse the field has the focus again, unless the click has moved it on, as into a menu. Unlike
 * `KeepFieldFocus` this leaves touches alone, and a text on a button can still be marked.
 */
export interface TypeOnAfterClick {
    onBlur?: (blur: BlurEvent) => void;
}

/** Moves the focus from a button to the field, as after a press by the keyboard. Leaves any other focus alone. */
export type TakeFocusFromButton = (field: { focus(): void } | null) => void;

/** Whether the focus goes from a field to something in this view, as by a key or a screen reader. */
export type MovesFocusInto = (view: View | null, blur: BlurEvent) => boolean;
