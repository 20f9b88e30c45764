import type { WriteFieldText } from './fieldText.types';

export const writeFieldText: WriteFieldText = (field, text) => {
    const box = field as unknown as HTMLTextAreaElement;
    // Writing moves the caret, and ends a word that is being composed.
    if (box.value !== text) box.value = text;
};
