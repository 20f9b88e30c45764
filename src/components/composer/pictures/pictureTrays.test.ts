/*
 * Runs the picture trays through two starts of the app, with the device's storage replaced by
 * plain objects. The first start fills the tray of `s1` and removes one picture. The second loads
 * the module anew and looks at the trays of `s1` and `s2`. `device` belongs to the test and not to
 * a reloaded module, so it outlives the restart.
 */
import { expect, it, vi } from 'vitest';
import type { ImagePickerItem } from '@/sync/outgoing';

/**
 * Vitest moves `vi.mock` above the imports, and `vi.hoisted` makes this object exist by then.
 */
const device = vi.hoisted(() => ({ pictures: {} }));
vi.mock('@/sync/storage/persistence', async (readModule) => ({
    ...(await readModule<object>()),
    loadChosenPictures: () => device.pictures,
    saveChosenPictures: (pictures: object) => {
        device.pictures = pictures;
    },
}));
// A file with `emptied` in its address measures 0 bytes. Others measure 3, which matches the
// `size` that `picture` fills in.
vi.mock('@/platform/storage/files', () => ({
    files: { size: async (address: string) => (address.includes('emptied') ? 0 : 3) },
}));

/** Loads the module anew, as after the phone has ended the app. */
const startApp = () => {
    // Without this, the second import would return the cached module, whose `trays` map is still
    // filled.
    vi.resetModules();
    return import('./pictureTrays');
};
const picture = (id: string, more: Partial<ImagePickerItem> = {}): ImagePickerItem => ({
    ...{ id, uri: `file:///cache/${id}.jpg`, name: `${id}.jpg`, size: 3, width: 1, height: 1, mimeType: 'image/jpeg' },
    ...more,
});

it('has the pictures of a composer again after the end of the app, unless they were sent or their files are gone', async () => {
    const before = (await startApp()).pictureTrayOf('s1');
    const uploaded = picture('uploaded', { uri: 'data:long', stored: { sessionId: 's1', ref: 'r' } });
    before.addImages([picture('kept'), picture('sent'), picture('emptied'), uploaded]);
    before.removeImage('sent');

    const { pictureTrayOf } = await startApp();
    const [after, other] = [pictureTrayOf('s1'), pictureTrayOf('s2')];
    await expect.poll(() => after.getImages()).toEqual([picture('kept'), { ...uploaded, uri: '' }]);
    expect(other.getImages()).toEqual([]);
    after.clearImages();
    expect(device.pictures).toEqual({});
});
