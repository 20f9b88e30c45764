/**
 * Handles the system's Back button until the returned function is called. Of several handlers only the newest is
 * called.
 */
export type TakeBackButton = (onPress: () => void) => () => void;
