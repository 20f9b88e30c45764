import type { ToolCall, ToolCallBlock } from '../messageTypes';
import { addEntry, changeTool, type Fold, findMainCall, inReadingOrder } from './entries';
import { isOnlyAllowed, mergeInputs, RUNNING, refusalOf } from './permissions';
import type { ToolEntry } from './state';
import { isRefused } from './toolResults';
import type { TracedMessage } from './tracer';
import { isUnsent } from './userMessages';

/** Tool calls of the main transcript. */

/** A tool call as its record describes it. */
interface ToldCall {
    record: TracedMessage;
    order: number;
    block: ToolCallBlock;
}

export function foldToolCall(fold: Fold, told: ToldCall): void {
    const entry = findMainCall(fold.state, told.block.id);
    if (!entry) addToolCall(fold, told);
    else if (entry.realID === null) completeRequestedCall(fold, entry, told);
    else mergeRepeatedCall(fold, entry, told);
}

function addToolCall(fold: Fold, { record, order, block }: ToldCall): void {
    const { state } = fold;
    const known = state.permissions.get(block.id);
    const tool: ToolCall = {
        ...startCall(record, block),
        input: mergeInputs(block.input, known?.arguments),
        startedAt: record.createdAt,
        permission: known?.permission,
    };
    if (known && isRefused(known.permission)) {
        tool.state = 'error';
        tool.completedAt = known.completedAt ?? record.createdAt;
        tool.result = refusalOf(known.permission);
    }
    const { id: realID, createdAt, writtenAt, meta, turn, isSidechain: isStray } = record;
    const entry = addEntry(fold, {
        realID,
        role: 'agent',
        createdAt,
        writtenAt,
        order,
        isUnsent: isUnsent(record),
        meta,
        turn,
        tool,
        isStray,
    });
    state.toolIdToMessageId.set(block.id, entry.id);
}

export function startCall({ createdAt }: TracedMessage, block: ToolCallBlock): ToolCall {
    return {
        callId: block.id,
        name: block.name,
        state: 'running',
        input: block.input,
        createdAt,
        startedAt: null,
        completedAt: null,
        description: block.description,
        ...(block.title && { title: block.title }),
    };
}

/**
 * Adds the record of a call that was only known from its permission request. The call moves to the record's time: that
 * of the request comes from the computer's clock, and could put the call above the text that explains it.
 */
function completeRequestedCall(fold: Fold, entry: ToolEntry, { record, order, block }: ToldCall): void {
    const { tool } = entry;
    const { id: realID, createdAt, writtenAt, meta, turn, isSidechain: isStray } = record;
    Object.assign(entry, { realID, createdAt, writtenAt, order, meta, turn, isStray });
    changeTool(fold, entry, {
        name: block.name,
        input: mergeInputs(block.input, tool.input),
        description: block.description,
        title: block.title || tool.title,
        createdAt,
        startedAt: createdAt,
        ...(isOnlyAllowed(tool) && RUNNING),
    });
}

/**
 * Some agents write two records of a call: when they ask for permission and when they run the call. Name and place come
 * from the first record, the rest from the last one.
 */
function mergeRepeatedCall(fold: Fold, entry: ToolEntry, { record, order, block }: ToldCall): void {
    const { tool } = entry;
    const { createdAt, writtenAt, meta, turn } = record;
    if (inReadingOrder({ createdAt, order }, entry) < 0) {
        const asked = fold.state.permissions.get(block.id);
        Object.assign(entry, { createdAt, writtenAt, order, meta, turn: entry.turn ?? turn });
        changeTool(fold, entry, {
            name: block.name,
            input: mergeInputs(mergeInputs(tool.input, block.input), asked?.arguments),
            createdAt,
            title: tool.title || block.title,
        });
    } else {
        Object.assign(entry, { realID: record.id, turn: turn ?? entry.turn });
        changeTool(fold, entry, {
            input: mergeInputs(block.input, tool.input),
            description: block.description,
            title: block.title || tool.title,
            startedAt: createdAt,
        });
    }
}
