import { deepEqual } from '@/utils/values/deepEqual';
import { isFields } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentPermissionRequest, AgentState } from '@/wire/agentState';
import type { ToolCall, ToolPermission } from '../messageTypes';
import { addEntry, changeTool, type Fold, findMainCall } from './entries';
import {
    type DecidedRequest,
    isAskedAfter,
    latestRequests,
    type OpenRequest,
    type ToolRequest,
} from './latestRequests';
import type { PermissionEntry, ToolEntry } from './state';
import { endAsOwnCall } from './toolResults';

/**
 * Permission requests live in the agent state, their tool calls in the transcript. Either may come first: a request
 * without its call stands in the transcript as a call of its own, which the record later completes.
 */
export function foldPermissions(
    fold: Fold,
    agentState: AgentState | null | undefined,
    newCallIds: ReadonlySet<string>,
    hasMoreOlder = false,
): void {
    const { state } = fold;
    if (!agentState) return;
    if (agentState !== state.agentState) {
        const before = state.requests;
        state.agentState = agentState;
        state.requests = latestRequests(agentState, state.requestedCalls);
        closeForgotten(fold, before, agentState);
        state.unlisted = [];
        for (const [callId, asked] of state.requests) foldRequest(fold, callId, asked, newCallIds);
        state.unlisted.sort((left, right) => left.createdAt - right.createdAt);
    } else {
        // This agent state was folded before. Its requests are in the transcript already, or are waiting for their
        // calls, some of which may have arrived now.
        for (const callId of newCallIds) {
            const asked = state.requests.get(callId);
            if (asked?.kind !== 'decided' || findMainCall(state, callId)) continue;
            state.permissions.set(callId, decidedEntry(asked));
        }
    }
    listDecidedCalls(fold, newCallIds, hasMoreOlder ? state.oldestAt : Number.NEGATIVE_INFINITY);
}

function foldRequest(fold: Fold, callId: string, asked: ToolRequest, newCallIds: ReadonlySet<string>): void {
    const { state } = fold;
    if (asked.kind === 'open') {
        askForCall(fold, callId, asked);
    } else if (asked.kind === 'closed') {
        closeRequest(fold, callId, asked.id);
    } else {
        const entry = findMainCall(state, callId);
        if (entry) decideCall(fold, entry, asked);
        else if (newCallIds.has(callId)) state.permissions.set(callId, decidedEntry(asked));
        else if (!asked.isStillListed)
            state.unlisted.push({ callId, createdAt: asked.request.createdAt || Date.now() });
    }
}

/**
 * Shows decided requests whose calls are not loaded. Requests from before the oldest loaded record have to wait: their
 * calls come with the older pages, and until then they would stand in the wrong place.
 */
function listDecidedCalls(fold: Fold, newCallIds: ReadonlySet<string>, since: number): void {
    const { unlisted, requests } = fold.state;
    let first = unlisted.length;
    while (first > 0 && unlisted[first - 1]!.createdAt >= since) first--;
    for (const { callId } of unlisted.splice(first)) {
        const asked = requests.get(callId);
        if (asked?.kind !== 'decided' || newCallIds.has(callId) || findMainCall(fold.state, callId)) continue;
        addDecidedCall(fold, callId, asked);
    }
}

// --- Open requests

function askForCall(fold: Fold, callId: string, { id, request, isRepeated }: OpenRequest): void {
    const { state } = fold;
    state.requestedCalls.set(id, callId);
    const entry = findMainCall(state, callId);
    if (entry && !isNews(state.permissions.get(callId), entry, id, request)) return;
    const known: PermissionEntry = {
        permission: { id, status: 'pending', askedAt: request.createdAt ?? undefined },
        arguments: request.arguments,
        createdAt: request.createdAt || Date.now(),
        isRepeated,
    };
    state.permissions.set(callId, known);
    if (!entry) {
        addRequestedCall(fold, callId, request.tool, known, { state: 'running' });
        return;
    }
    const { outcome } = entry;
    const runsAgain = isRepeated && (!outcome || outcome.writtenAt < known.createdAt);
    changePermission(fold, entry, known, runsAgain ? RUNNING : undefined);
}

