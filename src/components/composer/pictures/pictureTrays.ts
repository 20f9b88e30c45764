import { files } from '@/platform/storage/files';
import type { ImagePickerItem } from '@/sync/outgoing';
import { loadChosenPictures, saveChosenPictures } from '@/sync/storage/persistence';
import { ownEntry } from '@/utils/values/ownEntry';
import { PictureTray } from './pictureTray';

const trays = new Map<string, PictureTray>();

/**
 * A session's pictures are kept for whoever comes back to it, like its draft. They outlive the app if the phone still
 * has their files by then, or the relay has the pictures from an earlier attempt.
 */
export function pictureTrayOf(sessionId: string | null): PictureTray {
    const held = trays.get(sessionId ?? '');
    if (held) return held;
    const tray = new PictureTray();
    if (sessionId) {
        trays.set(sessionId, tray);
        void fillAndStore(tray, sessionId);
    }
    return tray;
}

async function fillAndStore(tray: PictureTray, sessionId: string): Promise<void> {
    const left: ImagePickerItem[] = [];
    for (const picture of ownEntry(loadChosenPictures(), sessionId) ?? []) {
        if (picture.stored || (await files.size(picture.uri).catch(() => 0)) > 0) left.push(picture);
    }
    if (left.length > 0) tray.addImages(left);
    let stored = tray.getImages();
    tray.subscribe(() => {
        const images = tray.getImages();
        if (images === stored) return;
        stored = images;
        const { [sessionId]: _, ...others } = loadChosenPictures();
        const lasting = images.flatMap((picture) => lastingForm(picture) ?? []);
        saveChosenPictures(lasting.length > 0 ? { ...others, [sessionId]: lasting } : others);
    });
}

/** The address of a picture that the relay has may hold the whole picture. A browser's addresses end with the page. */
function lastingForm(picture: ImagePickerItem): ImagePickerItem | undefined {
    if (picture.stored) return { ...picture, uri: '' };
    return picture.uri.startsWith('file:') ? picture : undefined;
}

/** For a session that goes on under another id. */
export function movePictures(from: string, to: string): void {
    const tray = pictureTrayOf(from);
    pictureTrayOf(to).addImages(tray.getImages());
    tray.clearImages();
}
