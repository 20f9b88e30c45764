import type { LatinInsertion } from './latinInsertion.types';

/**
 * On the phone no style can set a text's direction. Invisible marks in the text do, and are copied along with a
 * selection. The first one is for a sentence that begins with the insertion: it still runs from right to left.
 */
export const latinInsertion: LatinInsertion = (text) => `\u200F\u200E${text}\u200E`;
