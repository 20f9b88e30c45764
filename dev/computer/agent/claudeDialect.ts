/*
 * Writes steps as `output` records that are linked by parent uuid. Message and tool methods build
 * a message body and hand it to `chain`, which draws the uuid, picks the parent and remembers the
 * new record as the next parent. That memory moves on as soon as a method is called, so the
 * returned records must be appended, in the order of the calls, or later ones point to a parent
 * that is not in the transcript. Turn starts and ends are inherited as envelopes and take no place
 * in the chain.
 */
import type { SessionUsage } from '@/wire/sessionEnvelope';
import { EnvelopeDialect, type ToolCall, type ToolOutcome, type TranscriptRecord } from './dialect';

/** Claude Code's own output. Its records form a chain by uuid, and each sub-agent a chain of its own beside it. */
export class ClaudeDialect extends EnvelopeDialect {
    override model = 'claude-opus-5';
    /**
     * Null until the first record outside a sub-agent, which therefore has no parent.
     */
    private lastUuid: string | null = null;
    /** The newest record of each sub-agent, by the id of the call that started it. */
    private readonly lastUuidWithin = new Map<string, string>();

    override callId(): string {
        return `toolu_${this.pace.id()}`;
    }

    override thinking(_turn: string, thinking: string, within?: ToolCall): TranscriptRecord[] {
        return this.assistant([{ type: 'thinking', thinking }], within);
    }

    override text(_turn: string, text: string, within?: ToolCall): TranscriptRecord[] {
        return this.assistant([{ type: 'text', text }], within);
    }

    override toolCall(_turn: string, call: ToolCall): TranscriptRecord[] {
        const { id, name, input, description, within } = call;
        // The description comes first in the spread, so an input with a `description` of its own
        // keeps that one.
        const block = { type: 'tool_use', id, name, input: description ? { description, ...input } : input };
        return this.assistant([block], within);
    }

    override toolOutcome(_turn: string, call: ToolCall, outcome: ToolOutcome): TranscriptRecord[] {
        const { text, structured, isError = false } = outcome;
        const block = { type: 'tool_result', tool_use_id: call.id, content: text, is_error: isError };
        const data = { type: 'user', message: { role: 'user', content: [block] } };
        // The structured result sits beside the message, not within it, and the key is left out
        // when there is none. The outcome goes to the chain its call was made in, so the result of
        // a task itself lands on the main chain.
        return this.chain(structured === undefined ? data : { ...data, toolUseResult: structured }, call.within);
    }

    /**
     * Usage travels on an assistant message with empty content, which still takes a link in the
     * main chain.
     */
    override usage(_turn: string, usage: SessionUsage): TranscriptRecord[] {
        const message = { role: 'assistant', model: this.model, content: [], usage };
        return this.chain({ type: 'assistant', message });
    }

    /** What somebody typed into the agent's own terminal. */
    typedInTerminal(text: string): TranscriptRecord[] {
        return this.chain({ type: 'user', message: { role: 'user', content: text } });
    }

    private assistant(content: unknown[], within?: ToolCall): TranscriptRecord[] {
        return this.chain({ type: 'assistant', message: { role: 'assistant', model: this.model, content } }, within);
    }

    private chain(data: Record<string, unknown>, within?: ToolCall): TranscriptRecord[] {
        const uuid = this.pace.uuid();
        if (!within) {
            const record = output({ ...data, uuid, parentUuid: this.lastUuid, isSidechain: false });
            this.lastUuid = uuid;
            return [record];
        }
        const records: TranscriptRecord[] = [];
        // The agent id is derived from the call id, so it is the same for each record of one
        // sub-agent: a call id ending in `x1234567` gives `a1234567`.
        const subagent = { isSidechain: true, agentId: `a${within.id.slice(-7)}` };
        let parentUuid = this.lastUuidWithin.get(within.id);
        if (!parentUuid) {
            // A sub-agent's chain begins with the prompt of its call, by which the app finds that call.
            parentUuid = this.pace.uuid();
            const message = { role: 'user', content: within.input.prompt };
            records.push(output({ type: 'user', uuid: parentUuid, parentUuid: null, ...subagent, message }));
        }
        records.push(output({ ...data, uuid, parentUuid, ...subagent }));
        // The first record within a call returns two, the prompt P without a parent and then R
        // with parent P. The next returns one, with parent R. `lastUuid` stays untouched, so the
        // main chain goes on as if the sub-agent were not there.
        this.lastUuidWithin.set(within.id, uuid);
        return records;
    }
}

function output(data: Record<string, unknown>): TranscriptRecord {
    return { role: 'agent', content: { type: 'output', data } };
}
