/*
 * Drives a started computer from the client's end of the relay. `start` connects one socket client
 * and one `Encryption`, which all later calls share. `Encryption` hands out a cipher for a session
 * only once that session's key has been loaded, so `callSession`, `send`, `writeMetadata` and
 * `transcript` first go through `session`, which fetches the row from the relay and unwraps its
 * key. `callMachine` does the same for the machine's key. At the end, `close` takes down both the
 * client and the local relay.
 */
import { Encryption } from '@/encryption/encryption';
import { SocketClient } from '@/sync/relay/socket/socketClient';
import { type AgentState, AgentStateSchema } from '@/wire/agentState';
import type { Metadata } from '@/wire/metadata';
import type { SessionEntry } from '../relay/relayTypes';
import { type Local, type LocalOptions, startLocal } from '../startLocal';
import type { TranscriptRecord } from './agent/dialect';
import { testAccountSecret } from './testAccount';

/**
 * Plays the app in tests of the simulated computer, with the app's own encryption and socket. It knows only what the
 * relay gives it. The computer works without pauses.
 */
export class AppPhone {
    private constructor(
        readonly local: Local,
        private readonly encryption: Encryption,
        private readonly client: SocketClient,
    ) {}

    static async start(options: LocalOptions = {}): Promise<AppPhone> {
        // The caller's options are spread last and win over these defaults. The token below comes
        // from the test account, so an override has to keep that account on.
        const local = await startLocal({ tempo: 0, seed: 7, testAccount: true, ...options });
        const encryption = await Encryption.create(testAccountSecret());
        const client = new SocketClient();
        client.initialize({ endpoint: local.relay.url, token: local.testAccount!.account.token }, encryption);
        return new AppPhone(local, encryption, client);
    }

    async callSession<Answer = Record<string, unknown>>(id: string, name: string, params: unknown): Promise<Answer> {
        // Called for its side effect of loading the session's key. It also throws for an unknown
        // id before anything is sent.
        await this.session(id);
        // The `!` only quiets the type checker: an answer of null reaches the test as null.
        return (await this.client.sessionRPC<Answer>(id, name, params))!;
    }

    async callMachine<Answer = Record<string, unknown>>(name: string, params: unknown): Promise<Answer> {
        const machines = (await this.get('/v1/machines')) as { id: string; dataEncryptionKey: string }[];
        // Takes the last machine in the relay's list. With an empty list the destructuring throws.
        const { id, dataEncryptionKey } = machines.at(-1)!;
        // The machine may have been paired again since the last call, with another key.
        this.encryption.removeMachineEncryption(id);
        await this.encryption.initializeMachines([[id, await this.encryption.decryptEncryptionKey(dataEncryptionKey)]]);
        return (await this.client.machineRPC<Answer>(id, name, params))!;
    }

    async send(id: string, text: string, meta: Record<string, unknown> = {}): Promise<void> {
        await this.session(id);
        // `meta` is spread after `sentFrom`, so a test can pose as another client.
        const record = { role: 'user', content: { type: 'text', text }, meta: { sentFrom: 'android', ...meta } };
        const content = await this.encryption.getSessionEncryption(id)!.encryptRaw(record);
        const body = JSON.stringify({ messages: [{ localId: this.encryption.generateId(), content }] });
        const headers = { 'Content-Type': 'application/json' };
        await this.client.request(`/v3/sessions/${id}/messages`, { method: 'POST', headers, body });
    }

    async session(id: string): Promise<{ entry: SessionEntry; metadata: Metadata | null; state: AgentState }> {
        const { sessions } = (await this.get('/v1/sessions')) as { sessions: SessionEntry[] };
        const entry = sessions.find((session) => session.id === id);
        if (!entry) throw new Error(`No session ${id}`);
        const { dataEncryptionKey: key } = entry;
        // A row without a key leaves `dataKey` falsy and is accepted. Only a key that is present
        // but does not open raises the error below.
        const dataKey = key && (await this.encryption.decryptEncryptionKey(key));
        // The app would leave this session out of its lists.
        if (key && !dataKey) throw new Error(`The key of session ${id} does not open`);
        await this.encryption.initializeSessions([[id, dataKey || null]]);
        const cipher = this.encryption.getSessionEncryption(id)!;
        return {
            entry,
            metadata: await cipher.decryptMetadata(entry.metadataVersion, entry.metadata),
            // Parsed strictly, because a faulty record must not pass for an idle agent.
            state: AgentStateSchema.parse((await cipher.decryptRaw(entry.agentState!)) ?? {}),
        };
    }

    /**
     * Merges the changes over the metadata just read, but sends the caller's `expectedVersion`
     * instead of the version of that row. A test can thus offer a stale version and inspect the
     * `result` that comes back.
     */
    async writeMetadata(id: string, changes: Partial<Metadata>, expectedVersion: number) {
        const { metadata } = await this.session(id);
        const sealed = await this.encryption.getSessionEncryption(id)!.encryptRaw({ ...metadata, ...changes });
        return this.client.emitWithAck<{ result: string; version?: number; metadata?: string }>('update-metadata', {
            sid: id,
            metadata: sealed,
            expectedVersion,
        });
    }

    /** The session's key, which a phone hands to a daemon that has forgotten the session. */
    dataKeyOf(id: string): Uint8Array {
        // Fetches nothing, so another method must have loaded this session before.
        return this.encryption.getSessionDataKey(id)!;
    }

    /**
     * Reads a single page: at most 100 messages, starting after sequence number 0. They are
     * decrypted in parallel, and `Promise.all` keeps the relay's order.
     */
    async transcript(id: string): Promise<TranscriptRecord[]> {
        await this.session(id);
        const cipher = this.encryption.getSessionEncryption(id)!;
        const { messages } = (await this.get(`/v3/sessions/${id}/messages?after_seq=0&limit=100`)) as {
            messages: { content: { c: string } }[];
        };
        return Promise.all(messages.map(({ content }) => cipher.decryptRaw(content.c) as Promise<TranscriptRecord>));
    }

    async close(): Promise<void> {
        // The client leaves first, so the end of the relay does not reach it as a lost connection.
        this.client.disconnect();
        await this.local.close();
    }

    private async get(path: string): Promise<unknown> {
        return (await this.client.request(path)).json();
    }
}

/** Repeats a check until it no longer throws. The long limit is for busy machines. */
export async function eventually<Result>(check: () => Result | Promise<Result>, withinMs = 15_000): Promise<Result> {
    // The loop has no condition of its own and ends only by the return or the throw. The deadline
    // is looked at after a failed check, so the check runs at least once, and one that hangs is
    // not interrupted.
    for (const end = Date.now() + withinMs; ; ) {
        try {
            return await check();
        } catch (error) {
            // Throws the latest failure itself, so the test reports the real assertion and not a
            // mere timeout.
            if (Date.now() > end) throw error;
        }
        await new Promise((resolve) => setTimeout(resolve, 20));
    }
}
