/*
 * Checks the size a picture is shown at, the image type that is read from its first bytes, and the
 * cache that shares loads between views. The cache gets a fake `load`, whose calls tell how often
 * a picture was really fetched.
 */
import { expect, test, vi } from 'vitest';
import { createAttachmentPictures, type PictureState } from './attachmentPictures';
import { detectImageMime, getDisplaySize } from './fileRecord';

// 1000 × 2000 is first narrowed to 280 × 560 and then lowered to 180 × 360. A width of 0 gives the
// full 280 at 4:3, so 210 high.
test.each([
    [1000, 2000, 180, 360],
    [100, 50, 100, 50],
    [0, 50, 280, 210],
])('a picture of %i × %i shows at %i × %i', (width, height, ...shown) => {
    expect(Object.values(getDisplaySize({ width, height }))).toEqual(shown);
});

// The cut JPEG start and the WAVE file show the fallback: what is not recognized counts as PNG.
test.each([
    ['\xFF\xD8\xFF', 'jpeg'],
    ['\xFF\xD8', 'png'],
    ['GIF89a', 'gif'],
    ['RIFF....WEBPVP8', 'webp'],
    ['RIFF....WAVE', 'png'],
])('%j is taken for %s', (start, type) => {
    expect(detectImageMime(Buffer.from(start, 'latin1'))).toBe(`image/${type}`);
});

function setUp() {
    const load = vi.fn(async (_: string, ref: string): Promise<string | null> => `data:${ref}`);
    const pictures = createAttachmentPictures(load);
    const show = (ref: string) => new Promise<PictureState>((tell) => pictures.show('session', ref, tell));
    return { load, pictures, show };
}

test('views share a load, one that has left hears nothing, and the next view tries again after a failure', async () => {
    const { load, pictures, show } = setUp();
    load.mockResolvedValueOnce(null);
    const left = vi.fn();
    // This view leaves at once, but its load goes on. The next view joins it and gets its null,
    // hence a single call.
    pictures.show('session', 'a', left)();
    expect(await show('a')).toEqual({ uri: null, error: 'decrypt_failed' });
    expect(left).not.toHaveBeenCalled();
    expect(load).toHaveBeenCalledTimes(1);
    expect(await show('a')).toEqual({ uri: 'data:a', error: null });
});

test('the 51st picture drops the one that was shown least recently', async () => {
    const { load, pictures, show } = setUp();
    for (let ref = 0; ref < 50; ref++) await show(String(ref));
    await show('0');
    // If `peek` counted as showing, `2` would be the oldest and would be dropped instead of `1`.
    pictures.peek('1');
    await show('50');
    expect(load).toHaveBeenCalledTimes(51);
    expect(['0', '1', '2'].map(pictures.peek)).toEqual(['data:0', null, 'data:2']);
});
