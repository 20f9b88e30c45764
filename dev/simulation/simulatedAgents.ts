/*
 * Plays the agents behind an account's sessions. The account reports posted messages, and for each
 * of them an agent appends an acknowledgement and then a whole turn of records, some of which wait
 * for a permission. What goes to the relay is encrypted first, so the plain metadata and agent
 * states are kept here, and each change starts from those copies. Encrypting takes time in which a
 * session can disappear, so the writes look the session up again afterwards.
 */
import type { Harness } from '@/constants/harnesses';
import type { Encryption } from '@/encryption/encryption';
import type { AgentState } from '@/wire/agentState';
import type { Metadata } from '@/wire/metadata';
import { EnvelopeDialect, type TranscriptRecord } from '../computer/agent/dialect';
import { newSessionMetadata } from '../computer/records/sessionMetadata';
import type { Account } from '../relay/accountContext';
import type { StoredMessage } from '../relay/relayTypes';
import type { Dice } from './dice';

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** The longest time between the moment when a session or a computer is listed and its first sign of life. */
export const SLOWEST_SIGN_MS = 3_000;

/** The agents of one computer. They answer what the phones write, ask for permissions, and start and end sessions. */
export class SimulatedAgents {
    private readonly dialect: EnvelopeDialect;
    /**
     * The end of each session's queue of answers. A new batch is chained to it.
     */
    private readonly answers = new Map<string, Promise<void>>();
    private readonly states = new Map<string, AgentState>();
    private readonly metadata = new Map<string, Metadata>();

    constructor(
        private readonly account: Account,
        private readonly encryption: Encryption,
        private readonly dice: Dice,
    ) {
        this.dialect = new EnvelopeDialect({ pace: dice });
        account.listen({
            messagesPosted: (sessionId, messages) => {
                // Answers the messages of a session one after another.
                const earlier = this.answers.get(sessionId);
                // The new end of the queue is stored at once, before any waiting, so a batch that
                // comes in the meantime lines up behind this one. For the first batch `earlier` is
                // undefined, and the answer begins without delay.
                this.answers.set(
                    sessionId,
                    Promise.resolve(earlier).then(() => this.answer(sessionId, messages)),
                );
            },
        });
    }

    get sessionIds(): string[] {
        return this.account.sessions.list().map(({ id }) => id);
    }

    async startSession(): Promise<void> {
        const harness = this.dice.pick<Harness>(['claude', 'kez']);
        const plan = { harness, path: '/home/ada/app', homeDir: '/home/ada', machineId: 'm1', conversationId: 'c' };
        const metadata = newSessionMetadata(plan);
        const sealed = await this.encryption.encryptRaw(metadata);
        const { id } = this.account.sessions.create({ metadata: sealed, dataEncryptionKey: null });
        // The copies can be kept only now, because the id comes from `create`.
        this.metadata.set(id, metadata);
        this.states.set(id, {});
        // The session is listed before it shows life. `beat` checks that it still exists when the
        // timer fires.
        setTimeout(() => this.beat(id), this.dice.below(SLOWEST_SIGN_MS));
    }

    async rename(sessionId: string): Promise<void> {
        const metadata = { ...this.metadata.get(sessionId)!, summary: { text: this.dice.id(), updatedAt: Date.now() } };
        // Stored before the encryption is awaited, so that a rename which starts in the meantime
        // builds on this one.
        this.metadata.set(sessionId, metadata);
        const sealed = await this.encryption.encryptRaw(metadata);
        if (this.account.sessions.get(sessionId)) this.account.sessions.writeMetadata(sessionId, sealed);
    }

    /** An agent works without having been asked, and writes many records in a short time. */
    async work(sessionId: string): Promise<void> {
        const turn = this.dice.uuid();
        await this.append(sessionId, this.dialect.turnStart(turn));
        // With a draw of 0 the turn has no tool call and consists of its start, one text and its
        // end.
        for (let call = this.dice.below(5); call > 0; call--) await this.runTool(sessionId, turn);
        await this.append(sessionId, this.dialect.text(turn, `Done ${this.dice.id()}`));
        await this.append(sessionId, this.dialect.turnEnd(turn, 'completed'));
        this.beat(sessionId);
    }

