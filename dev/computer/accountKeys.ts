import { BLOB_KEY_LABEL } from '@/constants/protocol';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { deriveKey } from '@/encryption/deriveKey';
import { Encryption } from '@/encryption/encryption';
import { AES256Encryption, type Encryptor } from '@/encryption/encryptor';
import { encryptBox } from '@/encryption/libsodium';
import { sealText } from '@/encryption/sealedText';
import { random } from '@/platform/cryptography/random';
import type { Base64, Sealed } from '../relay/relayTypes';

/** Seals and opens the values of one record: a session, a machine, a project, an artifact. */
export class RecordSeal {
    constructor(
        private readonly encryptor: Encryptor,
        /**
         * The record's data key, encrypted for the account. Null if the record is encrypted with the account secret
         * itself.
         */
        readonly dataEncryptionKey: Base64 | null,
        readonly blobKey: Uint8Array,
    ) {}

    seal(value: unknown): Promise<Sealed> {
        return sealText(this.encryptor, value);
    }

    async sealAll(values: unknown[]): Promise<Sealed[]> {
        return (await this.encryptor.encrypt(values)).map((envelope) => encodeBase64(envelope));
    }

    /** Null if the value cannot be decrypted. */
    async open(sealed: Sealed): Promise<unknown> {
        return (await this.openAll([sealed]))[0] ?? null;
    }

    async openAll(sealed: Sealed[]): Promise<unknown[]> {
        return this.encryptor.decrypt(sealed.map((text) => decodeBase64(text)));
    }
}

/**
 * The keys that a computer received when it was paired with the account. With the content key it can write records for
 * the account's devices. To read records that others have written, it also needs the account secret.
 */
export class AccountKeys {
    private constructor(
        readonly contentKey: Uint8Array,
        private readonly holder: { secret: Uint8Array; encryption: Encryption } | null,
        /** Whether the computer encrypts its records with the account secret itself, as old computers do. */
        private readonly legacy: boolean,
    ) {}

    static ofContentKey(contentKey: Uint8Array): AccountKeys {
        return new AccountKeys(contentKey, null, false);
    }

    static async ofSecret(secret: Uint8Array, { legacy }: { legacy: boolean }): Promise<AccountKeys> {
        const encryption = await Encryption.create(secret);
        return new AccountKeys(encryption.contentDataKey, { secret, encryption }, legacy);
    }

    get knowsSecret(): boolean {
        return this.holder !== null;
    }

    /** For settings, and whatever else needs the account secret. */
    get account(): Encryption {
        return this.requireSecret().encryption;
    }

    get secret(): Uint8Array {
        return this.requireSecret().secret;
    }

    newSeal(): RecordSeal {
        return this.legacy ? this.accountSeal() : this.sealOfDataKey(random.bytes(32));
    }

    sealOfDataKey(dataKey: Uint8Array): RecordSeal {
        const wrapped = new Uint8Array([0, ...encryptBox(dataKey, this.contentKey)]);
        const blobKey = deriveKey(dataKey, BLOB_KEY_LABEL, ['session']);
        return new RecordSeal(new AES256Encryption(dataKey), encodeBase64(wrapped), blobKey);
    }

    accountSeal(): RecordSeal {
        return new RecordSeal(this.account.legacyEncryption, null, this.account.masterBlobKey);
    }

    /** The seal of a record that somebody else made. Null if the record's data key cannot be decrypted. */
    async sealOf(record: { dataEncryptionKey: Base64 | null }): Promise<RecordSeal | null> {
        if (!record.dataEncryptionKey) return this.accountSeal();
        const dataKey = await this.account.decryptEncryptionKey(record.dataEncryptionKey);
        return dataKey && this.sealOfDataKey(dataKey);
    }

    private requireSecret() {
        if (!this.holder) {
            throw new Error('This needs the account secret: pair with "legacy" or start with the test account');
        }
        return this.holder;
    }
}
