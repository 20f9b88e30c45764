import type { ToolCall, ToolCallBlock, ToolPermission, ToolResultBlock } from '../messageTypes';
import { addEntry, changeTool, type Fold, findMainCall, inReadingOrder } from './entries';
import { mergeInputs, refusalOf } from './permissions';
import type { ReducerState, ToolEntry, ToolResult } from './state';
import type { TracedMessage } from './tracer';
import { processTodoResult } from './usage';

/** Tool calls of the main transcript, and what became of them. */

/** A call as its record tells of it. */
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
    const { id: realID, createdAt, meta, turn, isSidechain: isStray } = record;
    const entry = addEntry(fold, { realID, role: 'agent', createdAt, order, meta, turn, tool, isStray });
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

function isRefused({ status }: ToolPermission): boolean {
    return status === 'denied' || status === 'canceled';
}

/**
 * The record of a call that only its permission request had told of. From now on it stands at the record's time: the request
 * has its own from the computer's clock, by which it might stand above the words that explain it.
 */
function completeRequestedCall(fold: Fold, entry: ToolEntry, { record, order, block }: ToldCall): void {
    const { tool } = entry;
    const { id: realID, createdAt, meta, turn, isSidechain: isStray } = record;
    Object.assign(entry, { realID, createdAt, order, meta, turn, isStray });
    // "Approved" was only what the request could tell: the call has yet to run, or its result to be put in.
    const unfinished = tool.permission?.status === 'approved' && tool.state === 'completed';
    changeTool(fold, entry, {
        name: block.name,
        input: mergeInputs(block.input, tool.input),
        description: block.description,
        title: block.title || tool.title,
        createdAt,
        startedAt: createdAt,
        ...(unfinished && { state: 'running', completedAt: null, result: undefined }),
    });
}

/**
 * Some agents tell of a call twice: when they ask for it and when they run it. The first record gives it its name and
 * place, the last one the rest.
 */
function mergeRepeatedCall(fold: Fold, entry: ToolEntry, { record, order, block }: ToldCall): void {
    const { tool } = entry;
    const { createdAt, meta, turn } = record;
    // This app showed the user's picture by its own clock, and now has the relay's copy of it.
    const isOwn = entry.realID === record.localId;
    if (isOwn || inReadingOrder({ createdAt, order }, entry) < 0) {
        const asked = fold.state.permissions.get(block.id);
        Object.assign(entry, { createdAt, order, meta, turn: entry.turn ?? turn, ...(isOwn && { realID: record.id }) });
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

// --- Results

/**
 * The first result counts. One whose call has not been seen is kept for it, because pages arrive newest first, and so is
 * that of a sub-agent's call which has yet to find its place.
 */
export function foldToolResult(fold: Fold, record: TracedMessage, block: ToolResultBlock): void {
    const { createdAt, order, isSidechain } = record;
    const result: ToolResult = { block, createdAt, order, isSidechain };
    const entry = findMainCall(fold.state, block.tool_use_id);
    const subagents = fold.state.sidechainCalls.get(block.tool_use_id);
    if (entry) finishCall(fold, entry, result);
    if (subagents) finishCall(fold, subagents, result);
    else if (!entry || entry.realID === null || entry.isStray) keepEarlyResult(fold.state, result);
}

export function keepEarlyResult(state: ReducerState, result: ToolResult): void {
    const callId = result.block.tool_use_id;
    const held = state.earlyResults.get(callId);
    const wasOld = isOfEarlierRun(state, callId, held);
    const isBetter =
        isOfEarlierRun(state, callId, result) === wasOld ? held && inReadingOrder(result, held) < 0 : wasOld;
    if (!held || isBetter) state.earlyResults.set(callId, result);
}

/** A call that asked again, and ran again, has a result of each run. The last run's counts. */
function isOfEarlierRun({ permissions }: ReducerState, callId: string, result: ToolResult | undefined): boolean {
    const asked = permissions.get(callId);
    return result !== undefined && asked?.isRepeated === true && result.createdAt < asked.createdAt;
}

/** The call's record is here: puts in the result that came before it, unless there is an earlier one by now. */
export function takeEarlyResult(fold: Fold, entry: ToolEntry | undefined, callId: string): void {
    const result = fold.state.earlyResults.get(callId);
    if (!result) return;
    if (!entry?.isStray) fold.state.earlyResults.delete(callId);
    if (entry) finishCall(fold, entry, result);
}

/** The agent state is new. Calls that have asked again take the results that came before it. */
export function takeLaterResults(fold: Fold): void {
    const { requests, earlyResults, sidechainCalls } = fold.state;
    for (const [callId, { isRepeated }] of requests) {
        const result = isRepeated && earlyResults.get(callId);
        const entries = [findMainCall(fold.state, callId), sidechainCalls.get(callId)];
        const told = entries.flatMap((entry) => (entry?.realID ? entry : []));
        if (!result || told.length === 0) continue;
        earlyResults.delete(callId);
        for (const entry of told) finishCall(fold, entry, result);
    }
}

export function finishCall(fold: Fold, entry: ToolEntry, result: ToolResult): void {
    const { tool, outcome } = entry;
    const { block, createdAt, isSidechain } = result;
    const isOld = isOfEarlierRun(fold.state, tool.callId, result);
    if (isOld && tool.permission?.status === 'pending') return;
    const isLastRun = !isOld && isOfEarlierRun(fold.state, tool.callId, outcome);
    if (tool.state !== 'running' && !isLastRun) {
        // It may have asked again and run again, of which the agent state has yet to tell.
        if (outcome && inReadingOrder(outcome, result) < 0) keepEarlyResult(fold.state, result);
        return;
    }
    entry.outcome = result;
    changeTool(fold, entry, {
        state: block.is_error ? 'error' : 'completed',
        result: block.content,
        completedAt: createdAt,
        permission: permissionFromResult(block, tool.permission),
    });
    // A sub-agent's list is its own affair.
    if (tool.name === 'TodoWrite' && !block.is_error && !isSidechain) {
        processTodoResult(fold.state, block.content, createdAt);
    }
}

function permissionFromResult(
    { tool_use_id, permissions, isRefused: isNo }: ToolResultBlock,
    held: ToolPermission | undefined,
): ToolPermission | undefined {
    if (!permissions)
        return isNo && !(held && isRefused(held)) ? { id: held?.id ?? tool_use_id, status: 'denied' } : held;
    const { result, date, mode, allowedTools, decision } = permissions;
    return {
        ...held,
        id: tool_use_id,
        status: result === 'approved' ? 'approved' : 'denied',
        date,
        mode,
        allowedTools,
        decision: decision ?? held?.decision,
    };
}
