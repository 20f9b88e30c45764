import type { ToolPermission, ToolResultBlock } from '../messageTypes';
import { changeTool, type Fold, findMainCall, inReadingOrder } from './entries';
import type { ReducerState, ToolEntry, ToolResult } from './state';
import type { TracedMessage } from './tracer';
import { processTodoResult } from './usage';

/** The results of tool calls. */

/**
 * The first result of a call counts. If the call has not been seen yet, the result is kept for it, because pages arrive
 * newest first. It is also kept for a sub-agent's call whose place is not known yet.
 */
export function foldToolResult(fold: Fold, record: TracedMessage, block: ToolResultBlock): void {
    const { createdAt, writtenAt = createdAt, order, isSidechain } = record;
    const result: ToolResult = { block, createdAt, writtenAt, order, isSidechain };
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

/**
 * Whether the result is from an earlier run. A call that asked again and ran again has a result for each run, and the
 * last run's result counts.
 */
function isOfEarlierRun({ permissions }: ReducerState, callId: string, result: ToolResult | undefined): boolean {
    const asked = permissions.get(callId);
    return result !== undefined && asked?.isRepeated === true && result.writtenAt < asked.createdAt;
}

/**
 * Called when the call's record has arrived. Adds the result that came before the record, unless the call has an
 * earlier result by now.
 */
export function takeEarlyResult(fold: Fold, entry: ToolEntry | undefined, callId: string): void {
    const result = fold.state.earlyResults.get(callId);
    if (!result) return;
    if (!entry?.isStray) fold.state.earlyResults.delete(callId);
    if (entry) finishCall(fold, entry, result);
}

/**
 * The permission request of a sub-agent's call stands in the main transcript. This gives the request the result that
 * the call itself has among the sub-agent's work.
 */
export function endAsOwnCall(fold: Fold, callId: string): void {
    const asked = findMainCall(fold.state, callId);
    const outcome = fold.state.sidechainCalls.get(callId)?.outcome;
    if (asked?.realID === null && outcome) finishCall(fold, asked, outcome);
}

/**
 * Called with a new agent state. If it shows that a call has asked again, the call takes the result of its last run,
 * which may have arrived before this agent state.
 */
export function takeLaterResults(fold: Fold): void {
    const { requests, earlyResults, sidechainCalls } = fold.state;
    for (const [callId, { isRepeated }] of requests) {
        const result = isRepeated && earlyResults.get(callId);
        const entries = [findMainCall(fold.state, callId), sidechainCalls.get(callId)];
        const told = entries.flatMap((entry) => (entry?.realID ? entry : []));
        if (!result || told.length === 0) continue;
        // A call that has still to move to its sub-agent's work is folded again there.
        if (!told.some(({ isStray }) => isStray)) earlyResults.delete(callId);
        for (const entry of told) finishCall(fold, entry, result);
        endAsOwnCall(fold, callId);
    }
}

export function finishCall(fold: Fold, entry: ToolEntry, result: ToolResult): void {
    const { tool, outcome } = entry;
    const { block, createdAt, isSidechain } = result;
    const isOld = isOfEarlierRun(fold.state, tool.callId, result);
    if (isOld && tool.permission?.status === 'pending') return;
    const isLastRun = !isOld && isOfEarlierRun(fold.state, tool.callId, outcome);
    if (tool.state !== 'running' && !isLastRun) {
        // The call may have asked again and run again, which only a later agent state will show. Its second result is
        // kept until then.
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
    // A sub-agent's todo list is not that of the session.
    if (tool.name === 'TodoWrite' && !block.is_error && !isSidechain) {
        processTodoResult(fold.state, block.content, result);
    }
}

export function isRefused({ status }: ToolPermission): boolean {
    return status === 'denied' || status === 'canceled';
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
