import { isFields } from '@/utils/values/fields';

/** How deep pictures are looked for. No agent puts them any deeper. */
const DEPTH = 8;
const MEDIA = /^(image|audio|video)\//;
const MEDIA_ADDRESS = /^data:((?:image|audio|video)\/[\w.+-]+)[;,]/;

/** A tool's result without the content of pictures, sound and video: millions of characters that nobody can read. */
export function withoutPictures(value: unknown, key = '', depth = DEPTH): unknown {
    if (depth === 0 || typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) {
        let kept: unknown[] | undefined;
        for (let index = 0; index < value.length; index++) {
            const entry = withoutPictures(value[index], '', depth - 1);
            if (entry === value[index]) continue;
            kept ??= [...value];
            kept[index] = entry;
        }
        return kept ?? value;
    }
    if (!isFields(value)) return value;
    const picture = pictureKey(key, value);
    let kept: Record<string, unknown> | undefined;
    for (const name in value) {
        const member = value[name];
        const entry = name === picture ? mediaTypeIn(member) : withoutPictures(member, name, depth - 1);
        if (entry === member) continue;
        kept ??= { ...value };
        if (entry === undefined) delete kept[name];
        else kept[name] = entry;
    }
    return kept ?? value;
}

/** A data URL begins with its media type, which is kept in place of the content. */
const mediaTypeIn = (content: unknown): string | undefined => MEDIA_ADDRESS.exec(`${content}`)?.[1];

/** The name of the member that holds a picture's content. Agents write pictures in many ways. */
function pictureKey(key: string, fields: Record<string, unknown>): string | undefined {
    const { base64, type, data, mimeType, image_data, image_url, isImage, stdout } = fields;
    if (key === 'file' && typeof base64 === 'string') return 'base64';
    if (typeof image_data === 'string') return 'image_data';
    if (typeof image_url === 'string' && MEDIA_ADDRESS.test(image_url)) return 'image_url';
    if (isImage === true && typeof stdout === 'string') return 'stdout';
    if (typeof data !== 'string') return undefined;
    const isMedia = typeof mimeType === 'string' && MEDIA.test(mimeType);
    return isMedia || (key === 'source' && type === 'base64') ? 'data' : undefined;
}
