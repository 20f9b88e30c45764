/** What a button takes whose user types on after it, without another touch of the field. */
export interface KeepFieldFocus {
    onMouseDown?: (event: { preventDefault(): void }) => void;
}
