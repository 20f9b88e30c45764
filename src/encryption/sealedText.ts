import { decodeBase64, encodeBase64 } from './base64';
import type { Encryptor } from './encryptor';

/** The value's envelope in standard base64, as the relay's JSON carries it. */
export async function sealText(encryptor: Encryptor, value: unknown): Promise<string> {
    const [envelope] = await encryptor.encrypt([value]);
    return encodeBase64(envelope!);
}

/** Null if the envelope cannot be decrypted. Rejects text that is not base64. */
export async function openText(encryptor: Encryptor, text: string): Promise<unknown> {
    const [value] = await encryptor.decrypt([decodeBase64(text)]);
    return value;
}
