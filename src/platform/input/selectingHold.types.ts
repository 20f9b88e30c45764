/** What a view that can be pressed takes beside `onPress` where the text in it can be selected. */
export interface SelectingHold {
    onLongPress?: () => void;
}
