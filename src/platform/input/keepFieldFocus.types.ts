/**
 * Goes on the view around a button whose user types on after a press, without another touch of the field. The button
 * itself may be disabled by the second click of a double click, and then takes no events.
 */
export interface KeepFieldFocus {
    onMouseDown?: (event: { preventDefault(): void }) => void;
}

/** Gives the field the focus if a button has it, as after a press by the keyboard. */
export type TakeFocusFromButton = (field: { focus(): void } | null) => void;
