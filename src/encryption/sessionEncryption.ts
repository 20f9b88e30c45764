import { type AgentState, readAgentState } from '@/wire/agentState';
import type { ApiMessage } from '@/wire/messages';
import { type Metadata, readMetadata } from '@/wire/metadata';
import { decodeBase64 } from './base64';
import type { DecryptedMessage } from './decryptedMessage';
import type { EncryptionCache } from './encryptionCache';
import type { Encryptor } from './encryptor';
import { LatestVersions } from './latestVersions';
import { OpenedRecords } from './openedRecords';
import { openText, sealText } from './sealedText';

/** The two records of a session as the relay lists them. */
interface SealedVersions {
    metadataVersion: number;
    metadata: string;
    agentStateVersion: number;
    agentState?: string | null;
}

/**
 * The last characters of a ciphertext. JavaScript engines copy such a short piece; a longer one would keep the whole
 * text in memory.
 */
const sealOf = (text: string) => text.slice(-12);
const isOther = (seal: string | undefined, text: string | null | undefined) =>
    seal !== undefined && seal !== sealOf(text ?? '');

/** Encrypts and decrypts everything that belongs to one session. Ciphertexts travel as standard base64. */
export class SessionEncryption {
    /**
     * The metadata with all its fields, also those that this app does not know. A change has to write them back
     * unchanged.
     */
    readonly openedMetadata = new OpenedRecords();
    /** The last characters of each decrypted version's ciphertext, which differ for any two ciphertexts. */
    private readonly metadataSeals = new LatestVersions<string>();
    private readonly agentStateSeals = new LatestVersions<string>();

    constructor(
        readonly sessionId: string,
        private readonly encryptor: Encryptor,
        private readonly cache: EncryptionCache,
    ) {}

    /**
     * Returns one message for each entry in the same order, and null for null. The content is null if it cannot be
     * decrypted.
     */
    async decryptMessages(messages: readonly (ApiMessage | null)[]): Promise<(DecryptedMessage | null)[]> {
        const results: (DecryptedMessage | null)[] = new Array(messages.length).fill(null);
        const waiting: { index: number; message: ApiMessage; envelope: Uint8Array }[] = [];
        messages.forEach((message, index) => {
            if (!message) return;
            const cached = this.cache.getCachedMessage(this.cacheKeyOf(message));
            if (cached) results[index] = cached;
            else if (message.content.t !== 'encrypted') results[index] = this.keep(message, null);
            else waiting.push({ index, message, envelope: decodeEnvelope(message.content.c) });
        });
        if (waiting.length > 0) {
            const contents = await this.encryptor.decrypt(waiting.map(({ envelope }) => envelope));
            waiting.forEach(({ index, message }, position) => {
                results[index] = this.keep(message, contents[position] ?? null);
            });
        }
        return results;
    }

    async decryptMessage(message: ApiMessage | null): Promise<DecryptedMessage | null> {
        const [decrypted] = await this.decryptMessages([message]);
        return decrypted ?? null;
    }

    encryptRawRecord(record: unknown): Promise<string> {
        return sealText(this.encryptor, record);
    }

    encryptRaw(value: unknown): Promise<string> {
        return sealText(this.encryptor, value);
    }

    /** Null for whatever cannot be read, and for false, 0 and the empty text. */
    async decryptRaw(text: string): Promise<unknown> {
        try {
            return (await openText(this.encryptor, text)) || null;
        } catch {
            return null;
        }
    }

    /**
     * Whether the record has another content for a version that was decrypted here before. Then the relay was restored
     * from a backup in between.
     */
    isReplacedBy(record: SealedVersions): boolean {
        const { metadataVersion, metadata, agentStateVersion, agentState } = record;
        return (
            isOther(this.metadataSeals.get(metadataVersion), metadata) ||
            isOther(this.agentStateSeals.get(agentStateVersion), agentState)
        );
    }

    /** What cannot be read is not remembered, so the next call tries again. */
    async decryptMetadata(version: number, text: string): Promise<Metadata | null> {
        const cached = this.cache.getCachedMetadata(this.sessionId, version);
        if (cached && this.openedMetadata.get(version) && !isOther(this.metadataSeals.get(version), text))
            return cached;
        const metadata = this.readMetadata(version, await openText(this.encryptor, text));
        if (metadata) this.metadataSeals.keep(version, sealOf(text));
        return metadata;
    }

    /** Reads metadata that is decrypted already. */
    readMetadata(version: number, opened: unknown): Metadata | null {
        const metadata = readMetadata(opened);
        if (!metadata) return null;
        this.openedMetadata.keep(version, opened, metadata);
        this.cache.setCachedMetadata(this.sessionId, version, metadata);
        return metadata;
    }

    async decryptAgentState(version: number, text: string | null | undefined): Promise<AgentState> {
        if (!text) return {};
        const cached = this.cache.getCachedAgentState(this.sessionId, version);
        if (cached && !isOther(this.agentStateSeals.get(version), text)) return cached;
        const state = readAgentState(await openText(this.encryptor, text));
        if (!state) return {};
        this.agentStateSeals.keep(version, sealOf(text));
        this.cache.setCachedAgentState(this.sessionId, version, state);
        return state;
    }

    encryptMetadata(metadata: unknown): Promise<string> {
        return sealText(this.encryptor, metadata);
    }

    encryptAgentState(agentState: unknown): Promise<string> {
        return sealText(this.encryptor, agentState);
    }

    /** Caches the message even if it could not be decrypted, so that it is not tried again with every page. */
    private keep(message: ApiMessage, content: unknown): DecryptedMessage {
        const record: DecryptedMessage = {
            id: message.id,
            seq: message.seq,
            localId: message.localId ?? null,
            content,
            createdAt: message.createdAt,
        };
        this.cache.setCachedMessage(this.cacheKeyOf(message), record);
        return record;
    }

    /**
     * Contains the session's id, because the relay chooses the message ids and must not bring one session's message
     * into another.
     */
    private cacheKeyOf({ id }: ApiMessage): string {
        return JSON.stringify([this.sessionId, id]);
    }
}

/**
 * Returns an empty envelope for text that is not base64. It cannot be decrypted, so a damaged message costs only itself
 * and not its page.
 */
function decodeEnvelope(text: string): Uint8Array {
    try {
        return decodeBase64(text);
    } catch {
        return new Uint8Array();
    }
}
