import { files } from '../storage/files';
import type { EncodeJpeg } from './jpegEncoder.types';

/** A JPEG has no transparency: without a background what one sees through would turn black. */
export const encodeJpeg: EncodeJpeg = async (address, { quality, sizeFor }) => {
    const image = await createImageBitmap(new Blob([await files.read(address)]));
    const { width, height } = sizeFor({ width: image.width, height: image.height });
    const { canvas, context } = createCanvas(width, height);
    context.fillStyle = hasLightEdges(image) ? 'black' : 'white';
    context.fillRect(0, 0, width, height);
    context.drawImage(image, 0, 0, width, height);
    image.close();
    return { uri: URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg', quality })), width, height };
};

function createCanvas(width: number, height: number) {
    const canvas = new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d');
    if (!context) throw new Error('No canvas to draw a picture on');
    return { canvas, context };
}

const SAMPLE_SIZE = 128;
const LIGHT = 170;

/**
 * Whether what borders on the transparent parts of a picture is light, such as white letters. Those are the parts that
 * have to stand out from the background: a drawing with dark lines may well be full of light areas.
 */
function hasLightEdges(image: ImageBitmap): boolean {
    const { context } = createCanvas(SAMPLE_SIZE, SAMPLE_SIZE);
    context.imageSmoothingQuality = 'medium';
    context.drawImage(image, 0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
    const { data } = context.getImageData(0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
    let light = 0;
    let weights = 0;
    for (let at = 0; at < data.length; at += 4) {
        const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(at, at + 4);
        // Made smaller, edges are half transparent. A picture whose edges are still sharp is judged by all its parts.
        const weight = alpha * (256 - alpha);
        light += weight * (0.3 * red + 0.59 * green + 0.11 * blue);
        weights += weight;
    }
    return light > LIGHT * weights;
}
