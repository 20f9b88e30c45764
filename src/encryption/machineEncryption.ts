import { type MachineMetadata, readMachineMetadata } from '@/wire/metadata';
import type { EncryptionCache } from './encryptionCache';
import type { Encryptor } from './encryptor';
import { OpenedRecords } from './openedRecords';
import { openText, sealText } from './sealedText';

/** Encrypts and decrypts everything that belongs to one computer. */
export class MachineEncryption {
    /**
     * The metadata with all its fields, also those that this app does not know. A change has to write them back
     * unchanged.
     */
    readonly openedMetadata = new OpenedRecords();

    constructor(
        readonly machineId: string,
        private readonly encryptor: Encryptor,
        private readonly cache: EncryptionCache,
    ) {}

    async decryptMetadata(version: number, text: string): Promise<MachineMetadata | null> {
        const cached = this.cache.getCachedMachineMetadata(this.machineId, version);
        if (cached && this.openedMetadata.get(version)) return cached;
        try {
            const value = await openText(this.encryptor, text);
            return value ? this.readMetadata(version, value) : null;
        } catch (error) {
            console.error('Failed to decrypt machine metadata:', error);
            return null;
        }
    }

    /** Reads metadata that is decrypted already. */
    readMetadata(version: number, opened: unknown): MachineMetadata | null {
        const metadata = readMachineMetadata(opened);
        if (!metadata.success) {
            console.error('Failed to parse machine metadata:', metadata.error);
            return null;
        }
        this.openedMetadata.keep(version, opened, metadata.data);
        this.cache.setCachedMachineMetadata(this.machineId, version, metadata.data);
        return metadata.data;
    }

    /** The state as the computer wrote it, not checked. A version that cannot be decrypted is not tried again. */
    async decryptDaemonState(version: number, text: string | null | undefined): Promise<unknown> {
        if (!text) return null;
        const cached = this.cache.getCachedDaemonState(this.machineId, version);
        if (cached !== undefined) return cached;
        let state: unknown = null;
        try {
            state = (await openText(this.encryptor, text)) || null;
        } catch (error) {
            console.error('Failed to decrypt daemon state:', error);
        }
        this.cache.setCachedDaemonState(this.machineId, version, state);
        return state;
    }

    encryptRaw(value: unknown): Promise<string> {
        return sealText(this.encryptor, value);
    }

    /** Null for whatever cannot be read, and for false, 0 and the empty text. */
    async decryptRaw(text: string): Promise<unknown> {
        try {
            return (await openText(this.encryptor, text)) || null;
        } catch (error) {
            console.error('Failed to decrypt raw data:', error);
            return null;
        }
    }

    encryptMetadata(metadata: unknown): Promise<string> {
        return sealText(this.encryptor, metadata);
    }

    encryptDaemonState(daemonState: unknown): Promise<string> {
        return sealText(this.encryptor, daemonState);
    }
}
