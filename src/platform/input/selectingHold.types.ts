/** What a view that can be pressed takes beside `onPress` where the text in it can be selected. */
export interface SelectingHold {
    onLongPress?: () => void;
    /** A text that can be pressed itself has no such setting. */
    delayLongPress?: number;
}
