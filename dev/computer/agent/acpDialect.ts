/*
 * Writes an agent's steps as records of content type `acp`, each stamped with the provider given
 * at construction. Calls and their outcomes are tied together by `callId`, while the separate `id`
 * in them is drawn fresh from the pace. The turn that callers pass is not written into these
 * records. An inner envelope dialect supplies call ids and the second usage record.
 */
import type { SessionTurnEndStatus, SessionUsage } from '@/wire/sessionEnvelope';
import {
    type Dialect,
    type DialectOptions,
    EnvelopeDialect,
    type ToolCall,
    type ToolOutcome,
    type TranscriptRecord,
} from './dialect';

type AcpProvider = 'gemini' | 'codex' | 'claude' | 'opencode';

/** The agent client protocol, as Gemini speaks it. */
export class AcpDialect implements Dialect {
    model = 'gemini-2.5-pro';
    private readonly envelopes: EnvelopeDialect;

    constructor(
        private readonly options: DialectOptions,
        private readonly provider: AcpProvider = 'gemini',
    ) {
        this.envelopes = new EnvelopeDialect(options);
    }

    callId(): string {
        return this.envelopes.callId();
    }

    turnStart(): TranscriptRecord[] {
        return [this.acp({ type: 'task_started', id: this.options.pace.id() })];
    }

    thinking(_turn: string, text: string): TranscriptRecord[] {
        return [this.acp({ type: 'thinking', text })];
    }

    text(_turn: string, message: string): TranscriptRecord[] {
        return [this.acp({ type: 'message', message })];
    }

    toolCall(_turn: string, { id, name, input }: ToolCall): TranscriptRecord[] {
        return [this.acp({ type: 'tool-call', callId: id, name, input, id: this.options.pace.id() })];
    }

    /**
     * `callId` repeats the id that `toolCall` wrote, so the same call object has to be passed to
     * both. A structured result is not carried here.
     */
    toolOutcome(_turn: string, call: ToolCall, { text, isError = false }: ToolOutcome): TranscriptRecord[] {
        const id = this.options.pace.id();
        return [this.acp({ type: 'tool-result', callId: call.id, output: text, id, isError })];
    }

    /** The app does not show this protocol's token counts, so the usage is also sent as an envelope. */
    usage(turn: string, usage: SessionUsage): TranscriptRecord[] {
        // Cache tokens stay out of the total: 500 in and 200 out give 700, whatever was read from
        // the cache. The envelope after it carries the full usage.
        const total = usage.input_tokens + usage.output_tokens;
        return [this.acp({ type: 'token_count', total }), ...this.envelopes.usage(turn, usage)];
    }

    turnEnd(_turn: string, status: SessionTurnEndStatus): TranscriptRecord[] {
        // Any status but `completed`, such as `failed` or `cancelled`, becomes `turn_aborted`.
        const type = status === 'completed' ? 'task_complete' : 'turn_aborted';
        return [this.acp({ type, id: this.options.pace.id() })];
    }

    private acp(data: Record<string, unknown>): TranscriptRecord {
        return { role: 'agent', content: { type: 'acp', provider: this.provider, data } };
    }
}
