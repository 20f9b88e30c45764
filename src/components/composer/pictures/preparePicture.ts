/*
 * Turns a picked picture into a JPEG for upload, and separately takes image data URIs apart. The
 * encoder gets `sizeFor` as a callback, and the file it produces is then measured and named. The
 * result has no `id`, so the caller has to add one.
 */
import { encodeJpeg } from '@/platform/media/jpegEncoder';
import type { PictureSize } from '@/platform/media/jpegEncoder.types';
import type { LibraryPicture } from '@/platform/media/pictureLibrary.types';
import { files } from '@/platform/storage/files';
import type { ImagePickerItem } from '@/sync/outgoing';

const LONGEST_SIDE = 3072;
const QUALITY = 0.8;

/**
 * Keeps the proportions and never enlarges: 6144 × 4096 becomes 3072 × 2048. The lower bound of 1
 * matters for very narrow pictures, as 10000 × 1 would otherwise round to a height of 0.
 */
function sizeFor({ width, height }: PictureSize): PictureSize {
    const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
    const scaled = (side: number) => Math.max(1, Math.round(side * scale));
    return { width: scaled(width), height: scaled(height) };
}

/**
 * A dot in first place does not start an extension: `photo.heic` becomes `photo.jpg`, but `.heic`
 * becomes `.heic.jpg`. A blank name is replaced by one made from the current time.
 */
export function withJpegExtension(fileName: string | null | undefined): string {
    const name = fileName?.trim() || `image_${Date.now()}`;
    const dot = name.lastIndexOf('.');
    return `${dot > 0 ? name.slice(0, dot) : name}.jpg`;
}

/**
 * Even a small JPEG is encoded again: every agent can read the result, and the place where the photo was taken is left
 * out.
 */
export async function normalizePickedAssetForUpload(picture: LibraryPicture): Promise<Omit<ImagePickerItem, 'id'>> {
    const jpeg = await encodeJpeg(picture.uri, { quality: QUALITY, sizeFor });
    const size = await files.size(jpeg.uri);
    if (!(Number.isFinite(size) && size > 0)) throw new Error('Could not determine normalized image size');
    return { ...jpeg, size, mimeType: 'image/jpeg', name: withJpegExtension(picture.fileName) };
}

/**
 * Null unless the whole string is a base64 image URI with some data. A parameter between the type
 * and `;base64` also makes it null.
 */
export function readImageDataUri(dataUri: string): { mimeType: string; base64: string } | null {
    const [, mimeType, base64] = /^data:(image\/[a-z0-9.+-]+);base64,([\s\S]+)$/i.exec(dataUri.trim()) ?? [];
    return mimeType && base64 ? { mimeType: mimeType.toLowerCase(), base64 } : null;
}