function isNews(
    known: PermissionEntry | undefined,
    { tool: { permission: held } }: ToolEntry,
    id: string,
    request: AgentPermissionRequest,
): boolean {
    if (!held) return true;
    // The call's result has told how it was decided, which the agent state may not know yet.
    if (held.date !== undefined) return isAskedAfter(request, { completedAt: held.date });
    if (held.id !== id) return true;
    if (held.status !== 'pending') return isAskedAfter(request, known ?? {});
    return held.askedAt !== (request.createdAt ?? undefined) || !deepEqual(known?.arguments, request.arguments);
}

/**
 * Removes a request that is no longer open and whose decision is unknown. Its call counts as running until its result
 * comes.
 */
function closeRequest(fold: Fold, callId: string, requestId: string): void {
    const isAsked = (permission?: ToolPermission) => permission?.id === requestId && permission.status === 'pending';
    const { permissions, sidechainCalls } = fold.state;
    if (isAsked(permissions.get(callId)?.permission)) permissions.delete(callId);
    for (const entry of [findMainCall(fold.state, callId), sidechainCalls.get(callId)]) {
        if (entry && isAsked(entry.tool.permission)) changeTool(fold, entry, { permission: undefined });
    }
}

/** An agent that was started anew, as after a crash, no longer knows what it had asked. Nobody would hear an answer. */
function closeForgotten(
    fold: Fold,
    before: ReadonlyMap<string, ToolRequest>,
    { requests, completedRequests }: AgentState,
): void {
    for (const [callId, { kind, id }] of before) {
        if (kind !== 'open' || ownEntry(requests ?? {}, id) || ownEntry(completedRequests ?? {}, id)) continue;
        closeRequest(fold, callId, id);
    }
}

type Outcome = Pick<ToolCall, 'state'> & Partial<ToolCall>;

/** Shows a call that is only known from its permission request. */
function addRequestedCall(fold: Fold, callId: string, name = 'tool', known: PermissionEntry, outcome: Outcome): void {
    const { state } = fold;
    const { permission, arguments: input, createdAt } = known;
    const tool: ToolCall = {
        callId,
        name,
        input,
        createdAt,
        startedAt: null,
        completedAt: null,
        description: null,
        permission,
        ...outcome,
    };
    // Places the request between the newest record so far and the next one.
    const order = state.tracer.lastOrder + 0.5;
    const entry = addEntry(fold, { realID: null, role: 'agent', createdAt, writtenAt: createdAt, order, tool });
    state.toolIdToMessageId.set(callId, entry.id);
    const own = state.sidechainCalls.get(callId);
    if (own) placeAtRecord(fold, entry, own);
    showAmongWork(fold, callId, known);
}

/**
 * Moves the permission request of a sub-agent's call to the time of the call's record. The record itself stands among
 * the sub-agent's work, and so does the result.
 */
export function placeAtRecord(fold: Fold, asked: ToolEntry, { createdAt, writtenAt, order, tool }: ToolEntry): void {
    const { description, title = asked.tool.title } = tool;
    Object.assign(asked, { createdAt, writtenAt, order });
    const isUnfinished = asked.tool.state === 'running' || isOnlyAllowed(asked.tool);
    changeTool(fold, asked, {
        createdAt,
        ...(isUnfinished && { ...RUNNING, startedAt: createdAt, description, title }),
    });
    endAsOwnCall(fold, tool.callId);
}

/** Whether the call is only completed because its request was approved. It has yet to run, or its result to arrive. */
export const isOnlyAllowed = ({ permission, state }: ToolCall): boolean =>
    permission?.status === 'approved' && state === 'completed';

// --- Decided requests

function addDecidedCall(fold: Fold, callId: string, asked: DecidedRequest): void {
    const known = decidedEntry(asked);
    fold.state.permissions.set(callId, known);
    addRequestedCall(fold, callId, asked.request.tool, known, outcomeOf(known));
}

