import { AsyncLock } from '@/utils/lock';
import type { StoredMessage } from '../relay/relayTypes';
import { type Dialect, EnvelopeDialect, eventRecord, type TranscriptRecord } from './agent/dialect';
import { dialectOf } from './agent/dialects';
import { needsPermission } from './agent/permissions';
import { type MessageModes, replyTo, type UserMessage } from './agent/reply';
import { type Tool, Toolbox } from './agent/toolbox';
import { type Script, Turn, type TurnHost } from './agent/turn';
import type { Pace } from './pace';
import type { Harness } from './records/sessionMetadata';
import type { ScratchArea } from './scratch/scratchArea';
import type { SessionRecord } from './sessionRecord';
import { type PermissionAnswer, UserAnswers } from './userAnswers';

/** More messages than this wait for no agent. */
const LONGEST_QUEUE = 20;

export interface SessionSetup {
    record: SessionRecord;
    harness: Harness;
    /** Absolute, inside the scratch area. */
    path: string;
    machineId: string;
    pace: Pace;
    scratch: ScratchArea;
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
    running = true;
    /** The permission mode that holds now. */
    mode = 'default';

    private serve: () => () => void = () => () => {};
    private disconnect: () => void = () => {};
    private readonly turns = new AsyncLock();
    private turn: AbortController | null = null;
    private readonly allowed = new Set<string>();
    private readonly unread: StoredMessage[] = [];
    private queued = 0;
    /** Attached files come as messages of their own, before the text that they belong to. */
    private files = 0;
    private whenWaiting: (() => void)[] = [];

    constructor(private readonly setup: SessionSetup) {
        const { record, harness, path, machineId, pace, scratch } = setup;
        this.record = record;
        this.harness = harness;
        this.path = path;
        this.machineId = machineId;
        this.pace = pace;
        this.dialect = dialectOf(harness, { pace });
        this.toolbox = new Toolbox(scratch, harness, path);
        this.answers = new UserAnswers(record, () => {
            for (const tell of this.whenWaiting.splice(0)) tell();
        });
    }

    get id(): string {
        return this.record.id;
    }

    get working(): boolean {
        return this.turn !== null;
    }

    /** `serve` begins to answer remote calls and gives the way to stop; it is used again after every resume. */
    connect(serve: () => () => void): void {
        this.serve = serve;
        this.disconnect = serve();
    }

    asksFor({ kind, name, rule = name }: Tool): boolean {
        return needsPermission(kind, this.mode) && !this.allowed.has(rule);
    }

    learn({ name, rule = name }: Tool, { mode, allowTools, decision }: PermissionAnswer): void {
        if (mode) this.mode = mode;
        for (const allowed of allowTools ?? []) this.allowed.add(allowed);
        if (decision === 'approved_for_session') this.allowed.add(rule);
    }

    /** Plays one turn when the turns before it have ended; resolves when it has ended itself. */
    async play(script: Script, title?: string): Promise<void> {
        await this.turns.inLock(async () => {
            if (this.running) await this.run(script, title);
        });
    }

    /** As `play`, but resolves already when the agent waits for the user. */
    async begin(script: Script, title?: string): Promise<void> {
        const waiting = new Promise<void>((resolve) => this.whenWaiting.push(resolve));
        await Promise.race([this.play(script, title), waiting]);
    }

    /** A line of its own in the transcript, outside any turn. */
    async tell(event: Record<string, unknown>): Promise<void> {
        await this.record.append([eventRecord(this.pace, event)]);
    }

    abort(): void {
        this.turn?.abort(new Error('Stopped by the user'));
    }

    /** What phones posted. While nobody runs the session it stays unread, and is answered after a resume. */
    async receive(messages: StoredMessage[]): Promise<void> {
        this.unread.push(...messages);
        while (this.running && this.unread.length > 0) {
            const message = this.unread.shift()!;
            const record = (await this.record.seal.open(message.content.c)) as TranscriptRecord | null;
            if (record?.role === 'session') this.files += 1;
            if (record?.role !== 'user') continue;
            const { text = '' } = record.content as { text?: string };
            void this.answer({ id: message.id, text, files: this.files, meta: record.meta ?? {} });
            this.files = 0;
        }
    }

    /** A phone wrote metadata: the modes in it hold from now on. */
    async adoptModes(): Promise<void> {
        const { permissionMode, lastMode } = await this.record.metadata();
        this.mode = permissionMode ?? lastMode?.permissionMode ?? this.mode;
    }

    /** A new process for a session that had ended. */
    async revive(): Promise<void> {
        this.running = true;
        this.disconnect = this.serve();
        await this.record.updateMetadata((metadata) => {
            // Or it would stay in the archive while it runs.
            delete metadata.lifecycleState;
            delete metadata.lifecycleStateSince;
            delete metadata.archivedBy;
            delete metadata.archiveReason;
        });
        this.record.setActivity(true, false);
        void this.receive([]);
    }

    /** Ends the agent's process and puts the session into the archive. */
    async end(archivedBy: string): Promise<void> {
        this.die();
        await this.record.updateMetadata((metadata) => {
            Object.assign(metadata, { lifecycleState: 'archived', lifecycleStateSince: Date.now(), archivedBy });
        });
    }

    /** The process is gone without a farewell, as when the computer is switched off. */
    die(): void {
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
        try {
            await turn.start();
            await script(turn);
        } catch (error) {
            status = controller.signal.aborted ? 'cancelled' : 'failed';
            if (status === 'failed') this.setup.log(`A turn of session ${this.id} failed: ${error}`);
        }
        this.turn = null;
        if (!this.record.exists) return;
        await turn.end(status);
        this.record.setActivity(this.running, false);
        await this.record.updateMetadata((metadata) => {
            metadata.lastMeaningfulMessageAt = Date.now();
            if (title) metadata.summary ??= { text: title, updatedAt: Date.now() };
        });
    }

    private async answer(message: UserMessage): Promise<void> {
        if (this.queued >= LONGEST_QUEUE) {
            await this.sendReceipt({ t: 'user-message-rejected', ref: message.id, reason: 'Queue is full' });
            return;
        }
        this.queued += 1;
        await this.turns.inLock(async () => {
            this.queued -= 1;
            await this.takeModes(message.meta);
            await this.sendReceipt({
                t: 'user-message-accepted',
                id: this.pace.id(),
                ref: message.id,
                runId: this.pace.id(),
            });
            await this.run(replyTo(this, message), message.text.split('\n', 1)[0]!.slice(0, 60));
        });
    }

    /** The mode of the newest message is the session's mode. Only Kez sessions keep it in their metadata. */
    private async takeModes(meta: MessageModes): Promise<void> {
        this.mode = meta.permissionMode ?? this.mode;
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

    /** Without one, a phone shows the message as pending for ever. Other harnesses have no receipts. */
    private async sendReceipt(receipt: { t: string; ref: string; [field: string]: string }): Promise<void> {
        const { capabilities } = await this.record.metadata();
        if (!capabilities?.messageReceipts) return;
        await this.record.append([new EnvelopeDialect({ pace: this.pace }).envelope(receipt)]);
    }
}
