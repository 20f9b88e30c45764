import { firstOf } from '@/components/tools/words/inputValues';
import type { Harness } from '@/constants/harnesses';
import { fieldsOf } from '@/utils/values/fields';
import type { AgentState } from '@/wire/agentState';
import {
    type Dialect,
    EnvelopeDialect,
    eventRecord,
    type ToolCall,
    type TranscriptRecord,
} from '../computer/agent/dialect';
import { dialectOf } from '../computer/agent/dialects';
import type { Pace } from '../computer/pace';

export interface StoredRecord {
    id: string;
    seq: number;
    localId: string | null;
    createdAt: number;
    content: TranscriptRecord;
}

export interface RandomSession {
    harness: Harness;
    records: StoredRecord[];
    agentState: AgentState;
    /** How far the clock that dates the requests is ahead of the clock that dates the records. */
    ahead: number;
    /** Whether the agent confirms the user's messages. */
    receipts: boolean;
}

/** Only a few, so that a session has several calls with the same prompt. */
const PROMPTS = ['Find the flaky test', 'Read the change log', 'List the open questions'] as const;

/**
 * A session as any of the agents might leave it behind: turns with tools that run side by side, sub-agents within
 * sub-agents, refused and approved calls, and now and then a reset. Many records share a millisecond.
 */
export function randomSession(pace: Pace): RandomSession {
    const harness = pace.pick<Harness>(['claude', 'codex', 'gemini', 'kez', 'agy']);
    return new SessionWriter(pace, harness, (now) => dialectOf(harness, { pace, now })).write();
}

/**
 * The same session, but some records of its sub-agents are missing, and others are messages that somebody sent to a
 * sub-agent while it worked.
 */
export function withGaps(session: RandomSession, pace: Pace): RandomSession {
    const records = session.records.flatMap((record) => {
        const { data } = fieldsOf(fieldsOf(record.content).content);
        const { isSidechain, message } = fieldsOf(data);
        if (!isSidechain) return record;
        const chance = pace.random();
        if (chance < 0.1) return [];
        const { text } = firstOf(fieldsOf(message).content);
        if (chance > 0.3 || typeof text !== 'string') return record;
        const told = { ...fieldsOf(data), type: 'user', message: { role: 'user', content: text } };
        return { ...record, content: { role: 'agent' as const, content: { type: 'output', data: told } } };
    });
    return { ...session, records };
}

/** The same session of Claude Code, but it writes some words down twice, and somebody types the same at the computer. */
export function withRepetitions(session: RandomSession, pace: Pace): RandomSession {
    const output = (data: object) => ({ role: 'agent' as const, content: { type: 'output', data } });
    const records = session.records.flatMap((record) => {
        if (pace.random() > 0.2) return record;
        const prompt = pace.pick(['One more thing', 'Go on']);
        const [content, localId] = pace.pick<[TranscriptRecord, string | null]>([
            [{ role: 'user', content: { type: 'text', text: prompt } }, pace.id()],
            [output({ type: 'attachment', uuid: pace.uuid(), attachment: { type: 'queued_command', prompt } }), null],
            [output({ type: 'result', result: 'Found it.' }), null],
        ]);
        return [record, { ...record, id: pace.id(), localId, content }];
    });
    return { ...session, records: records.map((record, index) => ({ ...record, seq: index + 1 })) };
}

/** By how much the computer's clock, which times the requests and the envelopes, is ahead of the relay's. */
const AHEAD: Partial<Record<Harness, number>> = {
    claude: -3_600_000,
    codex: 100,
    gemini: 3_600_000,
    kez: 60_000,
    agy: -3_600_000,
};

const AGENT = 'k7q2m9x4b1v8n3c6z5t0r2w8';

/** The call under the id by which the records of its sub-agent refer to it. */
function asSubagent(call: ToolCall): ToolCall {
    const { sessionSubagent } = call.input;
    return typeof sessionSubagent === 'string' ? { ...call, id: sessionSubagent } : call;
}

