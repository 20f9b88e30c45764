import { concatBytes } from '@noble/hashes/utils.js';
import { ANALYTICS_KEY_LABEL, BLOB_KEY_LABEL, CONTENT_KEY_LABEL } from '@/constants/protocol';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import type { KeyPair } from '@/platform/cryptography/sodium.types';
import { decodeBase64 } from './base64';
import { deriveKey } from './deriveKey';
import { EncryptionCache } from './encryptionCache';
import { AES256Encryption, type Encryptor, SecretBoxEncryption } from './encryptor';
import { encodeHex } from './hex';
import { decryptBox, encryptBox } from './libsodium';
import { MachineEncryption } from './machineEncryption';
import { openText, sealText } from './sealedText';
import { SessionEncryption } from './sessionEncryption';

const WRAPPED_KEY_VERSION = 0;

/** Ids with the data keys of their records, or null for records that are sealed with the account secret. */
type DataKeys = Iterable<readonly [id: string, dataKey: Uint8Array | null]>;

/** All keys of the signed-in account: derives them from its 32-byte secret and hands each record its encryptor. */
export class Encryption {
    /** Identifies the account in anonymous analytics. */
    readonly anonID: string;
    readonly contentKeyPair: KeyPair;
    /** The public key with which new data keys are encrypted. A computer receives it when it is paired. */
    readonly contentDataKey: Uint8Array;
    readonly legacyEncryption: SecretBoxEncryption;
    readonly masterBlobKey: Uint8Array;
    readonly cache = new EncryptionCache();

    private readonly sessionEncryptions = new Map<string, SessionEncryption>();
    private readonly sessionBlobKeys = new Map<string, Uint8Array>();
    private readonly sessionDataKeys = new Map<string, Uint8Array>();
    private readonly machineEncryptions = new Map<string, MachineEncryption>();

    private constructor(secret: Uint8Array) {
        this.contentKeyPair = sodium.boxKeyPairFromSeed(deriveKey(secret, CONTENT_KEY_LABEL, ['content']));
        this.contentDataKey = this.contentKeyPair.publicKey;
        this.anonID = encodeHex(deriveKey(secret, ANALYTICS_KEY_LABEL, ['analytics', 'id'])).slice(0, 16);
        this.masterBlobKey = deriveKey(secret, BLOB_KEY_LABEL, ['master']);
        this.legacyEncryption = new SecretBoxEncryption(secret);
    }

    static async create(secret: Uint8Array): Promise<Encryption> {
        await sodium.ready;
        return new Encryption(secret);
    }

    async openEncryption(dataKey: Uint8Array | null): Promise<Encryptor> {
        return this.encryptorFor(dataKey);
    }

    /** The first registration of an id stands until it is removed, whatever key a later call brings. */
    async initializeSessions(sessions: DataKeys): Promise<void> {
        for (const [id, dataKey] of sessions) {
            if (this.sessionEncryptions.has(id)) continue;
            this.sessionEncryptions.set(id, new SessionEncryption(id, this.encryptorFor(dataKey), this.cache));
            if (dataKey) this.sessionDataKeys.set(id, dataKey);
        }
    }

    getSessionEncryption(sessionId: string): SessionEncryption | null {
        return this.sessionEncryptions.get(sessionId) ?? null;
    }

    removeSessionEncryption(sessionId: string): void {
        this.sessionEncryptions.delete(sessionId);
        this.sessionBlobKeys.delete(sessionId);
        this.sessionDataKeys.delete(sessionId);
        this.cache.clearSessionCache(sessionId);
    }

    getSessionDataKey(sessionId: string): Uint8Array | null {
        return this.sessionDataKeys.get(sessionId) ?? null;
    }

    /** Derived on first use: a derivation takes a phone about a millisecond, and lists hold a thousand sessions. */
    getSessionBlobKey(sessionId: string): Uint8Array | null {
        if (!this.sessionEncryptions.has(sessionId)) return null;
        let blobKey = this.sessionBlobKeys.get(sessionId);
        if (!blobKey) {
            blobKey = this.blobKeyFor(this.getSessionDataKey(sessionId));
            this.sessionBlobKeys.set(sessionId, blobKey);
        }
        return blobKey;
    }

    async getProjectBlobKey(dataKey: Uint8Array | null): Promise<Uint8Array> {
        return this.blobKeyFor(dataKey);
    }

    /** As for sessions, the first registration stands. */
    async initializeMachines(machines: DataKeys): Promise<void> {
        for (const [id, dataKey] of machines) {
            if (this.machineEncryptions.has(id)) continue;
            this.machineEncryptions.set(id, new MachineEncryption(id, this.encryptorFor(dataKey), this.cache));
        }
    }

    getMachineEncryption(machineId: string): MachineEncryption | null {
        return this.machineEncryptions.get(machineId) ?? null;
    }

    removeMachineEncryption(machineId: string): void {
        this.machineEncryptions.delete(machineId);
        this.cache.clearMachineCache(machineId);
    }

    /** Encrypts what belongs to the account itself, such as its settings. */
    encryptRaw(value: unknown): Promise<string> {
        return sealText(this.legacyEncryption, value);
    }

    /** Null for whatever cannot be read, and for false, 0 and the empty text. */
    async decryptRaw(text: string): Promise<unknown> {
        try {
            return (await openText(this.legacyEncryption, text)) || null;
        } catch {
            return null;
        }
    }

    /** Decrypts a data key that was encrypted for this account, given in standard base64. */
    async decryptEncryptionKey(text: string): Promise<Uint8Array | null> {
        try {
            const wrapped = decodeBase64(text);
            if (wrapped[0] !== WRAPPED_KEY_VERSION) return null;
            return decryptBox(wrapped.subarray(1), this.contentKeyPair.privateKey);
        } catch (error) {
            console.error('decryptEncryptionKey failed:', error);
            return null;
        }
    }

    /** Encrypts a data key for this account: a version byte, then a box envelope. */
    async encryptEncryptionKey(dataKey: Uint8Array): Promise<Uint8Array> {
        return concatBytes(Uint8Array.of(WRAPPED_KEY_VERSION), encryptBox(dataKey, this.contentDataKey));
    }

    generateId(): string {
        return random.uuid();
    }

    private encryptorFor(dataKey: Uint8Array | null): Encryptor {
        return dataKey ? new AES256Encryption(dataKey) : this.legacyEncryption;
    }

    private blobKeyFor(dataKey: Uint8Array | null): Uint8Array {
        return dataKey ? deriveKey(dataKey, BLOB_KEY_LABEL, ['session']) : this.masterBlobKey;
    }
}
