/**
 * Prepares code or an address that stands in a sentence of Arabic or Hebrew. Without this, signs at its ends would be
 * drawn at the other end: "./run.sh" as "run.sh/.".
 */
export type LatinInsertion = (text: string) => string;