class SessionWriter {
    private readonly records: StoredRecord[] = [];
    private readonly requests: NonNullable<AgentState['requests']> = {};
    private readonly completedRequests: NonNullable<AgentState['completedRequests']> = {};
    private readonly dialect: Dialect;
    private readonly envelopes: EnvelopeDialect;
    private time = 1_760_000_000_000;
    /** Tool calls that still run, the innermost last. */
    private open: ToolCall[] = [];
    /** Records that reach the relay only after the next one. */
    private late: TranscriptRecord[] = [];
    private readonly ahead: number;

    constructor(
        private readonly pace: Pace,
        private readonly harness: Harness,
        dialect: (now: () => number) => Dialect,
    ) {
        this.ahead = AHEAD[harness] ?? 0;
        const now = () => this.time + this.ahead;
        this.dialect = dialect(now);
        this.envelopes = new EnvelopeDialect({ pace, now });
    }

    write(): RandomSession {
        for (let turn = 1 + this.below(3); turn > 0; turn--) this.writeTurn(`turn-${turn}`);
        this.ask();
        const { harness, records, requests, completedRequests, ahead } = this;
        return { harness, records, agentState: { requests, completedRequests }, ahead, receipts: harness === 'kez' };
    }

    /** The session ends in the middle of things, with open questions. */
    private ask(): void {
        const agent = this.start('last', { name: 'Agent', input: { prompt: PROMPTS[0] } });
        for (const within of [undefined, agent]) {
            this.store([]);
            this.tick();
            const { id, name, input } = this.start('last', { name: 'Write', input: { content: '' }, within }, false);
            this.requests[id] = {
                tool: name,
                arguments: { ...input, content: 'new' },
                createdAt: this.time + this.ahead,
            };
            this.tick();
        }
    }

    private writeTurn(turn: string): void {
        this.say(`Request ${turn}`);
        this.store(this.dialect.turnStart(turn));
        for (let step = 3 + this.below(25); step > 0; step--) this.writeStep(turn);
        while (this.open.length > 0) this.finish(turn, this.open.length - 1);
        this.tick();
        const tokens = this.below(1000);
        this.store(this.dialect.usage(turn, { input_tokens: tokens, output_tokens: 1 }));
        this.store(this.dialect.turnEnd(turn, 'completed'));
    }

    private writeStep(turn: string): void {
        const agents = this.open.filter(({ name }) => name === 'Agent');
        const caller = this.below(3) > 0 ? agents[this.below(agents.length)] : undefined;
        const within = caller && asSubagent(caller);
        const text = this.pace.pick(['Found it.', 'Nothing here.', ...PROMPTS]);
        const use = () => this.start(turn, { name: 'Bash', input: { command: 'npm test' }, within });
        const finish = () => this.finish(turn, this.below(this.open.length));
        this.pace.pick([
            use,
            use,
            finish,
            finish,
            () => this.store(this.dialect.thinking(turn, 'Hm.', within)),
            () => this.store(this.dialect.text(turn, text, within)),
            () => this.callAgent(turn, within),
            () => this.writeRareStep(turn),
        ])();
    }

    private writeRareStep(turn: string): void {
        const event = (data: Record<string, unknown>) => this.store([eventRecord(this.pace, data)]);
        this.tick();
        this.pace.pick([
            () => event({ type: 'message', message: 'Context was reset' }),
            () => event({ type: 'message', message: 'Compaction completed' }),
            () => event({ type: 'switch', mode: 'remote' }),
            () => this.start(turn, { name: 'EnterPlanMode', input: {} }),
            () => this.say('One more thing'),
            () => {
                this.start(turn, { name: 'TodoWrite', input: {} });
                this.tick();
                this.finish(turn, this.open.length - 1);
            },
        ])();
    }

    private callAgent(turn: string, within?: ToolCall): void {
        const prompt = this.pace.pick(PROMPTS);
        // Kez can call a sub-agent again that has worked for it before.
        const named = this.harness === 'kez' && this.below(2) === 0;
        this.start(turn, { name: 'Agent', input: { prompt, ...(named && { sessionSubagent: AGENT }) }, within });
    }

