/**
 * A line takes its direction from its first letter. These are written from the right. Some signs count as letters but
 * have no direction, so only a Latin one rules it out; a mark that is not needed changes nothing.
 */
const BEGINS_AT_THE_RIGHT =
    /^[^A-Za-z\n]*[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u;
const EACH_LINE = new RegExp(BEGINS_AT_THE_RIGHT, 'gmu');

/** Has each line of a command drawn in the order in which it runs, by an unseen mark before it. */
export const readFromLeft = (command: string): string => command.replace(EACH_LINE, '\u200E$&');

/** That mark alone, for a line that needs it. */
export const markFromLeft = (line: string): string => (BEGINS_AT_THE_RIGHT.test(line) ? '\u200E' : '');
