/*
 * Empties the disk cache of `expo-image` and drops the result of that call.
 */
import { Image } from 'expo-image';
import type { ClearPictures } from './pictureCache.types';

export const clearPictures: ClearPictures = async () => {
    await Image.clearDiskCache();
};