    private start(turn: string, fields: Omit<ToolCall, 'id'>, mayBeDecided = true): ToolCall {
        const call: ToolCall = { id: this.dialect.callId(), description: 'Look', ...fields };
        this.open.push(call);
        // No record has the same time as a request, because only the time tells where the request belongs among the
        // records.
        if (mayBeDecided && this.below(4) === 0 && call.name !== 'EnterPlanMode') {
            this.store([]);
            this.tick();
            this.decide(call);
            this.store(this.dialect.toolCall(turn, call));
            this.tick();
        } else if (call.name === 'Agent' && this.below(8) === 0) {
            this.late.push(...this.dialect.toolCall(turn, call));
        } else {
            this.store(this.dialect.toolCall(turn, call));
        }
        return call;
    }

    /** Now and then a call asks for permission a second time, whatever the first answer was. */
    private decide(call: ToolCall): void {
        if (this.below(4) === 0) {
            this.answer(`first-${call.id}`, call);
            this.tick();
        }
        this.answer(`request-${call.id}`, call);
    }

    private answer(requestId: string, { id, name, input }: ToolCall): void {
        const status = this.pace.pick<'approved' | 'denied' | 'canceled'>([
            'approved',
            'approved',
            'denied',
            'canceled',
        ]);
        this.completedRequests[requestId] = {
            tool: name,
            arguments: input,
            createdAt: this.time + this.ahead,
            completedAt: this.time + this.ahead + 1,
            status,
            ...(status === 'denied' && { reason: 'Not now' }),
            toolUseId: id,
        };
    }

    private finish(turn: string, index: number): void {
        const [call] = this.open.splice(index, 1);
        if (!call) return;
        // Whatever runs within a call ends before it.
        for (let inner = this.open.findIndex(({ within }) => within?.id === asSubagent(call).id); inner >= 0; ) {
            this.finish(turn, inner);
            inner = this.open.findIndex(({ within }) => within?.id === asSubagent(call).id);
        }
        this.store([]);
        const newTodos = [{ content: `Step ${this.records.length}`, status: 'pending' }];
        const structured = call.name === 'TodoWrite' ? { newTodos } : undefined;
        // Some agents report an outcome several times, in other words, or not as part of the sub-agent's work.
        const reported = this.below(10) === 0 ? { ...call, within: undefined } : call;
        for (let report = this.below(4) === 0 ? 2 : 1; report > 0; report--) {
            this.store(this.dialect.toolOutcome(turn, reported, { text: `Outcome ${report}`, structured }));
        }
    }

    private say(text: string): void {
        const meta = { sentFrom: 'android', ...(this.harness === 'kez' && { expectsAcceptance: true }) };
        this.store([{ role: 'user', content: { type: 'text', text }, meta }], this.pace.id());
        const ref = this.records.at(-1)!.id;
        if (this.harness !== 'kez') return;
        this.tick();
        const fate = this.pace.pick([
            { t: 'user-message-accepted', id: 'receipt', ref, runId: 'run' },
            { t: 'user-message-rejected', ref, reason: 'Queue is full' },
        ]);
        this.store([this.envelopes.envelope(fate)]);
    }

    private store(records: TranscriptRecord[], localId: string | null = null): void {
        const add = (content: TranscriptRecord, sentAs: string | null) => {
            const seq = this.records.length + 1;
            this.records.push({ id: `message-${seq}`, seq, localId: sentAs, createdAt: this.time, content });
        };
        for (const record of records) add(record, localId);
        for (const record of this.late.splice(0)) add(record, null);
        if (this.below(2) > 0) this.tick();
    }

    /**
     * Lets some time pass. Todos, usage and receipts need different times, because only the time says which is the
     * latest.
     */
    private tick(): void {
        this.time += 1 + this.below(500);
    }

    private below(limit: number): number {
        return Math.floor(this.pace.random() * limit);
    }
}
