import type { Harness } from '@/constants/harnesses';
import { AsyncLock } from '@/utils/async/lock';
import type { Metadata } from '@/wire/metadata';
import type { SessionUsage } from '@/wire/sessionEnvelope';
import type { StoredMessage } from '../relay/relayTypes';
import { type Dialect, EnvelopeDialect, eventRecord, type TranscriptRecord } from './agent/dialect';
import { dialectOf } from './agent/dialects';
import { needsPermission } from './agent/permissions';
import { type MessageModes, replyTo, type UserMessage } from './agent/reply';
import { type Tool, Toolbox } from './agent/toolbox';
import { type Script, Turn, type TurnHost } from './agent/turn';
import type { Pace } from './pace';
import type { ScratchArea } from './scratch/scratchArea';
import type { NewsKind } from './sessionNews';
import type { SessionRecord } from './sessionRecord';
import { type PermissionAnswer, UserAnswers } from './userAnswers';

/** An agent rejects further messages while this many are waiting. */
const LONGEST_QUEUE = 20;
/** An agent at work says so again and again, for phones that were opened after the start of its turn. */
const STILL_WORKING_MS = 3_000;

export interface SessionSetup {
    record: SessionRecord;
    harness: Harness;
    /** Absolute, inside the scratch area. */
    path: string;
    machineId: string;
    pace: Pace;
    scratch: ScratchArea;
    /** Tells the user's phones what has happened in the session. */
    announce: (kind: NewsKind) => void;
    /** Reports the tokens that a turn has used, and its model. */
    reportUsage: (model: string, usage: SessionUsage) => void;
    log: (line: string) => void;
}

/** One agent at work: it reads what the user writes and answers in turns, one at a time. */
export class Session implements TurnHost {
    readonly record: SessionRecord;
    readonly harness: Harness;
    readonly path: string;
    readonly machineId: string;
    readonly pace: Pace;
    readonly dialect: Dialect;
    readonly answers: UserAnswers;
    readonly toolbox: Toolbox;
    /** Whether the agent's process lives. */
    running = false;
    /** It has no process, and none is on its way: its last one has ended, or was stopped while it started. */
    isOver = true;
    /**
     * How many agents run in this session. A resume of a running session adds one, and each of them answers every
     * message.
     */
    private agents = 0;
    /** The permission mode in which the agent works now. */
    mode = 'default';

    private serve: () => () => void = () => () => {};
    private disconnect: () => void = () => {};
    private readonly turns = new AsyncLock();
    private turn: AbortController | null = null;
    private readonly allowed = new Set<string>();
    private readonly reading = new AsyncLock();
    private readonly inbox: UserMessage[] = [];
    /** How many files have come for the next text. Each arrives as a message of its own before that text. */
    private files = 0;
    private whenWaiting: (() => void)[] = [];

    constructor(private readonly setup: SessionSetup) {
        const { record, harness, path, machineId, pace, scratch } = setup;
        this.record = record;
        record.now = () => pace.now();
        this.harness = harness;
        this.path = path;
        this.machineId = machineId;
        this.pace = pace;
        this.dialect = dialectOf(harness, { pace, now: record.now });
        this.toolbox = new Toolbox(scratch, harness, path);
        this.answers = new UserAnswers(record, (kind) => {
            setup.announce(kind);
            for (const tell of this.whenWaiting.splice(0)) tell();
        });
    }

    get id(): string {
        return this.record.id;
    }

    get working(): boolean {
        return this.turn !== null;
    }

    /**
     * `serve` starts answering remote calls and returns a function that stops it. Each new process of the agent calls
     * `serve`.
     */
    connect(serve: () => () => void): void {
        this.serve = serve;
    }

    /** The agent's process gives its first sign of life, and reads what was written to it before. */
    arrive(): void {
        this.agents = this.running ? this.agents + 1 : 1;
        this.running = true;
        this.disconnect();
        this.disconnect = this.serve();
        this.record.setActivity(true, false);
        this.receive([]).catch((error) => this.setup.log(`Session ${this.id} could not go on: ${error}`));
    }

    asksFor({ kind, name, rule = name }: Tool): boolean {
        return needsPermission(kind, this.mode) && !this.allowed.has(rule);
    }

    learn({ name, rule = name }: Tool, { mode, allowTools, decision }: PermissionAnswer): void {
        if (mode) this.mode = mode;
        for (const allowed of allowTools ?? []) this.allowed.add(allowed);
        if (decision === 'approved_for_session') this.allowed.add(rule);
    }

    /** Plays a turn after all earlier ones. Resolves when the turn has ended. */
    async play(script: Script, title?: string): Promise<void> {
        await this.turns.inLock(async () => {
            if (this.running) await this.run(script, title);
        });
    }

    /** Like `play`, but also resolves when the agent begins to wait for the user. */
    async begin(script: Script, title?: string): Promise<void> {
        const waiting = new Promise<void>((resolve) => this.whenWaiting.push(resolve));
        await Promise.race([this.play(script, title), waiting]);
    }

    /** Writes an event outside any turn, which shows as a line of its own in the transcript. */
    async tell(event: Record<string, unknown>): Promise<void> {
        await this.record.append([eventRecord(this.pace, event)]);
    }

    abort(): void {
        this.turn?.abort(new Error('Stopped by the user'));
    }

