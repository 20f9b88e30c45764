import type { NormalizedAgentMessage, NormalizedBlock } from '../messageTypes';
import { addEntry, addText, blocksOf, type Fold, findMainCall, inReadingOrder } from './entries';
import { mergeInputs, placeAtRecord } from './permissions';
import type { ReducerState } from './state';
import { startCall } from './toolCalls';
import { endAsOwnCall, finishCall, keepEarlyResult, takeEarlyResult } from './toolResults';
import type { TracedMessage } from './tracer';

/** The work of sub-agents, shown under the tool calls that started them. */

type SidechainRecord = TracedMessage & NormalizedAgentMessage & { sidechainId: string };

export function isSidechainRecord(record: TracedMessage): record is SidechainRecord {
    return record.sidechainId !== undefined && record.role === 'agent';
}

/**
 * Removes sub-agents' records from the main transcript. They stood there as long as the call that started their
 * sub-agent was not loaded, and can now be folded again under that call. Returns the ids of the removed messages.
 */
export function takeBackStrays(state: ReducerState, records: readonly SidechainRecord[]): string[] {
    const strays = new Set<string | null>();
    for (const { id, content } of records) {
        if (!state.messageIds.delete(id)) continue;
        strays.add(id);
        for (const block of content) {
            if (block.type !== 'tool-result') continue;
            const { tool_use_id: callId } = block;
            if (state.earlyResults.get(callId)?.block === block) state.earlyResults.delete(callId);
        }
    }
    if (strays.size === 0) return [];
    const removed: string[] = [];
    for (const [displayId, { realID, tool }] of state.messages) {
        if (!strays.has(realID)) continue;
        removed.push(displayId);
        state.messages.delete(displayId);
        if (!tool) continue;
        state.toolIdToMessageId.delete(tool.callId);
        // The call's permission request was removed with the call, but has to stay in the main transcript, where it can
        // be answered. Forgetting the agent state makes the reducer fold all requests again, which adds this one anew.
        if (state.permissions.delete(tool.callId)) state.agentState = undefined;
    }
    return removed;
}

export function foldSidechains(fold: Fold, records: SidechainRecord[]): void {
    const { messageIds, sidechainCalls } = fold.state;
    for (const record of records.sort(inReadingOrder)) {
        if (messageIds.has(record.id)) continue;
        messageIds.set(record.id, record.id);
        for (const { order, block } of blocksOf(record)) foldBlock(fold, record, order, block);
    }
    for (const { content } of records) {
        for (const block of content) {
            if (block.type !== 'tool-call') continue;
            takeEarlyResult(fold, sidechainCalls.get(block.id), block.id);
            endAsOwnCall(fold, block.id);
        }
    }
}

function foldBlock(fold: Fold, record: SidechainRecord, order: number, block: NormalizedBlock): void {
    const { id: realID, createdAt, writtenAt, meta, turn, sidechainId } = record;
    const fields = { realID, createdAt, writtenAt, order, meta, turn, sidechainId };
    switch (block.type) {
        case 'link':
            return;
        case 'sidechain':
            addEntry(fold, { ...fields, role: 'user', text: block.prompt });
            return;
        case 'text':
        case 'thinking':
            addText(fold, record, order, block);
            return;
        case 'tool-call': {
            const { state } = fold;
            const asked = findMainCall(state, block.id);
            const permission = asked?.tool.permission;
            const input = mergeInputs(block.input, state.permissions.get(block.id)?.arguments);
            const tool = { ...startCall(record, block), input, permission };
            const entry = addEntry(fold, { ...fields, role: 'agent', tool });
            state.sidechainCalls.set(block.id, entry);
            if (asked?.realID === null) placeAtRecord(fold, asked, entry);
            return;
        }
        case 'tool-result': {
            const result = { block, createdAt, writtenAt: writtenAt ?? createdAt, order, isSidechain: true };
            const entry = fold.state.sidechainCalls.get(block.tool_use_id);
            const asked = findMainCall(fold.state, block.tool_use_id);
            if (entry) finishCall(fold, entry, result);
            else keepEarlyResult(fold.state, result);
            if (asked) finishCall(fold, asked, result);
            return;
        }
        default:
            block satisfies never;
    }
}
