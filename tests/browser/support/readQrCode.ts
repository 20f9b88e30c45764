import { join } from 'node:path';
import type { Page } from 'playwright-core';

type Reader = (pixels: Uint8ClampedArray, width: number, height: number) => { data: string } | null;

/** The text of the QR code that a camera in front of the screen would read, if there is one. */
export async function readQrCode(page: Page): Promise<string | undefined> {
    const picture = `data:image/png;base64,${(await page.screenshot()).toString('base64')}`;
    await page.addScriptTag({ path: join('node_modules', 'jsqr', 'dist', 'jsQR.js') });
    return page.evaluate(async (url) => {
        const { jsQR } = globalThis as unknown as { jsQR: Reader };
        const bitmap = await createImageBitmap(await (await fetch(url)).blob());
        const canvas = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
        canvas.drawImage(bitmap, 0, 0);
        const { data, width, height } = canvas.getImageData(0, 0, bitmap.width, bitmap.height);
        return jsQR(data, width, height)?.data;
    }, picture);
}