    /** An agent uses a tool for which it needs no permission, and goes on working. */
    async callTool(sessionId: string, name: string): Promise<void> {
        const call = { id: this.dialect.callId(), name, input: {} };
        // Uses a fixed turn id and writes neither start nor end of a turn. No beat follows either,
        // so this call does not report the session as at rest.
        await this.append(sessionId, this.dialect.toolCall('turn', call));
        await this.append(sessionId, this.dialect.toolOutcome('turn', call, { text: 'ok' }));
    }

    /** Says that a session is alive and at rest. */
    beat(sessionId: string): void {
        const { sessions } = this.account;
        if (sessions.get(sessionId)) sessions.setActivity(sessionId, { active: true, thinking: false });
    }

    private async runTool(sessionId: string, turn: string): Promise<void> {
        const call = { id: this.dialect.callId(), name: 'Bash', input: { command: `echo ${this.dice.id()}` } };
        const createdAt = Date.now();
        await this.append(sessionId, this.dialect.toolCall(turn, call));
        if (this.dice.chance(0.3)) {
            // The request carries the id of the call that was appended just before, both as its
            // key and as `toolUseId`, which ties the two together.
            const request = { tool: call.name, arguments: call.input, createdAt, toolUseId: call.id };
            await this.changeState(sessionId, ({ requests }) => ({ requests: { ...requests, [call.id]: request } }));
            // The request stays open for less than half a second and is then approved here,
            // whether or not a phone has answered.
            await pause(this.dice.below(500));
            const completed = { ...request, completedAt: Date.now(), status: 'approved' as const };
            await this.changeState(sessionId, ({ requests, completedRequests }) => {
                // Moves the request in a single write, so no state shows it as both open and
                // completed, or as neither. With a and b open and a approved, `open` keeps b, and
                // a joins the completed ones.
                const { [call.id]: _, ...open } = requests ?? {};
                return { requests: open, completedRequests: { ...completedRequests, [call.id]: completed } };
            });
        }
        await this.append(sessionId, this.dialect.toolOutcome(turn, call, { text: 'ok' }));
    }

    private async answer(sessionId: string, messages: readonly StoredMessage[]): Promise<void> {
        for (const message of messages) {
            // The wait comes before each message, so a batch of three is answered in three
            // separate turns, in the order of posting.
            await pause(this.dice.below(3_000));
            const ev = { t: 'user-message-accepted', id: this.dice.id(), ref: message.id, runId: this.dice.id() };
            await this.append(sessionId, [this.dialect.envelope(ev)]);
            await this.work(sessionId);
        }
    }

    private async changeState(sessionId: string, change: (state: AgentState) => AgentState): Promise<void> {
        // The change names only the fields that it replaces, and the others stay: a new request
        // leaves `completedRequests` as it was. Reading and storing happen without an await
        // between them, so two changes that overlap while encrypting do not lose each other's
        // fields.
        const state = { ...this.states.get(sessionId), ...change(this.states.get(sessionId) ?? {}) };
        this.states.set(sessionId, state);
        const sealed = await this.encryption.encryptRaw(state);
        if (this.account.sessions.get(sessionId)) this.account.sessions.writeAgentState(sessionId, sealed);
    }

    private async append(sessionId: string, records: readonly TranscriptRecord[]): Promise<void> {
        // Encrypts the records side by side. `Promise.all` keeps their order, and they go to the
        // relay together in one append.
        const contents = await Promise.all(records.map((record) => this.encryption.encryptRaw(record)));
        // If the session has gone, the records are dropped without an error, and a turn in
        // progress runs to its end without writing anything.
        if (!this.account.sessions.get(sessionId)) return;
        this.account.sessions.append(
            sessionId,
            contents.map((content) => ({ content })),
        );
        // Callers await this pause too, which spreads the records of a turn over time and lets
        // other events fall between them.
        await pause(this.dice.below(200));
    }
}
