import { random } from '@/platform/cryptography/random';
import { AsyncLock } from '@/utils/async/lock';
import { type AgentState, AgentStateSchema } from '@/wire/agentState';
import type { Metadata } from '@/wire/metadata';
import type { StoredMessage } from '../relay/relayTypes';
import type { Sessions } from '../relay/resources/sessions';
import type { RecordSeal } from './accountKeys';
import type { TranscriptRecord } from './agent/dialect';
import type { RecordFaults } from './recordFaults';

/**
 * What the relay stores of one session. The computer reads and writes it here, and this class takes care of encryption,
 * versions and order.
 */
export class SessionRecord {
    private agentState: AgentState = {};
    private readonly writing = new AsyncLock();
    /** The computer's clock. */
    now: () => number = Date.now;

    private constructor(
        readonly id: string,
        readonly seal: RecordSeal,
        private readonly relay: Sessions,
        private readonly faults: RecordFaults,
    ) {}

    static async create(
        relay: Sessions,
        faults: RecordFaults,
        seal: RecordSeal,
        metadata: Metadata,
        options: { id?: string; projectId?: string; createdAt?: number; active?: boolean } = {},
    ): Promise<SessionRecord> {
        const { id } = relay.create({
            metadata: await seal.seal(metadata),
            agentState: await seal.seal({}),
            dataEncryptionKey: faults.take('key') ? unopenableKey() : seal.dataEncryptionKey,
            ...options,
        });
        return new SessionRecord(id, seal, relay, faults);
    }

    /** Takes over a session that the relay has and this process does not know any more. */
    static async adopt(
        relay: Sessions,
        faults: RecordFaults,
        seal: RecordSeal,
        id: string,
    ): Promise<SessionRecord | null> {
        const entry = relay.get(id);
        if (!entry || !(await seal.open(entry.metadata))) return null;
        const record = new SessionRecord(id, seal, relay, faults);
        const state = AgentStateSchema.safeParse(entry.agentState ? await seal.open(entry.agentState) : {});
        if (state.success) record.agentState = state.data;
        return record;
    }

    get exists(): boolean {
        return this.relay.get(this.id) !== undefined;
    }

    get state(): Readonly<AgentState> {
        return this.agentState;
    }

    /** Reads the metadata from the relay each time, because phones write it too. */
    async metadata(): Promise<Metadata> {
        const entry = this.relay.get(this.id);
        if (!entry) throw new Error(`Session ${this.id} is gone`);
        return (await this.seal.open(entry.metadata)) as Metadata;
    }

    /** Applies `change` to the newest metadata, so that whatever phones have written stays: mode, model and draft. */
    async updateMetadata(change: (metadata: Metadata) => void): Promise<void> {
        const broken = this.faults.take('metadata');
        for (;;) {
            const version = this.relay.get(this.id)?.metadataVersion;
            const metadata: Partial<Metadata> = await this.metadata();
            change(metadata as Metadata);
            if (broken) delete metadata.host;
            const written = this.relay.writeMetadata(this.id, await this.seal.seal(metadata), version);
            if (written.result === 'success') return;
        }
    }

    /** Only the computer writes the agent state, so its own copy is the newest one. */
    async updateState(change: (state: AgentState) => void): Promise<void> {
        await this.writing.inLock(async () => {
            const next = structuredClone(this.agentState);
            change(next);
            this.agentState = next;
            const value = this.faults.take('state') ? { ...next, controlledByUser: 'perhaps' } : next;
            this.relay.writeAgentState(this.id, await this.seal.seal(value));
        });
    }

    /** `silent` fills a long history without telling the phones about every message. */
    async append(
        records: TranscriptRecord[],
        options: { silent?: boolean; createdAt?: (index: number) => number } = {},
    ): Promise<StoredMessage[]> {
        return this.writing.inLock(async () => {
            const written = this.faults.take('message') ? [{ role: 'agent', content: { type: 'riddle' } }] : records;
            const sealed = await this.seal.sealAll(written);
            const messages = sealed.map((content, index) => ({ content, createdAt: options.createdAt?.(index) }));
            return this.relay.append(this.id, messages, { silent: options.silent });
        });
    }

    async readTranscript(): Promise<{ message: StoredMessage; record: TranscriptRecord }[]> {
        const messages = this.relay.messages(this.id);
        const opened = await this.seal.openAll(messages.map((message) => message.content.c));
        return messages.flatMap((message, index) => {
            const record = opened[index];
            return record ? [{ message, record: record as TranscriptRecord }] : [];
        });
    }

    /** The user's last messages, to which no agent has replied yet. */
    async unanswered(): Promise<StoredMessage[]> {
        const transcript = await this.readTranscript();
        const answered = transcript.findLastIndex(({ record }) => !isFromPhone(record));
        return transcript.slice(answered + 1).map(({ message }) => message);
    }

    setActivity(active: boolean, thinking: boolean): void {
        if (this.exists) this.relay.setActivity(this.id, { active, thinking, at: this.now() });
    }
}

function isFromPhone({ role, content }: TranscriptRecord): boolean {
    return role === 'user' || (content as { data?: { role?: string } }).data?.role === 'user';
}

/** A data key with the right length and first byte, which nobody can decrypt. */
function unopenableKey(): string {
    return Buffer.from([0, ...random.bytes(104)]).toString('base64');
}
