/*
 * Times the encryption code in three ways: a page of messages opened through `SessionEncryption`
 * against the same steps done by hand, a base64 round trip, and writes into a cache that was
 * filled beforehand. The first gives a ratio of two times from the same machine, the other two
 * give milliseconds. The page, the file and the full cache are prepared outside the timed
 * callbacks, so their cost stays out of the figures.
 */
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { EncryptionCache } from '@/encryption/encryptionCache';
import { AES256Encryption } from '@/encryption/encryptor';
import { SessionEncryption } from '@/encryption/sessionEncryption';
import { decodeUTF8 } from '@/encryption/text';
import { importAesGcmKey } from '@/platform/cryptography/aesGcm';
import { random } from '@/platform/cryptography/random';
import type { ApiMessage } from '@/wire/messages';
import { type Measurement, medianMilliseconds } from './measure';

const MESSAGES = 100;
const FILE_BYTES = 10 * 1024 * 1024;

/**
 * How many times longer `SessionEncryption` takes for a page of messages than the bare steps do: base64, AES-GCM,
 * UTF-8, JSON.
 */
async function pageAgainstPrimitives(): Promise<number> {
    const dataKey = random.bytes(32);
    const encryptor = new AES256Encryption(dataKey);
    const writer = new SessionEncryption('s', encryptor, new EncryptionCache());
    // The sentence has 45 characters with its last space, so 45 repeats make 2,025 characters, the
    // 2 KB in the measurement's name.
    const text = 'The quick brown fox jumps over the lazy dog. '.repeat(45);
    const page: ApiMessage[] = [];
    for (let seq = 1; seq <= MESSAGES; seq++) {
        const c = await writer.encryptRawRecord({ role: 'user', content: { type: 'text', text } });
        page.push({ id: `m${seq}`, seq, localId: null, content: { t: 'encrypted', c }, createdAt: 0, updatedAt: 0 });
    }

    const key = await importAesGcmKey(dataKey);
    const openBare = async (message: ApiMessage) => {
        // The first byte of the decoded content is not part of what `key.open` takes, so it is cut
        // off here.
        const sealed = decodeBase64(message.content.c).subarray(1);
        return JSON.parse(decodeUTF8(await key.open(sealed)));
    };
    // Starts with an empty cache in each run. With a shared one, messages kept from an earlier run
    // could be returned without being decrypted, and the ratio would come out too low.
    const openPage = () => new SessionEncryption('s', encryptor, new EncryptionCache()).decryptMessages(page);

    // Both sides take turns, and the fastest run of each counts. Otherwise other work on the machine might slow down
    // only one of them.
    let bare = Number.POSITIVE_INFINITY;
    let whole = Number.POSITIVE_INFINITY;
    for (let turn = 0; turn < 400; turn++) {
        bare = Math.min(bare, await medianMilliseconds(() => Promise.all(page.map(openBare)), 1, 0));
        whole = Math.min(whole, await medianMilliseconds(openPage, 1, 0));
    }
    // A page that takes 12 ms against 10 ms for the bare steps gives 1.2.
    return whole / bare;
}

function fillCache(cache: EncryptionCache, prefix: string, count: number): void {
    for (let index = 0; index < count; index++) {
        const id = prefix + index;
        cache.setCachedMessage(id, { id, seq: index, localId: null, content: null, createdAt: 0 });
    }
}

export const measurements: Measurement[] = [
    {
        name: 'open 100 messages of 2 KB, against the bare primitives',
        limit: 1.5,
        unit: 'times',
        measure: pageAgainstPrimitives,
    },
    {
        name: 'base64 of 10 MB, written and read',
        limit: 400,
        unit: 'ms',
        measure: () => {
            const file = random.bytes(FILE_BYTES);
            return medianMilliseconds(() => decodeBase64(encodeBase64(file)));
        },
    },
    {
        name: '10,000 writes into a full decryption cache',
        limit: 100,
        unit: 'ms',
        measure: () => {
            const cache = new EncryptionCache();
            fillCache(cache, 'old', 1000);
            let round = 0;
            // The prefixes `0-`, `1-` and so on keep the ids of the runs apart, so no run writes
            // an id that an earlier one has used.
            return medianMilliseconds(() => fillCache(cache, `${round++}-`, 10_000));
        },
    },
];
