import { randomUUID } from 'node:crypto';
import type { Harness } from '@/constants/harnesses';
import type { Metadata } from '@/wire/metadata';
import type { RecordSeal } from '../../computer/accountKeys';
import type { Dialect, TranscriptRecord } from '../../computer/agent/dialect';
import { dialectOf } from '../../computer/agent/dialects';
import type { MessageModes } from '../../computer/agent/reply';
import { RecordFaults } from '../../computer/recordFaults';
import { newSessionMetadata } from '../../computer/records/sessionMetadata';
import { SessionRecord } from '../../computer/sessionRecord';
import { type PermissionAnswer, UserAnswers } from '../../computer/userAnswers';
import type { Account } from '../../relay/accountContext';
import type { CallAnswer } from '../../relay/relayTypes';
import type { Dice } from '../dice';
import { SLOWEST_SIGN_MS } from '../simulatedAgents';

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** How long an agent waits for an answer before it gives up its request. */
const PATIENCE_MS = 40_000;

/** Called at the very moment in which an agent does something. */
export interface AgentEvents {
    /** The agent has been in plan mode since this time, and says so with this tool call. */
    plans(sessionId: string, callId: string, since: number): void;
    /** The agent may leave plan mode, or edit files without asking. From now on it works in this mode. */
    isAllowed(sessionId: string, requestId: string, mode: string): void;
    /**
     * The agent begins with a message. If its harness notes the modes of messages in the record, that is done already.
     */
    reads(sessionId: string, text: string): void;
}

export interface AgentManner {
    /** How much later than the agent state the transcript reaches the relay. */
    transcriptDelay: number;
    /** The share of its turns in which it makes a plan. */
    plans: number;
    /** The share of its plans for which it first asks whether it may look something up. */
    lookups: number;
}

interface Inbox {
    id: string;
    text: string;
    meta: MessageModes;
}

/** An agent that works through the user's messages one by one and asks for permissions meanwhile. */
export class ModeAgent {
    private readonly answers: UserAnswers;
    private readonly dialect: Dialect;
    private readonly inbox: Inbox[] = [];
    isAtWork = false;
    isRunning = true;
    private written = Promise.resolve();
    private mode = 'default';
    /** When the agent went into plan mode by itself. Null once it has asked to leave it. */
    private enteredAt: number | null = null;

    private constructor(
        readonly harness: Harness,
        readonly record: SessionRecord,
        private readonly dice: Dice,
        private readonly manner: AgentManner,
        private readonly events: AgentEvents,
    ) {
        this.answers = new UserAnswers(record, () => {});
        this.dialect = dialectOf(harness, { pace: dice });
    }

    static async start(
        { sessions }: Account,
        seal: RecordSeal,
        harness: Harness,
        changes: Partial<Metadata>,
        ...rest: [Dice, AgentManner, AgentEvents]
    ): Promise<ModeAgent> {
        const place = { path: '/home/ada/app', homeDir: '/home/ada', machineId: 'm1', conversationId: randomUUID() };
        const metadata = { ...newSessionMetadata({ harness, ...place }), ...changes };
        const record = await SessionRecord.create(sessions, new RecordFaults(), seal, metadata, { active: true });
        const agent = new ModeAgent(harness, record, ...rest);
        sessions.serve(record.id, (name, params) => agent.answerCall(name, params));
        return agent;
    }

    get id(): string {
        return this.record.id;
    }

    get openRequests(): string[] {
        return Object.keys(this.record.state.requests ?? {});
    }

    /** Takes messages that a phone has posted. */
    receive(messages: readonly Inbox[]): void {
        this.inbox.push(...messages);
        void this.work();
    }

    /**
     * Changes the session's summary several times. A phone that wants to write the record meanwhile meets version
     * conflicts.
     */
    async rename(times: number): Promise<void> {
        for (let time = 0; time < times; time++) {
            const text = this.dice.id();
            await this.record.updateMetadata((metadata) => {
                metadata.summary = { text, updatedAt: Date.now() };
            });
            await pause(this.dice.below(40));
        }
    }

    /** Somebody answers the request at the computer itself. */
    async decideHere(requestId: string): Promise<void> {
        await this.answer(requestId, { approved: this.dice.chance(0.7) });
    }

    beat(): void {
        this.record.setActivity(this.isRunning, this.isAtWork);
    }

    /** The agent's process ends, unless it is at work. Messages to it wait until `revive`. */
    end(): void {
        if (this.isAtWork) return;
        this.isRunning = false;
        this.beat();
    }

    /** The agent's process starts at once, but gives its first sign of life some time later. */
    revive(): void {
        this.isRunning = true;
        setTimeout(() => {
            if (this.inbox.length > 0) void this.work();
            else this.beat();
        }, this.dice.below(SLOWEST_SIGN_MS));
    }

    async work(): Promise<void> {
        if (this.isAtWork || !this.isRunning) return;
        this.isAtWork = true;
        this.beat();
        do await this.takeTurn(this.inbox.shift());
        while (this.inbox.length > 0);
        this.isAtWork = false;
        this.beat();
    }

