import { useMemo, useSyncExternalStore } from 'react';
import { pictureTrayOf } from './pictureTrays';

/**
 * The pictures for the next message, and what can be done with them. The functions stay the same until the session
 * changes.
 */
export function useImagePicker(sessionId: string | null) {
    const tray = useMemo(() => pictureTrayOf(sessionId), [sessionId]);
    const selectedImages = useSyncExternalStore(tray.subscribe, tray.getImages);
    const preparingImages = useSyncExternalStore(tray.subscribe, tray.getPreparing);
    const { attachImages, removeImage, clearImages, addImages } = tray;
    return { selectedImages, preparingImages, attachImages, removeImage, clearImages, addImages };
}
