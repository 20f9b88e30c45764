import { files } from '../storage/files';
import type { EncodeJpeg } from './jpegEncoder.types';

export const encodeJpeg: EncodeJpeg = async (address, { quality, sizeFor }) => {
    const image = await createImageBitmap(new Blob([await files.read(address)]));
    const { width, height } = sizeFor({ width: image.width, height: image.height });
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext('2d')?.drawImage(image, 0, 0, width, height);
    image.close();
    return { uri: URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg', quality })), width, height };
};
