export interface PictureSize {
    width: number;
    height: number;
}

interface JpegOptions {
    /** From 0 to 1. */
    quality: number;
    /**
     * Returns the size to scale to. Its argument is the size of the upright picture, which a file's header may not
     * tell.
     */
    sizeFor(size: PictureSize): PictureSize;
}

/**
 * Writes a picture anew as a JPEG in the cache, without what the camera noted in it. Rejects a file that is no picture.
 */
export type EncodeJpeg = (address: string, options: JpegOptions) => Promise<PictureSize & { uri: string }>;
