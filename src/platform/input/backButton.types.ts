/**
 * Handles the system's Back button until the returned function is called. Of several handlers only the newest is
 * called.
 */
export type TakeBackButton = (onPress: () => void) => () => void;

/**
 * Whether the Escape key that is being handled came so soon after another one that it was meant for the same thing, such
 * as a menu that has closed meanwhile. Only the buttons that stop the agent ask, once for each press: it was
 * meant for them then, and makes no later press a second one.
 */
export type IsSecondEscape = () => boolean;