    /**
     * Takes messages that phones have posted. Without a running agent they stay in the inbox and are answered after a
     * resume.
     */
    async receive(messages: StoredMessage[]): Promise<void> {
        await this.reading.inLock(async () => {
            const records = await this.record.seal.openAll(messages.map(({ content }) => content.c));
            for (const [index, { id }] of messages.entries()) await this.read(id, records[index] as TranscriptRecord);
        });
        await this.turns.inLock(async () => {
            while (this.running && this.inbox.length > 0) {
                const message = this.inbox.shift()!;
                for (let agent = 0; agent < this.agents; agent++) await this.answer(message);
            }
        });
    }

    /** From now on the agent works in the modes that the metadata says. */
    adoptModes({ permissionMode, modelMode, lastMode }: Metadata): void {
        this.mode = permissionMode ?? lastMode?.permissionMode ?? this.mode;
        this.dialect.model = modelMode ?? lastMode?.modelId ?? this.dialect.model;
    }

    /** Starts a new process for a session that has ended. Whatever ends the session meanwhile also ends this start. */
    async revive(): Promise<void> {
        this.isOver = false;
        await this.record.updateMetadata((metadata) => {
            if (this.isOver) return;
            // Otherwise the session would stay in the archive while it runs.
            delete metadata.lifecycleState;
            delete metadata.lifecycleStateSince;
            delete metadata.archivedBy;
            delete metadata.archiveReason;
        });
        if (!this.isOver) this.arrive();
    }

    /** Ends the agent's process and puts the session into the archive. */
    async end(archivedBy: string): Promise<void> {
        this.die();
        await this.record.updateMetadata((metadata) => {
            Object.assign(metadata, { lifecycleState: 'archived', lifecycleStateSince: this.pace.now(), archivedBy });
        });
    }

    /** The agent's process is suddenly gone, as when the computer is switched off. */
    die(): void {
        this.isOver = true;
        this.running = false;
        this.disconnect();
        this.abort();
        this.record.setActivity(false, false);
    }

    private async run(script: Script, title?: string): Promise<void> {
        const controller = new AbortController();
        this.turn = controller;
        const turn = new Turn(this, controller.signal);
        let status: 'completed' | 'failed' | 'cancelled' = 'completed';
        const heartbeat = setInterval(() => this.running && this.record.setActivity(true, true), STILL_WORKING_MS);
        try {
            await turn.start();
            await script(turn);
        } catch (error) {
            status = controller.signal.aborted ? 'cancelled' : 'failed';
            if (status === 'failed' && this.record.exists)
                this.setup.log(`A turn of session ${this.id} failed: ${error}`);
        } finally {
            clearInterval(heartbeat);
        }
        this.turn = null;
        if (!this.record.exists) return;
        const usage = await turn.end(status);
        this.record.setActivity(this.running, false);
        this.setup.reportUsage(this.dialect.model, usage);
        if (status === 'completed') this.setup.announce('done');
        await this.record.updateMetadata((metadata) => {
            metadata.lastMeaningfulMessageAt = this.pace.now();
            if (title) metadata.summary ??= { text: title, updatedAt: this.pace.now() };
        });
    }

    private async read(id: string, record: TranscriptRecord | null): Promise<void> {
        if (record?.role === 'session') this.files += 1;
        if (record?.role !== 'user') return;
        if (this.inbox.length >= LONGEST_QUEUE) {
            await this.sendReceipt({ t: 'user-message-rejected', ref: id, reason: 'Queue is full' });
            return;
        }
        const { text = '' } = record.content as { text?: string };
        this.inbox.push({ id, text, files: this.files, meta: record.meta ?? {} });
        this.files = 0;
    }

    private async answer(message: UserMessage): Promise<void> {
        await this.takeModes(message.meta);
        const id = this.pace.id();
        await this.sendReceipt({ t: 'user-message-accepted', id, ref: message.id, runId: this.pace.id() });
        await this.run(replyTo(this, message), message.text.split('\n', 1)[0]!.slice(0, 60));
    }

    /** The mode of the newest message is the session's mode. Only Kez sessions keep it in their metadata. */
    private async takeModes(meta: MessageModes): Promise<void> {
        this.mode = meta.permissionMode ?? this.mode;
        this.dialect.model = meta.model ?? this.dialect.model;
        if (this.harness !== 'kez') return;
        await this.record.updateMetadata((metadata) => {
            const last = metadata.lastMode;
            metadata.lastMode = {
                providerId: meta.modelProviderId ?? last?.providerId ?? 'acme',
                modelId: meta.model ?? last?.modelId ?? 'm-large',
                effort: meta.effort ?? last?.effort ?? 'medium',
                serviceTier: meta.serviceTier === undefined ? (last?.serviceTier ?? null) : meta.serviceTier,
                permissionMode: this.mode,
            };
        });
    }

    /**
     * Confirms or rejects a message, if the session's harness promises such receipts. Without its receipt, a phone
     * would show the message as pending for ever.
     */
    private async sendReceipt(receipt: { t: string; ref: string; [field: string]: string }): Promise<void> {
        const { capabilities } = await this.record.metadata();
        if (!capabilities?.messageReceipts) return;
        await this.record.append([new EnvelopeDialect({ pace: this.pace, now: this.record.now }).envelope(receipt)]);
    }
}
