import { File, Paths } from 'expo-file-system';
import { Image } from 'expo-image';
import { dismissAllNotificationsAsync } from 'expo-notifications';
import type { ClearShownContent } from './shownContent.types';

/**
 * The cache folders of chosen photos, of their smaller copies, and of recordings: the system may have ended the app
 * before it could delete a recording.
 */
const CONTENT_FOLDERS: readonly string[] = ['ImagePicker', 'ImageManipulator', 'Audio'];

export const clearShownContent: ClearShownContent = async () => {
    for (const entry of Paths.cache.list()) {
        // Libraries may be using the other folders.
        if (!(entry instanceof File) && !CONTENT_FOLDERS.includes(entry.name)) continue;
        try {
            entry.delete();
        } catch (error) {
            console.error('A file of the cache stays:', error);
        }
    }
    await Promise.all([Image.clearDiskCache(), dismissAllNotificationsAsync()]);
};
