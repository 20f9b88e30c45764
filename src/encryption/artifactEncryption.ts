/*
 * Seals an artifact's header and body as two separate texts under one data key, so that either can
 * be opened without the other. Reading never rejects for unreadable content: it gives null, and a
 * field of the wrong type may become null by itself. Sealing has no such net, so its failures
 * reach the caller.
 */
import { random } from '@/platform/cryptography/random';
import { isFields } from '@/utils/values/fields';
import { AES256Encryption } from './encryptor';
import { openText, sealText } from './sealedText';

export interface ArtifactHeader {
    title: string | null;
    sessions?: string[];
    draft?: boolean;
}

interface ArtifactBody {
    body: string | null;
}

/** Seals the two parts of an artifact under its own data key. */
export class ArtifactEncryption {
    private readonly encryptor: AES256Encryption;

    constructor(dataKey: Uint8Array) {
        this.encryptor = new AES256Encryption(dataKey);
    }

    static generateDataEncryptionKey(): Uint8Array {
        // 32 bytes are the 256 bits of an AES-256 key. Each call makes a new key and nothing here
        // keeps it, so the caller must store it to open the artifact later.
        return random.bytes(32);
    }

    encryptHeader(header: ArtifactHeader): Promise<string> {
        return sealText(this.encryptor, header);
    }

    async decryptHeader(text: string): Promise<ArtifactHeader | null> {
        try {
            const header = await openText(this.encryptor, text);
            // Also catches the null that a wrong key yields, which therefore is not logged.
            if (!isFields(header)) return null;
            return {
                title: typeof header.title === 'string' ? header.title : null,
                sessions: header.sessions as ArtifactHeader['sessions'],
                draft: header.draft as ArtifactHeader['draft'],
            };
        } catch (error) {
            console.error('Failed to decrypt artifact header:', error);
            return null;
        }
    }

    encryptBody(body: ArtifactBody): Promise<string> {
        return sealText(this.encryptor, body);
    }

    async decryptBody(text: string): Promise<ArtifactBody | null> {
        try {
            const record = await openText(this.encryptor, text);
            if (!isFields(record)) return null;
            // A missing body and one that is not a string both read as null inside the record,
            // whereas an unreadable text gives null instead of the record.
            return { body: typeof record.body === 'string' ? record.body : null };
        } catch (error) {
            console.error('Failed to decrypt artifact body:', error);
            return null;
        }
    }
}