/** The state of a call of which only the decision is known. */
function outcomeOf({ permission, completedAt = Date.now() }: PermissionEntry): Outcome {
    return permission.status === 'approved'
        ? { state: 'completed', completedAt, result: 'Approved' }
        : { state: 'error', completedAt, result: refusalOf(permission) };
}

function decideCall(fold: Fold, entry: ToolEntry, asked: DecidedRequest): void {
    const { id, request } = asked;
    const { tool, outcome } = entry;
    const { permission: held, startedAt } = tool;
    // A decision that came with the result says more than the agent state.
    if (held?.date !== undefined) return;
    if (held?.status === 'pending' && isAskedAfter({ ...request, createdAt: held.askedAt }, request)) return;
    const before = fold.state.permissions.get(tool.callId) ?? { createdAt: 0 };
    const isDecided = held !== undefined && held.status !== 'pending';
    const isAnother = isDecided && (held.id !== id || isAskedAfter(request, before));
    const known = decidedEntry(asked);
    const { permission } = known;
    if (isDecided && !isAnother) {
        if (isSameDecision(held, permission) || (held.status === 'approved' && startedAt !== null)) return;
        permission.reason ??= held.reason;
    }

    fold.state.permissions.set(tool.callId, known);
    const runsAgain = isAnother && !outcome;
    let changes: Partial<ToolCall> | undefined;
    if (permission.status !== 'approved') {
        if (runsAgain || tool.state === 'running') changes = outcomeOf(known);
    } else if (runsAgain) {
        changes = startedAt === null ? outcomeOf(known) : RUNNING;
    }
    changePermission(fold, entry, known, changes);
}

export const RUNNING: Partial<ToolCall> = { state: 'running', completedAt: null, result: undefined };

function changePermission(fold: Fold, entry: ToolEntry, known: PermissionEntry, changes: Partial<ToolCall> = {}): void {
    const { permission, arguments: asked } = known;
    changeTool(fold, entry, { ...changes, permission, input: mergeInputs(entry.tool.input, asked) });
    showAmongWork(fold, entry.tool.callId, known);
}

/**
 * The permission request of a sub-agent's call stands in the main transcript. This adds the permission to the call
 * itself, which stands among the sub-agent's work.
 */
function showAmongWork(fold: Fold, callId: string, { permission, arguments: asked }: PermissionEntry): void {
    const own = fold.state.sidechainCalls.get(callId);
    if (own) changeTool(fold, own, { permission, input: mergeInputs(own.tool.input, asked) });
}

/**
 * The input that the user was asked about, and may have changed in their answer, counts more than that of the record.
 */
export function mergeInputs(input: unknown, asked: unknown): unknown {
    return isFields(input) && isFields(asked) ? { ...input, ...asked } : (asked ?? input);
}

function decidedEntry({ id, request, isRepeated }: DecidedRequest): PermissionEntry {
    return {
        permission: {
            id,
            status: request.status,
            reason: request.reason ?? undefined,
            mode: request.mode ?? undefined,
            allowedTools: request.allowedTools ?? request.allowTools ?? undefined,
            decision: request.decision ?? undefined,
        },
        arguments: request.arguments,
        createdAt: request.createdAt || Date.now(),
        completedAt: request.completedAt ?? undefined,
        isRepeated,
    };
}

/** What a refused call shows as its result. */
export function refusalOf({ reason }: ToolPermission): { error: string } | undefined {
    return reason ? { error: reason } : undefined;
}

function isSameDecision(left: ToolPermission, right: ToolPermission): boolean {
    return (
        left.status === right.status &&
        left.reason === right.reason &&
        left.mode === right.mode &&
        left.decision === right.decision &&
        left.allowedTools?.length === right.allowedTools?.length &&
        (left.allowedTools ?? []).every((tool, index) => tool === right.allowedTools?.[index])
    );
}
