import { File, Paths } from 'expo-file-system';
import { Image } from 'expo-image';
import type { ClearShownContent } from './shownContent.types';

/**
 * Where the photo library puts the copies of what was chosen, where smaller ones are written, and where the microphone
 * records: the system may have ended the app before it could delete a recording.
 */
const CONTENT_FOLDERS: readonly string[] = ['ImagePicker', 'ImageManipulator', 'Audio'];

export const clearShownContent: ClearShownContent = async () => {
    for (const entry of Paths.cache.list()) {
        // Other libraries have their folders open.
        if (!(entry instanceof File) && !CONTENT_FOLDERS.includes(entry.name)) continue;
        try {
            entry.delete();
        } catch (error) {
            console.error('A file of the cache stays:', error);
        }
    }
    await Image.clearDiskCache();
};
