/*
 * Checks that a picture that cannot be had gives null and a log entry with the reason, and that
 * only content with pixels comes back as a data address. The session and the download are mocked,
 * while encryption and decryption are real. The mocked session reads `account`, so each test fills
 * it before the call.
 */
import { expect, test, vi } from 'vitest';
import { encryptBlob } from '@/encryption/blob';
import { downloadEncryptedAttachment } from '@/sync/relay/attachments/apiAttachments';
import { loadAttachmentDataUri } from './loadAttachmentDataUri';

/**
 * `vi.mock` is moved above the imports. Hoisting `account` as well makes it exist by the time the
 * factory runs.
 */
const account = vi.hoisted(() => ({ credentials: null as object | null, key: null as Uint8Array | null }));
vi.mock('@/sync/sync', () => ({
    sync: { getCredentials: () => account.credentials, encryption: { getSessionBlobKey: () => account.key } },
}));
vi.mock('@/sync/relay/attachments/apiAttachments');

// The last column counts downloads. Credentials and key are checked first, so only the last case
// gets that far.
test.each([
    ['nobody is signed in', { credentials: null }, /load failed:.*no-credentials/s, 0],
    ['the session has no key', { key: null }, /load failed:.*missing-blob-key/s, 0],
    ['its key is too short', { key: new Uint8Array(16) }, /load failed:.*"16".*invalid-blob-key-length/s, 0],
    ['the download fails', {}, /download failed:.*blob-download/s, 1],
])('there is no picture when %s, and the log says so without a secret', async (_, state, logged, downloads) => {
    // The state of the row comes last and overrides a complete account, so just the named part is
    // missing or wrong.
    Object.assign(account, { credentials: { token: 't', secret: 's' }, key: new Uint8Array(32) }, state);
    const download = vi.mocked(downloadEncryptedAttachment).mockReset();
    // The message holds a signature in its address, which the log must not repeat.
    download.mockRejectedValue(new Error('GET https://files.example/a?signature=SECRET failed'));
    const warn = vi.spyOn(console, 'warn').mockClear();

    expect(await loadAttachmentDataUri('session', 'ref')).toBeNull();
    expect(download).toHaveBeenCalledTimes(downloads);
    const log = JSON.stringify(warn.mock.calls);
    expect(log).toMatch(logged);
    expect(log).not.toContain('SECRET');
});

// `<svg/>` has no known start, so it is labelled as PNG, and the check of the finished address
// then turns it down.
test.each([
    ['a picture', '\x89PNG\r\n\x1A\n', 'data:image/png;base64,iVBORw0KGgo='],
    ['a drawing that the phone would look for under every type', '<svg/>', null],
])('an attachment that holds %s', async (_, content, uri) => {
    const key = new Uint8Array(32);
    Object.assign(account, { credentials: { token: 't', secret: 's' }, key });
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    vi.mocked(downloadEncryptedAttachment).mockResolvedValue(encryptBlob(Buffer.from(content, 'latin1'), key));
    expect(await loadAttachmentDataUri('session', 'ref')).toBe(uri);
});
