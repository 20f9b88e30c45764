export interface Mouse {
    /** The buttons with which one can drag something, as the gesture library counts them. */
    readonly dragButtons: number;
}
