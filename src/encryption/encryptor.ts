import { concatBytes } from '@noble/hashes/utils.js';
import { importAesGcmKey } from '@/platform/cryptography/aesGcm';
import type { AesGcmKey } from '@/platform/cryptography/aesGcm.types';
import { parseLongJson } from '@/utils/strings/parseLongJson';
import { decryptAESGCMString, encryptAESGCMString } from './aes';
import { toJson } from './json';
import { decryptSecretBox, encryptSecretBox } from './libsodium';

/** Turns JSON values into envelopes and back, list to list in the same order. */
export interface Encryptor {
    encrypt(values: readonly unknown[]): Promise<Uint8Array[]>;
    /** Gives null for each envelope that cannot be decrypted. Never rejects. */
    decrypt(envelopes: readonly Uint8Array[]): Promise<unknown[]>;
}

/** Account envelopes: for records without a data key of their own. */
export class SecretBoxEncryption implements Encryptor {
    constructor(private readonly secretKey: Uint8Array) {}

    async encrypt(values: readonly unknown[]): Promise<Uint8Array[]> {
        return values.map((value) => encryptSecretBox(value, this.secretKey));
    }

    async decrypt(envelopes: readonly Uint8Array[]): Promise<unknown[]> {
        return envelopes.map((envelope) => decryptSecretBox(envelope, this.secretKey));
    }
}

const FORMAT_VERSION = 0;

/** Data-key envelopes: a version byte, then the AES-256-GCM output. */
export class AES256Encryption implements Encryptor {
    private key: Promise<AesGcmKey> | null = null;

    constructor(private readonly secretKey: Uint8Array) {}

    async encrypt(values: readonly unknown[]): Promise<Uint8Array[]> {
        const key = await this.importKey();
        const envelopes: Uint8Array[] = [];
        for (const value of values) {
            envelopes.push(concatBytes(Uint8Array.of(FORMAT_VERSION), await encryptAESGCMString(toJson(value), key)));
        }
        return envelopes;
    }

    decrypt(envelopes: readonly Uint8Array[]): Promise<unknown[]> {
        return Promise.all(envelopes.map((envelope) => this.open(envelope)));
    }

    private async open(envelope: Uint8Array): Promise<unknown> {
        if (envelope[0] !== FORMAT_VERSION) return null;
        try {
            const text = await decryptAESGCMString(envelope.subarray(1), await this.importKey());
            return text === '' ? null : parseLongJson(text);
        } catch {
            return null;
        }
    }

    /**
     * Imports the key once, on first use: a list of a thousand sessions creates as many encryptors, of which few ever
     * decrypt anything.
     */
    private importKey(): Promise<AesGcmKey> {
        this.key ??= importAesGcmKey(this.secretKey);
        return this.key;
    }
}
