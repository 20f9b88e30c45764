import type { CommandText } from './commandText.types';

/** The style `writingDirection` is enough, and what is copied is the command alone. */
export const commandText: CommandText = (command) => command;
