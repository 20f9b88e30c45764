/*
 * Renders the picture once at its full size, since `sizeFor` needs the upright measures, scales it
 * only if the answer differs, and saves the result as a JPEG.
 */
import { ImageManipulator, type ImageRef, SaveFormat } from 'expo-image-manipulator';
import type { EncodeJpeg } from './jpegEncoder.types';

export const encodeJpeg: EncodeJpeg = async (address, { quality, sizeFor }) => {
    const context = ImageManipulator.manipulate(address);
    let image: ImageRef | undefined;
    try {
        image = await context.renderAsync();
        const size = sizeFor({ width: image.width, height: image.height });
        if (size.width !== image.width || size.height !== image.height) {
            const scaled = await context.resize(size).renderAsync();
            image.release();
            // From here on `finally` releases the scaled image. If the scaling fails, `image` is
            // still the full one, which is then released there.
            image = scaled;
        }
        const { uri, width, height } = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality });
        return { uri, width, height };
    } finally {
        // A photo takes some 50 MB while it is open, and the next one follows at once.
        image?.release();
        context.release();
    }
};
