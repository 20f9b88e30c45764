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
    /** Null in place of each envelope that does not open. Never fails as a whole. */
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

    /** Once, on first use: a list of a thousand sessions makes as many encryptors, of which few ever open anything. */
    private importKey(): Promise<AesGcmKey> {
        this.key ??= importAesGcmKey(this.secretKey);
        return this.key;
    }
}
