/*
 * Stands in for the phone's native cryptography with libsodium and Node's crypto, so the results
 * are real ones. Inputs are unwrapped, passed to the library, and the answers are copied out
 * through toPhone, which each caller supplies for its own JavaScript world.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import sodium from 'libsodium-wrappers';

type Input = string | ArrayBuffer;
/** Copies bytes into the phone's JavaScript world, where `instanceof` would not recognise objects of this one. */
export type ToPhone = (bytes: Uint8Array) => Uint8Array<ArrayBuffer>;

/** The real library, with buffers in place of byte arrays. */
export function playSodium(toPhone: ToPhone): Record<string, unknown> {
    const bytes = (value: Input) => (typeof value === 'string' ? value : new Uint8Array(value));
    // Takes the buffer of the copy, because the one behind a view can be longer than the view
    // itself.
    const buffer = (value: Uint8Array) => toPhone(value).buffer;
    const call = (name: string, inputs: Input[]) =>
        (sodium as unknown as Record<string, (...values: unknown[]) => never>)[name]!(...inputs.map(bytes));
    const pair = ({ publicKey, privateKey }: { publicKey: Uint8Array; privateKey: Uint8Array }) => ({
        publicKey: buffer(publicKey),
        secretKey: buffer(privateKey),
    });
    // Builds the functions by name: box_easy becomes jsi_crypto_box_easy, which calls
    // crypto_box_easy and passes the answer through read. A name that libsodium lacks fails only
    // when it is called.
    const each = (names: string[], read: (answer: never) => unknown) =>
        Object.fromEntries(
            names.map((name) => [`jsi_crypto_${name}`, (...inputs: Input[]) => read(call(`crypto_${name}`, inputs))]),
        );
    return {
        jsi_to_base64: (value: Input, variant: number) => sodium.to_base64(bytes(value), variant),
        jsi_from_base64_to_arraybuffer: (text: string, variant: number) => buffer(sodium.from_base64(text, variant)),
        ...each(['box_keypair', 'box_seed_keypair', 'sign_seed_keypair'], pair),
        ...each(['box_easy', 'box_open_easy', 'secretbox_easy', 'secretbox_open_easy', 'sign_detached'], buffer),
    };
}

const NONCE = 12;
const TAG = 16;

export function playAes(toPhone: ToPhone): object {
    // Serves as key and as sealed data alike, since both merely hold bytes.
    class Held {
        constructor(readonly bytes: Uint8Array) {}
        static import = async (bytes: Uint8Array) => new Held(bytes);
        static fromCombined = (bytes: Uint8Array) => new Held(bytes);
        combined = async () => toPhone(this.bytes);
    }
    return {
        EncryptionKey: Held,
        SealedData: Held,
        encryptAsync: async (plain: Uint8Array, key: Held) => {
            const nonce = randomBytes(NONCE);
            const cipher = createCipheriv('aes-256-gcm', key.bytes, nonce);
            // The order is nonce, encrypted text, tag, and decryptAsync cuts at the same places.
            // Five plain bytes give 12 + 5 + 16 = 33.
            return new Held(Buffer.concat([nonce, cipher.update(plain), cipher.final(), cipher.getAuthTag()]));
        },
        decryptAsync: async ({ bytes }: Held, key: Held) => {
            const cipher = createDecipheriv('aes-256-gcm', key.bytes, bytes.subarray(0, NONCE));
            cipher.setAuthTag(bytes.subarray(-TAG));
            // final() throws if the tag does not fit, so changed data or a wrong key rejects and
            // yields no text.
            return toPhone(Buffer.concat([cipher.update(bytes.subarray(NONCE, -TAG)), cipher.final()]));
        },
    };
}
