/** A line takes its direction from its first letter. These are written from the right. */
const BEGINS_AT_THE_RIGHT =
    /^[^\p{L}\n]*[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/gmu;

/** Has each line of a command drawn in the order in which it runs, by an unseen mark before it. */
export const readFromLeft = (command: string): string => command.replace(BEGINS_AT_THE_RIGHT, '\u200E$&');
