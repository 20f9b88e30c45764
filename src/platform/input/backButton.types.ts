/**
 * Handles the system's Back button until the returned function is called. Of several handlers only the newest is
 * called.
 */
export type TakeBackButton = (onPress: () => void) => () => void;

/**
 * Whether the Escape key that is being handled came so soon after another one that it was meant for the same thing, such
 * as a menu that has closed meanwhile. Only what stops the agent asks, once for each press: the press was meant for the
 * agent then, whether there is one to stop yet or not, and makes the next one no second one.
 */
export type IsSecondEscape = () => boolean;
