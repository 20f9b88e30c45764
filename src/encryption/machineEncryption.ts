import { type MachineMetadata, MachineMetadataSchema } from '@/wire/storageTypes';
import type { EncryptionCache } from './encryptionCache';
import type { Encryptor } from './encryptor';
import { openText, sealText } from './sealedText';

/** Seals and opens everything that belongs to one computer. */
export class MachineEncryption {
    constructor(
        readonly machineId: string,
        private readonly encryptor: Encryptor,
        private readonly cache: EncryptionCache,
    ) {}

    async decryptMetadata(version: number, text: string): Promise<MachineMetadata | null> {
        const cached = this.cache.getCachedMachineMetadata(this.machineId, version);
        if (cached) return cached;
        try {
            const value = await openText(this.encryptor, text);
            if (!value) return null;
            const parsed = MachineMetadataSchema.safeParse(value);
            if (!parsed.success) {
                console.error('Failed to parse machine metadata:', parsed.error);
                return null;
            }
            this.cache.setCachedMachineMetadata(this.machineId, version, parsed.data);
            return parsed.data;
        } catch (error) {
            console.error('Failed to decrypt machine metadata:', error);
            return null;
        }
    }

    /** The state as the computer wrote it, not checked. A version that does not open is not tried again. */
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
