/*
 * Builds normalized records and content blocks for tests, with defaults that a test overrides only
 * where it matters. A record builder wraps blocks such as those from text or call, and derives id,
 * time and number from one seq. Overrides are spread last, so they can break that link on purpose,
 * for example to give two records the same time.
 */
import type { Message, NormalizedBlock, NormalizedEvent, NormalizedMessage, ToolCallMessage } from '../messageTypes';

/** Records for tests. `seq` sets the record's number, its time and its id: 5 gives "m5". */

const fields = (seq: number) => ({ id: `m${seq}`, localId: null, createdAt: seq, seq, isSidechain: false });

export function fromAgent(seq: number, content: NormalizedBlock[], more: Partial<NormalizedMessage> = {}) {
    return { ...fields(seq), role: 'agent', content, ...more } as NormalizedMessage;
}

export function fromUser(seq: number, text: string, more: Partial<NormalizedMessage> = {}) {
    return { ...fields(seq), role: 'user', content: { type: 'text', text }, ...more } as NormalizedMessage;
}

export function event(seq: number, content: NormalizedEvent): NormalizedMessage {
    return { ...fields(seq), role: 'event', content };
}

/**
 * Blocks share this one uuid, so a test that depends on links between entries has to set its own.
 */
const origin = { uuid: 'u', parentUUID: null };

export function text(words: string): NormalizedBlock {
    return { type: 'text', text: words, ...origin };
}

export function call(id: string, more: { name?: string; input?: unknown; title?: string } = {}): NormalizedBlock {
    return { type: 'tool-call', id, name: 'Bash', input: {}, description: null, ...origin, ...more };
}

export function outcome(id: string, content: unknown = 'ok', isError = false): NormalizedBlock {
    return { type: 'tool-result', tool_use_id: id, content, is_error: isError, ...origin };
}

export function findCall(messages: readonly Message[], callId: string): ToolCallMessage | undefined {
    return messages.find((message) => message.kind === 'tool-call' && message.tool.callId === callId) as
        | ToolCallMessage
        | undefined;
}
