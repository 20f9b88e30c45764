import type { NormalizedBlock, ToolCall } from '../messageTypes';
import type { ReducerMessage, ReducerState, ToolEntry } from './state';
import type { TracedMessage } from './tracer';

/**
 * One call of the reducer: the state, and the ids of the displayed messages that the call has changed, in that order.
 */
export interface Fold {
    state: ReducerState;
    changed: Set<string>;
}

function allocateId({ displayIds }: ReducerState): string {
    let id = '';
    while (!id || displayIds.has(id)) id = Math.random().toString(36).slice(2, 15);
    displayIds.add(id);
    return id;
}

/** Adds a message to the main transcript, or to the sub-agent's work that it names. */
export function addEntry<Entry extends Omit<ReducerMessage, 'id'>>(fold: Fold, fields: Entry): Entry & { id: string } {
    const { state } = fold;
    const entry = { ...fields, id: allocateId(state) };
    if (entry.sidechainId === undefined) {
        state.messages.set(entry.id, entry);
    } else {
        const chain = state.sidechains.get(entry.sidechainId) ?? [];
        let place = chain.length;
        while (place > 0 && inReadingOrder(entry, chain[place - 1]!) < 0) place--;
        chain.splice(place, 0, entry);
        state.sidechains.set(entry.sidechainId, chain);
    }
    touch(fold, entry);
    return entry;
}

/** The blocks of one record, each with a place of its own: they share the record's time and have to stay in order. */
export function blocksOf<Source extends { content: readonly NormalizedBlock[]; order: number }>(
    record: Source,
): { record: Source; order: number; block: NormalizedBlock }[] {
    const { content, order } = record;
    return content.map((block, index) => ({ record, order: order + index / content.length, block }));
}

export function addText(
    fold: Fold,
    { id: realID, createdAt, writtenAt, meta, turn, sidechainId }: TracedMessage,
    order: number,
    block: Extract<NormalizedBlock, { type: 'text' | 'thinking' }>,
): ReducerMessage {
    const fields = { realID, role: 'agent', createdAt, writtenAt, order, meta, turn, sidechainId } as const;
    if (block.type === 'text') return addEntry(fold, { ...fields, text: block.text, endsTurn: block.endsTurn });
    return addEntry(fold, { ...fields, text: `*${block.thinking}*`, isThinking: true });
}

/** A place in the transcript's order. */
export interface Placed {
    createdAt: number;
    order: number;
}

export function inReadingOrder(left: Placed, right: Placed): number {
    return left.createdAt - right.createdAt || left.order - right.order;
}

/** Marks a message as changed, and with it the calls under which it is shown. */
export function touch({ state, changed }: Fold, entry: ReducerMessage): void {
    const passed = new Set<ReducerMessage>();
    for (let shown: ReducerMessage | undefined = entry; shown && !passed.has(shown); ) {
        passed.add(shown);
        shown.view = undefined;
        if (shown.sidechainId === undefined) {
            changed.add(shown.id);
            return;
        }
        shown = findOwner(state, shown.sidechainId);
    }
}

export function changeTool(fold: Fold, entry: ToolEntry, changes: Partial<ToolCall>): void {
    entry.tool = { ...entry.tool, ...changes };
    touch(fold, entry);
}

export function findMainCall(state: ReducerState, callId: string): ToolEntry | undefined {
    const entry = state.messages.get(state.toolIdToMessageId.get(callId) ?? '');
    return entry?.tool && (entry as ToolEntry);
}

/**
 * The call under which a sub-agent's work is shown. A call that is only known from its permission request has no work
 * yet.
 */
function findOwner(state: ReducerState, sidechainId: string): ReducerMessage | undefined {
    return findStartedCall(state, state.subagents.callOf.get(sidechainId) ?? sidechainId);
}

export function findStartedCall(state: ReducerState, callId: string): ReducerMessage | undefined {
    const call = findMainCall(state, callId);
    return call && call.realID !== null ? call : state.sidechainCalls.get(callId);
}

/** Everything that sub-agents have done for a call, oldest first. */
export function findWork({ sidechains, subagents }: ReducerState, callId: string): readonly ReducerMessage[] {
    const pieces = [callId, ...(subagents.sidechainsOf.get(callId) ?? [])].flatMap((id) => {
        const piece = sidechains.get(id);
        return piece ? [piece] : [];
    });
    return pieces.length > 1 ? pieces.flat().sort(inReadingOrder) : (pieces[0] ?? []);
}
