/*
 * Writes thoughts, messages and tool calls as `codex` records, while call ids, usage and turn
 * boundaries come from the inherited envelope methods. A call and its result share `callId`; their
 * own `id` is new each time.
 */
import { EnvelopeDialect, type ToolCall, type ToolOutcome, type TranscriptRecord } from './dialect';

/** Codex's own records. None of them tells clients where a turn begins or ends, so envelopes do that. */
export class CodexDialect extends EnvelopeDialect {
    override thinking(_turn: string, message: string): TranscriptRecord[] {
        return [codex({ type: 'reasoning', message })];
    }

    override text(_turn: string, message: string): TranscriptRecord[] {
        return [codex({ type: 'message', message })];
    }

    override toolCall(_turn: string, { id, name, input }: ToolCall): TranscriptRecord[] {
        return [codex({ type: 'tool-call', callId: id, name, input, id: this.pace.id() })];
    }

    override toolOutcome(_turn: string, call: ToolCall, { text, structured }: ToolOutcome): TranscriptRecord[] {
        // A structured result takes the place of the text; only null or undefined falls back to
        // it.
        return [codex({ type: 'tool-call-result', callId: call.id, output: structured ?? text, id: this.pace.id() })];
    }
}

function codex(data: Record<string, unknown>): TranscriptRecord {
    return { role: 'agent', content: { type: 'codex', data } };
}
