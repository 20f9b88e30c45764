import { type Dialect, eventRecord, type ToolCall, type TranscriptRecord } from '../../agent/dialect';
import { dialectOf } from '../../agent/dialects';
import type { Pace } from '../../pace';

/** How many messages clients load at a time. */
export const PAGE = 100;
const STEP_MS = 20_000;

export interface History {
    records: TranscriptRecord[];
    beganAt: number;
    /** Calls for which the user gave permission, and when. */
    allowed: { call: ToolCall; at: number }[];
}

/**
 * Writes a long transcript in mixed dialects. Clients load it in pages of a hundred messages, so the difficult things
 * happen at the borders between pages: a call is on one page and its result on the next, or a task on one and its
 * sub-agent's work on the next.
 */
export class HistoryWriter {
    private readonly records: TranscriptRecord[] = [];
    private readonly allowed: History['allowed'] = [];
    private readonly beganAt: number;
    private readonly dialects: Dialect[];
    private turn = '';
    private stepsLeft = 0;
    private turns = 0;
    /** Events so old that they must not change the mode, the usage and the todos that the app shows today. */
    private readonly oldEvents = [
        { from: 130, write: () => this.call('EnterPlanMode', {}, 'Entered plan mode') },
        { from: 230, write: () => this.add(eventRecord(this.pace, { type: 'message', message: 'Context was reset' })) },
        {
            from: 330,
            write: () => {
                const todos = [{ content: 'An old wish', status: 'pending' }];
                this.call('TodoWrite', { todos }, 'done', { oldTodos: [], newTodos: todos });
            },
        },
    ];

    constructor(
        private readonly pace: Pace,
        private readonly length: number,
    ) {
        this.beganAt = Date.now() - length * STEP_MS;
        const now = () => this.time;
        this.dialects = (['claude', 'codex', 'gemini', 'kez'] as const).map((harness) =>
            dialectOf(harness, { pace, now }),
        );
    }

    write(): History {
        while (this.records.length < this.length) this.step();
        return { records: this.records.slice(0, this.length), beganAt: this.beganAt, allowed: this.allowed };
    }

    static timeOf(history: History, index: number): number {
        return history.beganAt + index * STEP_MS;
    }

    private get time(): number {
        return this.beganAt + this.records.length * STEP_MS;
    }

    private get dialect(): Dialect {
        return this.dialects[this.turns % this.dialects.length]!;
    }

    private step(): void {
        const next = this.records.length + 1;
        const toBorder = PAGE - (next % PAGE);
        this.stepsLeft -= 1;
        if (next % PAGE === 0) {
            this.crossBorder(next / PAGE);
        } else if (this.stepsLeft < 0 && toBorder > 3) {
            this.beginTurn();
        } else if (this.oldEvents[0] && next >= this.oldEvents[0].from && toBorder > 1) {
            this.oldEvents.shift()!.write();
        } else if (toBorder > 1 && this.pace.random() < 0.75) {
            // A call and its result take two places, and the last place of a page is kept for `crossBorder`.
            this.work();
        } else {
            this.add(...this.dialect.text(this.turn, `Step ${next}: ${this.pace.pick(REMARKS)}`));
        }
    }

    private beginTurn(): void {
        if (this.turn) this.add(...this.dialect.turnEnd(this.turn, 'completed'));
        this.turns += 1;
        this.turn = this.pace.id();
        this.stepsLeft = 12 + Math.floor(this.pace.random() * 12);
        this.add({ role: 'user', content: { type: 'text', text: `Request ${this.turns}` }, meta: {} });
        this.add(...this.dialect.turnStart(this.turn));
    }

    private work(): void {
        const file = `src/part-${Math.floor(this.pace.random() * 90)}.ts`;
        const tools: [string, Record<string, unknown>, string][] = [
            ['Read', { file_path: file }, 'export const part = 1;'],
            ['Bash', { command: 'npm test', description: 'Run the tests' }, '12 passed'],
            ['Edit', { file_path: file, old_string: 'part = 1', new_string: 'part = 2' }, 'The file has been updated.'],
            ['Grep', { pattern: 'part' }, file],
        ];
        const [name, input, text] = tools[Math.floor(this.pace.random() * tools.length)]!;
        this.call(name, input, text);
    }

    private call(name: string, input: Record<string, unknown>, text: string, structured?: unknown): void {
        const call = { id: this.dialect.callId(), name, input };
        this.add(...this.dialect.toolCall(this.turn, call));
        this.add(...this.dialect.toolOutcome(this.turn, call, { text, structured }));
    }

    /** Writes a call at the last place of a page, so that its result is on the next page. */
    private crossBorder(page: number): void {
        const withSubagent = page % 2 === 0;
        // Only the dialects of Claude Code and Kez say to which sub-agent a record belongs.
        const dialect = withSubagent ? this.dialects[page % 4 === 0 ? 0 : 3]! : this.dialect;
        const call: ToolCall = withSubagent
            ? { id: dialect.callId(), name: 'Task', input: { description: 'Search', prompt: `Search part ${page}` } }
            : { id: dialect.callId(), name: 'Bash', input: { command: `npm run build -- --part ${page}` } };
        this.add(...dialect.toolCall(this.turn, call));
        if (withSubagent) {
            const inner = { id: dialect.callId(), name: 'Read', input: { file_path: 'README.md' }, within: call };
            this.add(...dialect.toolCall(this.turn, inner));
            this.add(...dialect.toolOutcome(this.turn, inner, { text: '# App' }));
            this.add(...dialect.text(this.turn, 'Nothing there.', call));
        } else {
            this.allowed.push({ call, at: this.time });
        }
        this.add(...dialect.toolOutcome(this.turn, call, { text: 'done' }));
    }

    private add(...records: TranscriptRecord[]): void {
        this.records.push(...records);
    }
}

const REMARKS = [
    'that looks right.',
    'the next part is smaller.',
    'here is what I found:\n\n- the parser reads twice\n- the cache is never full',
    '`part` can stay as it is.',
] as const;
