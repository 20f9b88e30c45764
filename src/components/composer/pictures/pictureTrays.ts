import { PictureTray } from './pictureTray';

const trays = new Map<string, PictureTray>();

/** A session's pictures are kept for whoever comes back to it, like its draft, but only until the app ends. */
export function pictureTrayOf(sessionId: string | null): PictureTray {
    const tray = trays.get(sessionId ?? '') ?? new PictureTray();
    if (sessionId) trays.set(sessionId, tray);
    return tray;
}

/** For a session that goes on under another id. */
export function movePictures(from: string, to: string): void {
    const tray = pictureTrayOf(from);
    pictureTrayOf(to).addImages(tray.getImages());
    tray.clearImages();
}
