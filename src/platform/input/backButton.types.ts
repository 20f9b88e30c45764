/** Takes the system's Back for itself, until the returned function gives it back. The one who came last has it. */
export type TakeBackButton = (onPress: () => void) => () => void;
