/*
 * Describes the record of an attached file, and works out the size and the MIME type for showing
 * its picture.
 */
import { z } from 'zod';

/** The input of a "file" call. */
export const FileRecordSchema = z.object({
    ref: z.string(),
    name: z.string(),
    size: z.number().optional(),
    image: z.object({ width: z.number(), height: z.number(), thumbhash: z.string().optional() }).optional(),
});

interface Size {
    width: number;
    height: number;
}

const MAX_WIDTH = 280;
const MAX_HEIGHT = 360;

/** A picture is never enlarged. */
export function getDisplaySize(image: Size = { width: 0, height: 0 }): Size {
    // A side of 0 or less gives no usable ratio and would lead to a division by zero, so 4:3
    // stands in.
    const ratio = image.width > 0 && image.height > 0 ? image.width / image.height : 4 / 3;
    const width = image.width > 0 ? Math.min(image.width, MAX_WIDTH) : MAX_WIDTH;
    const height = width / ratio;
    // Width is limited before height, and the ratio is kept: 300 × 900 becomes 280 × 840, then 120
    // × 360.
    return height > MAX_HEIGHT ? { width: MAX_HEIGHT * ratio, height: MAX_HEIGHT } : { width, height };
}

export function detectImageMime(bytes: Uint8Array): string {
    // In a WebP file `WEBP` stands at offset 8, after `RIFF` and four bytes of length, so twelve
    // bytes are enough.
    const start = String.fromCharCode(...bytes.subarray(0, 12));
    if (start.startsWith('\xFF\xD8\xFF')) return 'image/jpeg';
    if (start.startsWith('GIF8')) return 'image/gif';
    return start.startsWith('RIFF') && start.slice(8) === 'WEBP' ? 'image/webp' : 'image/png';
}
