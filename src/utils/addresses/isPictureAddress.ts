import { holdsPixels } from './holdsPixels';
import { isWebAddress } from './isWebAddress';

/**
 * The phone's picture view paints some other addresses itself ("blurhash:"), at any size that they name, and throws at
 * others.
 */
export const isPictureAddress = (url: string): boolean => isWebAddress(url) || holdsPixels(url);