    private async takeTurn(message: Inbox | undefined): Promise<void> {
        const { dice, dialect } = this;
        await pause(dice.below(dice.chance(0.2) ? 15_000 : 2_000));
        const turn = dice.uuid();
        if (message) await this.read(message);
        this.write(dialect.turnStart(turn));
        await pause(dice.below(1_000));
        if (this.harness === 'claude' && (this.mode === 'plan' || dice.chance(this.manner.plans)))
            await this.plan(turn);
        else if (dice.chance(0.3))
            await this.ask(turn, 'Edit', { file_path: 'a.ts', old_string: 'a', new_string: 'b' });
        this.write(dialect.text(turn, `Done ${dice.id()}`));
        this.write(dialect.turnEnd(turn, 'completed'));
    }

    private async read({ id, text, meta }: Inbox): Promise<void> {
        this.mode = meta.permissionMode ?? this.mode;
        if (this.mode !== 'plan') this.enteredAt = null;
        if (this.harness === 'kez') await this.noteModes(meta);
        this.events.reads(this.id, text);
        if (this.harness !== 'kez') return;
        const ev = { t: 'user-message-accepted', id: this.dice.id(), ref: id, runId: this.dice.id() };
        const data = { id: this.dice.id(), time: Date.now(), role: 'agent', ev };
        this.write([{ role: 'session', content: { type: 'session', data } }]);
    }

    private async noteModes(meta: MessageModes): Promise<void> {
        await this.record.updateMetadata((metadata) => {
            metadata.lastMode = {
                ...metadata.lastMode!,
                providerId: meta.modelProviderId ?? metadata.lastMode!.providerId,
                modelId: meta.model ?? metadata.lastMode!.modelId,
                effort: meta.effort ?? metadata.lastMode!.effort,
                ...(meta.serviceTier !== undefined && { serviceTier: meta.serviceTier }),
                permissionMode: this.mode,
            };
        });
    }

    private async plan(turn: string): Promise<void> {
        const { dice, dialect, events } = this;
        if (this.mode !== 'plan') {
            this.mode = 'plan';
            if (dice.chance(0.6)) {
                const call = { id: dialect.callId(), name: 'EnterPlanMode', input: {} };
                this.enteredAt = Date.now();
                events.plans(this.id, call.id, this.enteredAt);
                this.write(dialect.toolCall(turn, call));
                this.write(dialect.toolOutcome(turn, call, { text: 'Entered plan mode' }));
                await pause(dice.below(5_000));
            }
        }
        const { lookups } = this.manner;
        if (lookups > 0 && dice.chance(lookups)) await this.ask(turn, 'Bash', { command: 'ls' });
        if (dice.chance(0.2)) return;
        await this.ask(turn, 'ExitPlanMode', { plan: '# First this' });
    }

    private async ask(turn: string, tool: string, input: Record<string, unknown>): Promise<void> {
        const { dialect, events } = this;
        const call = { id: dialect.callId(), name: tool, input };
        if (tool === 'ExitPlanMode') events.plans(this.id, call.id, this.enteredAt ?? Date.now());
        this.enteredAt = null;
        this.write(dialect.toolCall(turn, call));
        const patience = new AbortController();
        const asked = this.answers.askPermission(call.id, { tool, arguments: input }, patience.signal);
        const end = setTimeout(() => patience.abort(), PATIENCE_MS);
        const answer = await asked.catch(() => null);
        clearTimeout(end);
        if (!answer) await this.answers.cancelAll();
        else if (answer.approved && tool === 'ExitPlanMode') {
            this.mode = answer.mode ?? 'default';
        } else if (answer.mode) this.mode = answer.mode;
        this.write(
            dialect.toolOutcome(turn, call, { text: answer?.approved ? 'Yes' : 'No', isError: !answer?.approved }),
        );
    }

    /** Records may reach the relay late, but always in order. */
    private write(records: TranscriptRecord[]): void {
        const due = pause(this.manner.transcriptDelay);
        this.written = this.written.then(() => due).then(async () => void (await this.record.append(records)));
    }

    private async answer(requestId: string, answer: PermissionAnswer): Promise<void> {
        const request = this.record.state.requests?.[requestId];
        if (!request) return;
        const mode = answer.mode ?? (request.tool === 'ExitPlanMode' ? 'default' : undefined);
        if (answer.approved && mode) this.events.isAllowed(this.id, requestId, mode);
        await this.answers.answerPermission(requestId, answer);
    }

    private async answerCall(name: string, params: string): Promise<CallAnswer> {
        if (name === 'killSession') {
            this.isRunning = false;
            this.beat();
            return { ok: true, result: await this.record.seal.seal({ success: true }) };
        }
        if (name !== 'permission') return { ok: false, error: `Unknown method: ${name}` };
        const { id, ...answer } = (await this.record.seal.open(params)) as PermissionAnswer & { id: string };
        await this.answer(id, answer);
        return { ok: true, result: await this.record.seal.seal({}) };
    }
}
