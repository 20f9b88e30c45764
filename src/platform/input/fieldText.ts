import type { WriteFieldText } from './fieldText.types';

// The phone's field takes a text only with the count of its edits, which keeps a late one from undoing the last letters.
export const writeFieldText: WriteFieldText = null;
