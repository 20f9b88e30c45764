import type { WriteFieldText } from './fieldText.types';

// The phone's field accepts a text only with the right count of its edits, so that a late text cannot undo the last
// letters. Only the `value` prop brings that count.
export const writeFieldText: WriteFieldText = null;
