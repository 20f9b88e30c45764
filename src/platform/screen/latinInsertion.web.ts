import type { LatinInsertion } from './latinInsertion.types';

/** The style `unicodeBidi` is enough, and what is copied is the text alone. */
export const latinInsertion: LatinInsertion = (text) => text;
