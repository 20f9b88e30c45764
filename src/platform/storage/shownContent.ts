import { File, Paths } from 'expo-file-system';
import { Image } from 'expo-image';
import type { ClearShownContent } from './shownContent.types';

/** Where the photo library puts the copies of what was chosen, and where smaller ones are written. */
const PICTURE_FOLDERS: readonly string[] = ['ImagePicker', 'ImageManipulator'];

export const clearShownContent: ClearShownContent = async () => {
    for (const entry of Paths.cache.list()) {
        // Other libraries have their folders open.
        if (!(entry instanceof File) && !PICTURE_FOLDERS.includes(entry.name)) continue;
        try {
            entry.delete();
        } catch (error) {
            console.error('A file of the cache stays:', error);
        }
    }
    await Image.clearDiskCache();
};
