/** A letter that is written from right to left. */
export const FROM_THE_RIGHT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u;
/**
 * Matches a line that may be drawn from right to left, because its first letter is written that way. Some characters
 * count as letters but have no direction, so only a Latin letter rules this out. A mark that was not needed changes
 * nothing.
 */
const BEGINS_AT_THE_RIGHT = new RegExp(`^[^A-Za-z\\n]*${FROM_THE_RIGHT.source}`, 'u');
const EACH_LINE = new RegExp(BEGINS_AT_THE_RIGHT, 'gmu');

/** Puts an invisible mark before each such line, so that a command is drawn in the order in which it runs. */
export const readFromLeft = (command: string): string => command.replace(EACH_LINE, '\u200E$&');

/** Only the invisible mark, if the line needs one. */
export const markFromLeft = (line: string): string => (BEGINS_AT_THE_RIGHT.test(line) ? '\u200E' : '');
