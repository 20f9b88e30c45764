/** A command as its view needs it, to draw each line from the left whatever its first letter is. */
export type CommandText = (command: string) => string;
