/*
 * Checks the app's own attachment code against a running relay: it asks for an upload target,
 * uploads a blob, downloads it and compares the bytes. One relay and one session serve all tests
 * here.
 */
import { randomBytes } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
    downloadEncryptedAttachment,
    requestAttachmentUpload,
    uploadEncryptedBlob,
} from '@/sync/relay/attachments/apiAttachments';
import { setServerUrl } from '@/sync/relay/serverConfig';
import type { Fault } from './relayTypes';
import type { Relay } from './startRelay';
import { startRelay } from './startRelay';
import { seal, TestPhone } from './testPhone';

let relay: Relay;
let phone: TestPhone;
let sessionId: string;

beforeAll(async () => {
    relay = await startRelay();
    // The app's functions take the server address from shared configuration, so it is set before
    // their first call and reset at the end.
    setServerUrl(relay.url);
    phone = await TestPhone.signIn(relay);
    sessionId = phone.account.sessions.create({ metadata: seal('{}'), dataEncryptionKey: null }).id;
});
afterAll(async () => {
    setServerUrl(null);
    await relay.close();
});

test.each<(Fault & { kind: 'transfer' })['change'] | undefined>([undefined, 'putSecondPort', 'formPost'])(
    'the app brings a sealed file to its place and fetches it again (%s)',
    async (change) => {
        // `times: 1` limits the changed transfer to one use, so it does not leak into later tests.
        if (change) relay.faults.set({ kind: 'transfer', at: '*', change, times: 1 });
        const blob = new Uint8Array(randomBytes(100_000));
        const target = await requestAttachmentUpload(phone, sessionId, 'a.png', blob.length);
        await uploadEncryptedBlob(target, blob, phone);
        const stored = await downloadEncryptedAttachment(phone, sessionId, target.ref);
        expect(Buffer.compare(stored, blob)).toBe(0);
    },
);

test('a file that is too large is refused before it travels', async () => {
    // 10,485,761 bytes, one more than the limit. Only the number is passed; no such file exists.
    const attempt = requestAttachmentUpload(phone, sessionId, 'a.png', 10 * 1024 * 1024 + 1);
    await expect(attempt).rejects.toThrow('Attachment too large (max 10MB)');
});
