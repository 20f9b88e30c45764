import type { SessionUsage } from '@/wire/sessionEnvelope';
import type { Pace } from '../pace';
import type { SessionRecord } from '../sessionRecord';
import type { PermissionAnswer, UserAnswers } from '../userAnswers';
import type { Dialect, ToolCall, ToolOutcome } from './dialect';
import type { Tool } from './toolbox';

/** What an agent does in one turn. */
export type Script = (turn: Turn) => Promise<void>;

export interface TurnHost {
    readonly record: SessionRecord;
    readonly dialect: Dialect;
    readonly answers: UserAnswers;
    readonly pace: Pace;
    /** Whether the user decides about this call, by the session's mode and what they allowed before. */
    asksFor(tool: Tool): boolean;
    /** Takes over the mode and the rules that came with an answer. */
    learn(tool: Tool, answer: PermissionAnswer): void;
}

export interface ToolUse {
    /** Asks the user even if the session's mode does not require it. */
    ask?: boolean;
    /** The task whose sub-agent makes the call. */
    within?: ToolCall;
    /** Runs between the call and its outcome: the work of a sub-agent. */
    during?: (call: ToolCall) => Promise<void>;
}

const REFUSED = "The user doesn't want to proceed with this tool use.";
const INTERRUPTED =
    "The user doesn't want to take this action right now. STOP what you are doing and wait for the user to tell you how to proceed.";

/** One turn under way. Its steps write the transcript in the harness's dialect, at the pace of an agent. */
export class Turn {
    readonly id: string;
    private readonly running = new Set<ToolCall>();

    constructor(
        readonly host: TurnHost,
        readonly signal: AbortSignal,
    ) {
        this.id = host.pace.id();
    }

    async start(): Promise<void> {
        this.host.record.setActivity(true, true);
        await this.host.record.append(this.host.dialect.turnStart(this.id));
    }

    async think(text: string, within?: ToolCall): Promise<void> {
        await this.pause(600);
        await this.host.record.append(this.host.dialect.thinking(this.id, text, within));
    }

    async say(text: string, within?: ToolCall): Promise<void> {
        await this.pause(900);
        await this.host.record.append(this.host.dialect.text(this.id, text, within));
    }

    /** Returns the outcome, or null if the user refused. */
    async use(tool: Tool, { ask = false, within, during }: ToolUse = {}): Promise<ToolOutcome | null> {
        await this.pause(400);
        const { record, dialect, answers } = this.host;
        const { name, input, title, description } = tool;
        const call: ToolCall = { id: dialect.callId(), name, input, title, description, within };
        this.running.add(call);
        await record.append(dialect.toolCall(this.id, call));
        if (ask || this.host.asksFor(tool)) {
            const answer = await answers.askPermission(call.id, { tool: name, arguments: input }, this.signal);
            this.host.learn(tool, answer);
            if (!answer.approved) {
                await this.finish(call, { text: REFUSED, isError: true });
                return null;
            }
            if (answer.updatedInput) {
                const given = answer.updatedInput.answers ?? {};
                const outcome = { text: JSON.stringify(given), structured: { ...input, answers: given } };
                await this.finish(call, outcome);
                return outcome;
            }
        }
        await during?.(call);
        await this.pause(700);
        const outcome = await tool.perform();
        await this.finish(call, outcome);
        return outcome;
    }

    /** Begins a call that lasts until `finish`, for scenes in which more happens during a call than a `Tool` can do. */
    async begin(name: string, input: Record<string, unknown>): Promise<ToolCall> {
        await this.pause(400);
        const call = { id: this.host.dialect.callId(), name, input };
        this.running.add(call);
        await this.host.record.append(this.host.dialect.toolCall(this.id, call));
        return call;
    }

    async finish(call: ToolCall, outcome: ToolOutcome): Promise<void> {
        this.signal.throwIfAborted();
        this.running.delete(call);
        await this.host.record.append(this.host.dialect.toolOutcome(this.id, call, outcome));
    }

    /** Ends open requests, then running calls, then the turn itself: clients need them in this order. */
    async end(status: 'completed' | 'failed' | 'cancelled'): Promise<SessionUsage> {
        const { record, dialect, answers, pace } = this.host;
        await answers.cancelAll();
        for (const call of this.running) {
            await record.append(dialect.toolOutcome(this.id, call, { text: INTERRUPTED, isError: true }));
        }
        this.running.clear();
        const usage = {
            input_tokens: 100 + Math.floor(pace.random() * 900),
            cache_creation_input_tokens: 20,
            cache_read_input_tokens: 3000 + Math.floor(pace.random() * 40_000),
            output_tokens: 50 + Math.floor(pace.random() * 500),
            context_window: 200_000,
        };
        await record.append([...dialect.usage(this.id, usage), ...dialect.turnEnd(this.id, status)]);
        return usage;
    }

    /** Keeps the turn going until somebody stops it. */
    async stay(): Promise<never> {
        this.signal.throwIfAborted();
        return new Promise((_, reject) => {
            this.signal.addEventListener('abort', () => reject(this.signal.reason), { once: true });
        });
    }

    async pause(ms: number): Promise<void> {
        await this.host.pace.wait(ms * (0.5 + this.host.pace.random()), this.signal);
    }
}
