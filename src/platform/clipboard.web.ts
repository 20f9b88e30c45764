/*
 * Uses the browser's clipboard: a failed write rejects, while a refused or failed read gives an
 * empty text.
 */
import type { Clipboard } from './clipboard.types';

export const clipboard: Clipboard = {
    writeText: async (text) => {
        await window.navigator.clipboard.writeText(text);
    },
    readText: async () => {
        try {
            return await window.navigator.clipboard.readText();
        } catch {
            return '';
        }
    },
};
