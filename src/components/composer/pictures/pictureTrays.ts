import { PictureTray } from './pictureTray';

const trays = new Map<string, PictureTray>();

/** Like its draft, a session's pictures wait for whoever comes back to it, until the app ends. */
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
