/*
 * Runs the phone's `clearShownContent` against three mocked libraries that share one record of
 * files, pictures and notices, and then compares the whole record.
 */
import { expect, it, vi } from 'vitest';

/**
 * Vitest moves `vi.mock` above the other code, so what the factories use must be hoisted as well.
 */
const phone = vi.hoisted(() => ({ files: new Set<string>(), pictures: 1, notices: 1 }));

vi.mock('expo-file-system', () => {
    class Entry {
        constructor(readonly name: string) {}
        delete = () => void phone.files.delete(this.name);
    }
    class File extends Entry {}
    // A dot in the name makes a `File`, which the tested code tells from a folder by `instanceof`.
    // The copy keeps the loop steady while entries are deleted.
    const list = () => [...phone.files].map((name) => (name.includes('.') ? new File(name) : new Entry(name)));
    return { File, Paths: { cache: { list } } };
});
vi.mock('expo-image', () => ({
    Image: {
        clearDiskCache: async () => {
            phone.pictures = 0;
        },
    },
}));
vi.mock('expo-notifications', () => ({
    dismissAllNotificationsAsync: async () => {
        phone.notices = 0;
    },
}));

it('takes what shows of an account from the disk and from the lock screen', async () => {
    // With ".ts" it is the phone's file. Otherwise tests get the browser's.
    const { clearShownContent } = await import('./shownContent.ts');
    // A loose file, a folder of chosen content and a foreign folder: only the last may stay.
    phone.files = new Set(['clip.ogg', 'ImagePicker', 'of-a-library']);
    await clearShownContent();
    expect(phone).toEqual({ files: new Set(['of-a-library']), pictures: 0, notices: 0 });
});
