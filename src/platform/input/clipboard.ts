/*
 * Reaches the phone's clipboard through Expo. A refused write throws, while a picture that is
 * absent or cannot be read gives null either way.
 */
import { getImageAsync, getStringAsync, hasImageAsync, setStringAsync } from 'expo-clipboard';
import type { Clipboard } from './clipboard.types';

export const clipboard: Clipboard = {
    writeText: async (text) => {
        if (!(await setStringAsync(text))) throw new Error('The clipboard did not take the text');
    },
    readText: () => getStringAsync(),
    readImage: async () => {
        try {
            return (await hasImageAsync()) ? ((await getImageAsync({ format: 'png' }))?.data ?? null) : null;
        } catch {
            return null;
        }
    },
};
