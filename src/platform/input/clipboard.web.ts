/*
 * Uses the browser's asynchronous clipboard. A refused write rejects for the caller to handle,
 * while a refused read looks like an empty clipboard.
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
    readImage: async () => {
        try {
            const item = (await window.navigator.clipboard.read()).find(({ types }) => types.includes('image/png'));
            if (!item) return null;
            const bytes = new Uint8Array(await (await item.getType('image/png')).arrayBuffer());
            // `btoa` takes only characters up to code 255, so each byte becomes one. 100 bytes
            // give 136 letters, hence lines of 76 and 60.
            const letters = btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
            // The phone breaks the base64 text into lines, too.
            return `data:image/png;base64,${letters.replace(/.{1,76}/g, '$&\n')}`;
        } catch {
            return null;
        }
    },
};
