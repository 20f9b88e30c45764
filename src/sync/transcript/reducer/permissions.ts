import type { AgentPermissionRequest, AgentState, CompletedAgentPermissionRequest } from '@/wire/agentState';
import type { ToolCall, ToolPermission } from '../messageTypes';
import { addEntry, changeTool, type Fold, findMainCall } from './entries';
import type { DecidedRequest, PermissionEntry, ToolEntry } from './state';

/**
 * Permission requests live in the agent state, their tool calls in the transcript. Either may come first: a request
 * without its call stands in the transcript as a call of its own, which the record later completes.
 */
export function foldPermissions(
    fold: Fold,
    agentState: AgentState | null | undefined,
    newCallIds: ReadonlySet<string>,
): void {
    const { state } = fold;
    if (!agentState) return;
    if (agentState === state.agentState) {
        // All of its requests are in the transcript already, or wait for just these calls.
        for (const callId of newCallIds) {
            if (findMainCall(state, callId)) continue;
            for (const [requestId, request] of state.decided.get(callId) ?? []) {
                state.permissions.set(callId, decidedEntry(requestId, request));
            }
        }
        return;
    }
    state.agentState = agentState;
    const requests = agentState.requests ?? {};
    const completedRequests = agentState.completedRequests ?? {};
    for (const [requestId, request] of Object.entries(requests)) {
        if (!Object.hasOwn(completedRequests, requestId)) foldPendingRequest(fold, requestId, request);
    }
    state.decided.clear();
    for (const [requestId, request] of Object.entries(completedRequests)) {
        const callId = state.requestedCalls.get(requestId) || request.toolUseId || requestId;
        if (!isDecided(request)) {
            withdrawRequest(fold, callId, requestId);
            continue;
        }
        const others = state.decided.get(callId);
        if (others) others.push([requestId, request]);
        else state.decided.set(callId, [[requestId, request]]);

        const entry = findMainCall(state, callId);
        if (entry) decideCall(fold, entry, requestId, request);
        else if (newCallIds.has(callId)) state.permissions.set(callId, decidedEntry(requestId, request));
        else if (!Object.hasOwn(requests, requestId)) addDecidedCall(fold, callId, requestId, request);
    }
}

function foldPendingRequest(fold: Fold, requestId: string, request: AgentPermissionRequest): void {
    const { state } = fold;
    const callId = request.toolUseId || requestId;
    state.requestedCalls.set(requestId, callId);
    const entry = findMainCall(state, callId);
    if (entry?.tool.permission) return;
    const known: PermissionEntry = {
        permission: { id: requestId, status: 'pending', askedAt: request.createdAt ?? undefined },
        arguments: request.arguments,
        createdAt: request.createdAt || Date.now(),
    };
    state.permissions.set(callId, known);
    if (entry) changeTool(fold, entry, { permission: known.permission });
    else addRequestedCall(fold, callId, request.tool, known, { state: 'running' });
}

const isDecided = (request: CompletedAgentPermissionRequest): request is DecidedRequest => request.status !== undefined;

/** How it was decided cannot be read: nothing is asked any more, and the call runs on until its result comes. */
function withdrawRequest(fold: Fold, callId: string, requestId: string): void {
    const isAsked = (permission?: ToolPermission) => permission?.id === requestId && permission.status === 'pending';
    const { permissions } = fold.state;
    if (isAsked(permissions.get(callId)?.permission)) permissions.delete(callId);
    const entry = findMainCall(fold.state, callId);
    if (isAsked(entry?.tool.permission)) changeTool(fold, entry!, { permission: undefined });
}

/** Shows a call that only its permission request tells of. */
function addRequestedCall(
    fold: Fold,
    callId: string,
    name = 'tool',
    { permission, arguments: input, createdAt }: PermissionEntry,
    outcome: Pick<ToolCall, 'state'> & Partial<ToolCall>,
): void {
    const { state } = fold;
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
    // Between the newest record so far and the next one.
    const order = state.tracer.lastOrder + 0.5;
    const entry = addEntry(fold, { realID: null, role: 'agent', createdAt, order, tool });
    state.toolIdToMessageId.set(callId, entry.id);
}

function addDecidedCall(fold: Fold, callId: string, requestId: string, request: DecidedRequest): void {
    const known = decidedEntry(requestId, request);
    fold.state.permissions.set(callId, known);
    const approved = request.status === 'approved';
    addRequestedCall(fold, callId, request.tool, known, {
        state: approved ? 'completed' : 'error',
        completedAt: request.completedAt ?? Date.now(),
        result: approved ? 'Approved' : refusalOf(known.permission),
    });
}

function decideCall(fold: Fold, entry: ToolEntry, requestId: string, request: DecidedRequest): void {
    const { tool } = entry;
    const held = tool.permission;
    const known = decidedEntry(requestId, request);
    const { permission } = known;
    if (tool.startedAt !== null && held?.status === 'approved') return;
    // A decision that came with the result says more than the agent state.
    if (held?.date !== undefined || (held && isSameDecision(held, permission))) return;

    fold.state.permissions.set(tool.callId, known);
    const changes: Partial<ToolCall> = {
        permission: held ? { ...permission, id: held.id, reason: permission.reason ?? held.reason } : permission,
    };
    if (permission.status !== 'approved' && tool.state === 'running') {
        changes.state = 'error';
        changes.completedAt = request.completedAt ?? Date.now();
        changes.result = tool.result ?? refusalOf(permission);
    }
    changeTool(fold, entry, changes);
}

function decidedEntry(requestId: string, request: DecidedRequest): PermissionEntry {
    return {
        permission: {
            id: requestId,
            status: request.status,
            reason: request.reason ?? undefined,
            mode: request.mode ?? undefined,
            allowedTools: request.allowedTools ?? request.allowTools ?? undefined,
            decision: request.decision ?? undefined,
        },
        arguments: request.arguments,
        createdAt: request.createdAt || Date.now(),
        completedAt: request.completedAt ?? undefined,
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
