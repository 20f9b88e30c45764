import type { ClearPictures } from './pictureCache.types';

/** The browser looks after its pictures itself. */
export const clearPictures: ClearPictures = async () => {};
