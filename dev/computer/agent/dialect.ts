import type { SessionTurnEndStatus, SessionUsage } from '@/wire/sessionEnvelope';
import type { Pace } from '../pace';

/** A record of the transcript before it is sealed. */
export interface TranscriptRecord {
    role: 'user' | 'agent' | 'session';
    content: unknown;
    meta?: Record<string, unknown>;
}

export interface ToolCall {
    id: string;
    name: string;
    input: Record<string, unknown>;
    title?: string;
    description?: string;
    /** The task whose sub-agent makes this call. */
    within?: ToolCall;
}

export interface ToolOutcome {
    text: string;
    /** A structured result, which only some dialects can carry. */
    structured?: unknown;
    isError?: boolean;
}

/** How one harness writes down what its agent does. Most methods return the records to append, in order. */
export interface Dialect {
    /** The model on which the agent runs now. */
    model: string;
    callId(): string;
    turnStart(turn: string): TranscriptRecord[];
    thinking(turn: string, text: string, within?: ToolCall): TranscriptRecord[];
    text(turn: string, text: string, within?: ToolCall): TranscriptRecord[];
    toolCall(turn: string, call: ToolCall): TranscriptRecord[];
    toolOutcome(turn: string, call: ToolCall, outcome: ToolOutcome): TranscriptRecord[];
    usage(turn: string, usage: SessionUsage): TranscriptRecord[];
    turnEnd(turn: string, status: SessionTurnEndStatus): TranscriptRecord[];
}

export interface DialectOptions {
    pace: Pace;
    /** The time to write into records. A made-up history needs times in the past. */
    now?: () => number;
}

export interface EnvelopeFields {
    role?: 'user' | 'agent';
    turn?: string;
    subagent?: string;
    /** Who wrote the message, if several people share the session. */
    author?: { id: string; name: string; owner: boolean };
    usage?: SessionUsage;
}

/**
 * The session protocol. It is the only dialect that says when a turn begins and ends, so most others borrow that from
 * it.
 */
export class EnvelopeDialect implements Dialect {
    model = 'default';
    protected readonly pace: Pace;
    protected readonly now: () => number;

    constructor({ pace, now = Date.now }: DialectOptions) {
        this.pace = pace;
        this.now = now;
    }

    /** Wraps an event. Without `turn` the event belongs to no turn, as a receipt does. */
    envelope(ev: Record<string, unknown>, { role = 'agent', ...fields }: EnvelopeFields = {}): TranscriptRecord {
        const data = { id: this.pace.id(), time: this.now(), role, ...fields, ev };
        return { role: 'session', content: { type: 'session', data } };
    }

    callId(): string {
        // The id of a call also names the sub-agent that the call starts, so it has to be valid as both.
        return this.pace.id();
    }

    turnStart(turn: string): TranscriptRecord[] {
        return [this.envelope({ t: 'turn-start' }, { turn })];
    }

    thinking(turn: string, text: string, within?: ToolCall): TranscriptRecord[] {
        return [this.envelope({ t: 'text', text, thinking: true }, { turn, subagent: within?.id })];
    }

    text(turn: string, text: string, within?: ToolCall): TranscriptRecord[] {
        return [this.envelope({ t: 'text', text }, { turn, subagent: within?.id })];
    }

    toolCall(turn: string, call: ToolCall): TranscriptRecord[] {
        const { id, name, input, description = '', within } = call;
        const subject = Object.values(input).find((value) => typeof value === 'string');
        const title = call.title || description || [name, subject].join(' ').trim();
        const ev = { t: 'tool-call-start', call: id, name, title, description, args: input };
        return [this.envelope(ev, { turn, subagent: within?.id })];
    }

    toolOutcome(turn: string, call: ToolCall, { text, isError = false }: ToolOutcome): TranscriptRecord[] {
        const ev = { t: 'tool-call-end', call: call.id, result: text, isError };
        return [this.envelope(ev, { turn, subagent: call.within?.id })];
    }

    usage(_turn: string, usage: SessionUsage): TranscriptRecord[] {
        return [this.envelope({ t: 'service', text: '' }, { usage })];
    }

    turnEnd(turn: string, status: SessionTurnEndStatus): TranscriptRecord[] {
        return [this.envelope({ t: 'turn-end', status }, { turn })];
    }
}

/** An event that shows as a line of its own in the transcript. It is the same in every dialect. */
export function eventRecord(pace: Pace, data: Record<string, unknown>): TranscriptRecord {
    return { role: 'agent', content: { type: 'event', id: pace.id(), data } };
}
