import { fieldsOf } from '@/utils/values/fields';
import type { Message, ToolCall } from '../messageTypes';
import { findWork } from './entries';
import type { ReducerMessage, ReducerState } from './state';

/** The message as a person sees it; nothing for an entry that has nothing to show. */
export function convertReducerMessageToMessage(
    entry: ReducerMessage,
    state: ReducerState,
    above: readonly ReducerMessage[] = [],
): Message | undefined {
    entry.view ??= buildMessage(entry, state, above);
    return entry.view;
}

function buildMessage(
    entry: ReducerMessage,
    state: ReducerState,
    above: readonly ReducerMessage[],
): Message | undefined {
    const { id, createdAt, writtenAt, order, isUnsent, sortAt, meta, text, tool, event } = entry;
    if (entry.role === 'user') {
        if (text === undefined) return undefined;
        const { localId = null, claudeUuid, codexItemId, pending, sendError, sortOrder, author, isRepeated } = entry;
        return {
            kind: 'user-text',
            id,
            createdAt,
            order,
            meta,
            localId,
            text,
            ...(isUnsent && { isUnsent }),
            ...(meta?.displayText && { displayText: meta.displayText }),
            ...(claudeUuid && { claudeUuid }),
            ...(codexItemId && { codexItemId }),
            ...(pending && { pending }),
            ...(sendError !== undefined && { sendError }),
            ...(sortAt !== undefined && { sortAt }),
            ...(sortOrder !== undefined && { sortOrder }),
            ...(author && { author }),
            ...(isRepeated && { isRepeated }),
        };
    }
    // Every field is written out: thousands of these are made at a time, and object spread would take ten times as
    // long.
    const turn = entry.turn || undefined;
    if (text !== undefined) {
        const { isThinking, endsTurn } = entry;
        const localId = null;
        return {
            kind: 'agent-text',
            id,
            createdAt,
            writtenAt,
            order,
            meta,
            localId,
            text,
            isThinking,
            endsTurn,
            turn,
        };
    }
    if (tool) {
        const children = entry.realID === null ? [] : childrenOf(entry, tool, state, above);
        const localId = null;
        return {
            kind: 'tool-call',
            id,
            createdAt,
            writtenAt,
            order,
            isUnsent,
            sortAt,
            meta,
            localId,
            tool,
            children,
            turn,
        };
    }
    return event && { kind: 'agent-event', id, createdAt, writtenAt, order, meta, event, turn };
}

function childrenOf(
    owner: ReducerMessage,
    tool: ToolCall,
    state: ReducerState,
    above: readonly ReducerMessage[],
): Message[] {
    const chain = findWork(state, tool.callId);
    const path = [...above, owner];
    const children: Message[] = [];
    for (let index = countRepeatedPrompts(tool, chain); index < chain.length; index++) {
        const entry = chain[index]!;
        // Malformed records can make a call part of the work that it started itself.
        const child = path.includes(entry) ? undefined : convertReducerMessageToMessage(entry, state, path);
        if (child) children.push(child);
    }
    return children;
}

/** The number of entries at the beginning of a sub-agent's work that only repeat the prompt from its call. */
function countRepeatedPrompts({ input }: ToolCall, chain: readonly ReducerMessage[]): number {
    const { prompt } = fieldsOf(input);
    const told = typeof prompt === 'string' ? prompt.trim() : '';
    if (!told) return 0;
    const start = chain.findIndex(({ text, isThinking }) => isThinking || text?.trim() !== told);
    return start < 0 ? chain.length : start;
}
