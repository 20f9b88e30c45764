/**
 * Recognises pictures by the ending of their path and makes data addresses of their Base64.
 */
const IMAGE_TYPES = new Map([
    ['png', 'image/png'],
    ['jpg', 'image/jpeg'],
    ['jpeg', 'image/jpeg'],
    ['gif', 'image/gif'],
    ['webp', 'image/webp'],
    ['bmp', 'image/bmp'],
]);

export function imageMimeType(path: string): string | null {
    const dot = path.lastIndexOf('.');
    return dot < 0 ? null : (IMAGE_TYPES.get(path.slice(dot + 1).toLowerCase()) ?? null);
}

export const isImagePath = (path: string): boolean => imageMimeType(path) !== null;

/**
 * Null if the path has no known ending or nothing but white space arrived. The `base64` command
 * may break its output into lines, so white space is removed.
 */
export function imageDataUri(path: string, base64: string): string | null {
    const type = imageMimeType(path);
    const letters = base64.replace(/\s+/g, '');
    return type && letters ? `data:${type};base64,${letters}` : null;
}
