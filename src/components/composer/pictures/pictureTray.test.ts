/*
 * Tests PictureTray from choosing or pasting to the finished list, with the system's picker and
 * the JPEG encoder mocked. Pictures are short texts that state their own dimensions and encoded
 * size, which the fake encoder reads back, so large images need no real image data. Every test
 * starts with a new tray and an empty list of alerts. `pick` and `paste` queue one answer of the
 * system and then call the tray.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { Modal } from '@/modal/Modal';
import { clipboard } from '@/platform/input/clipboard';
import { encodeJpeg } from '@/platform/media/jpegEncoder';
import { choosePictures } from '@/platform/media/pictureLibrary';
import { files } from '@/platform/storage/files';
import { PictureTray } from './pictureTray';
import { withJpegExtension } from './preparePicture';

// Vitest lifts these calls above the imports, so the tray gets the mocks as well.
vi.mock('@/platform/media/jpegEncoder');
vi.mock('@/platform/media/pictureLibrary');

let tray: PictureTray;
let alerts: string[];

/** In these tests the content of a picture is a text: its width, its height, and how many bytes its JPEG takes. */
async function picture(fileName: string, content = '10 10 100') {
    // Outside the cache directory, so the tray must not delete it.
    const uri = `file:///library/${fileName}`;
    await files.write(uri, new TextEncoder().encode(content));
    return { uri, fileName };
}
const pictures = (count: number) => Promise.all(Array.from({ length: count }, (_, at) => picture(`${at}.png`)));
/**
 * Each call queues exactly one answer, so two picks at the same time get one each.
 */
const pick = (chosen: { uri: string }[]) => {
    vi.mocked(choosePictures).mockResolvedValueOnce(chosen);
    return tray.pickImages();
};
const paste = (content: string | null) => {
    vi.spyOn(clipboard, 'readImage').mockResolvedValueOnce(content);
    return tray.pasteImages();
};

beforeEach(() => {
    tray = new PictureTray();
    alerts = [];
    // The count of calls would otherwise carry over into the test that reads it.
    vi.mocked(choosePictures).mockClear();
    vi.spyOn(Modal, 'alert').mockImplementation((title, message) => void alerts.push(`${title}: ${message}`));
    // The scaling is still the tray's own: the fake only passes the stated dimensions to `sizeFor`
    // and returns what comes back.
    vi.mocked(encodeJpeg).mockImplementation(async (address, { sizeFor }) => {
        const [width, height, bytes] = new TextDecoder()
            .decode(await files.read(address))
            .split(' ')
            .map(Number);
        // A text such as 'x' parses to NaN, which is falsy, and so counts as unreadable.
        if (!width || !height) throw new Error('No picture');
        await files.write(`${address}.jpg`, new Uint8Array(bytes ?? 0));
        return { uri: `${address}.jpg`, ...sizeFor({ width, height }) };
    });
});

// The longer side is limited to 3072: 4000×3000 is scaled by 0.768 to 3072×2304. The width of the
// 1×9000 picture would round to 0 but stays 1. With 40 bytes set aside for encryption, 10485720
// bytes just fit into 10 MB and 10485721 do not.
it('scales what is large, and keeps the good pictures of a choice when others fail', async () => {
    await pick([
        await picture('wide.HEIC', '4000 3000 10485720'),
        await picture('heavy.png', '10 10 10485721'),
        await picture('tall.png', '3000 4000 1'),
        await picture('broken.png', 'x'),
        await picture('empty.png', '10 10 0'),
        await picture('thread.png', '1 9000 1'),
        await picture('small.jpg', '1000 800 1'),
    ]);
    expect(tray.getImages().map(({ name, width, height }) => `${name} ${width}×${height}`)).toEqual([
        'wide.jpg 3072×2304',
        'tall.jpg 2304×3072',
        'thread.jpg 1×3072',
        'small.jpg 1000×800',
    ]);
    // The large picture is reported during the loop and by name. The broken and the empty one are
    // only counted, and reported together after it.
    expect(alerts).toEqual([
        'File Too Large: "heavy.png" exceeds the 10MB limit and was not added.',
        'Upload Failed: 2 images could not be uploaded and were not sent.',
    ]);

    expect(await files.size('file:///library/wide.HEIC')).toBeGreaterThan(0);

    tray.removeImage(tray.getImages()[1]!.id);
    expect(tray.getImages().map(({ name }) => name)).toEqual(['wide.jpg', 'thread.jpg', 'small.jpg']);
});

