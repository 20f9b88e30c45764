import { useState, useSyncExternalStore } from 'react';
import { PictureTray } from './pictureTray';

/** The pictures for the next message, for as long as the view lives. The operations never change. */
export function useImagePicker() {
    const [tray] = useState(() => new PictureTray());
    const selectedImages = useSyncExternalStore(tray.subscribe, tray.getImages);
    const { pickImages, pasteImages, attachImages, removeImage, clearImages, addImages } = tray;
    return { selectedImages, pickImages, pasteImages, attachImages, removeImage, clearImages, addImages };
}
