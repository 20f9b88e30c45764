/** Prepares a command to be shown: each of its lines is drawn from the left, whatever its first letter is. */
export type CommandText = (command: string) => string;