// There is room for 20 of the 22 copies. The first of them fails, so 19 stay, and the last two are
// never encoded. The copies must be gone in all three cases, while the JPEG made from a good one
// keeps its 100 bytes.
it('keeps no copy of a photo as it was taken, also of one that fails or is beyond the twenty', async () => {
    const contents = ['x', ...Array<string>(21).fill('10 10 100')];
    const copies = contents.map((_, at) => ({ uri: `${files.cacheDirectory}ImagePicker/${at}.jpg` }));
    for (const [at, { uri }] of copies.entries()) await files.write(uri, new TextEncoder().encode(contents[at]));
    await pick(copies);
    expect(await Promise.all(copies.map(({ uri }) => files.size(uri)))).toEqual(copies.map(() => 0));
    expect([tray.getImages().length, await files.size(tray.getImages()[0]!.uri)]).toEqual([19, 100]);
});

it('tells of the pictures that are on their way, also before the system has told how many', async () => {
    const seen: string[] = [];
    tray.subscribe(() => seen.push(`${tray.getPreparing()} ${tray.getImages().length}`));
    await pick([await picture('one.png'), await picture('broken.png', 'x'), await picture('two.png')]);
    // One picture is expected until the picker answers, then three. Each arrival lowers the first
    // number, and a good one raises the second in the same notification. The broken picture only
    // lowers the first.
    expect(seen).toEqual(['1 0', '3 0', '2 1', '1 1', '0 2']);
    // An empty choice has to take back the one that was expected.
    await pick([]);
    expect(tray.getPreparing()).toBe(0);
});

// Both later picks start with 18 pictures held, so each asks for 2 and gets 3. Each drops one and
// tells of it, and of the 4 that are left only 2 still fit.
it('never holds more than twenty, even when two choices end together, and tells of each that was too many', async () => {
    await pick(await pictures(18));
    const more = await pictures(3);
    await Promise.all([pick(more), pick(more)]);
    expect([tray.getImages().length, vi.mocked(choosePictures).mock.calls.flat()]).toEqual([20, [20, 2, 2]]);
    // A full tray tells of the limit before it opens the picker or reads the clipboard, so the
    // picker's count stays at 3 and two more alerts make four.
    await tray.pickImages();
    expect([await tray.pasteImages(), vi.mocked(choosePictures).mock.calls.length]).toEqual([false, 3]);
    expect(alerts).toEqual(Array(4).fill('Image Limit Reached: You can attach up to 20 images per message.'));
});

// The address also starts with a space and mixes upper and lower case, neither of which may
// matter.
it('pastes a picture whose letters come in lines', async () => {
    expect(await paste(` DATA:image/PNG;base64,${btoa('40 30 1000').replace(/.{4}/g, '$&\n')}`)).toBe(true);
    expect(tray.getImages()).toMatchObject([
        { name: expect.stringMatching(/^pasted_\d+\.jpg$/), width: 40, size: 1000, mimeType: 'image/jpeg' },
    ]);
});

// Data that is empty or no image counts as nothing to paste. The '?' is taken for an image and
// fails only later, hence the other title.
it.each([
    [null, 'Nothing to Paste'],
    ['data:text/plain;base64,AAAA', 'Nothing to Paste'],
    ['data:image/png;base64,', 'Nothing to Paste'],
    ['data:image/png;base64,?', 'Upload Failed'],
])('tells why %s is not pasted', async (content, title) => {
    expect([await paste(content), tray.getImages(), alerts]).toEqual([false, [], [expect.stringContaining(title)]]);
});

// A dot at the very start does not begin an extension, so '.hidden' is kept whole. A blank name is
// replaced by a generated one.
it('names every picture as a JPEG', () => {
    expect([' a.b.png ', '.hidden', ' '].map(withJpegExtension)).toEqual([
        'a.b.jpg',
        '.hidden.jpg',
        expect.stringMatching(/^image_\d+\.jpg$/),
    ]);
});
