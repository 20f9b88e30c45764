/*
 * Moves text through expo-clipboard, and turns a false result of writing into an error.
 */
import { getStringAsync, setStringAsync } from 'expo-clipboard';
import type { Clipboard } from './clipboard.types';

export const clipboard: Clipboard = {
    writeText: async (text) => {
        if (!(await setStringAsync(text))) throw new Error('The clipboard did not take the text');
    },
    readText: () => getStringAsync(),
};
