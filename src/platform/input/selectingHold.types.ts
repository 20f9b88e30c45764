/**
 * Props for a pressable view with selectable text, beside `onPress`: holding the text to select it is then no press.
 */
export interface SelectingHold {
    onLongPress?: () => void;
    /** `Text` has no such prop. */
    delayLongPress?: number;
}
