/** Symbols and the scripts of East Asia, which the code font lacks: they are drawn up to two columns wide. */
const WIDE = /[\u1100-\u11ff\u2190-\u24ff\u25a0-\ud7ff\uf900-\uffff]/g;

export const columnsOf = (text: string): number => text.length + (text.match(WIDE)?.length ?? 0);
