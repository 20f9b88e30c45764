import type { AgentPermissionRequest, AgentState, CompletedAgentPermissionRequest } from '@/wire/agentState';
import type { ToolPermission } from '../messageTypes';

/** The request for permission that counts for a tool call. */
export type ToolRequest = {
    id: string;
    /** The call had asked before. */
    isRepeated: boolean;
} & (
    | { kind: 'open'; request: AgentPermissionRequest }
    | {
          kind: 'decided';
          request: CompletedAgentPermissionRequest & { status: ToolPermission['status'] };
          /** The computer is about to take it off its list of open ones. */
          isStillListed: boolean;
      }
    /** Nothing is asked any more, but how it was decided cannot be read. */
    | { kind: 'closed'; request: CompletedAgentPermissionRequest }
);

export type DecidedRequest = Extract<ToolRequest, { kind: 'decided' }>;
export type OpenRequest = Extract<ToolRequest, { kind: 'open' }>;

/**
 * By tool call. One call may ask several times, as a command does that has to run again outside its sandbox, and the
 * agent state keeps all of its decisions. What the agent waits for goes before what was decided, the later before the
 * earlier. `requestedCalls` knows the calls of requests that were open before.
 */
export function latestRequests(
    { requests, completedRequests }: AgentState,
    requestedCalls: ReadonlyMap<string, string>,
): Map<string, ToolRequest> {
    const latest = new Map<string, ToolRequest>();
    const callOf = (id: string, { toolUseId }: AgentPermissionRequest) => requestedCalls.get(id) || toolUseId || id;
    for (const [id, request] of Object.entries(completedRequests ?? {})) {
        const callId = callOf(id, request);
        const held = latest.get(callId);
        if (held && isEarlier(request, held)) held.isRepeated = true;
        else
            latest.set(callId, {
                id,
                isRepeated: held !== undefined,
                ...readDecision(request, Object.hasOwn(requests ?? {}, id)),
            });
    }
    for (const [id, request] of Object.entries(requests ?? {})) {
        const decision = Object.hasOwn(completedRequests ?? {}, id) ? completedRequests?.[id] : undefined;
        if (decision && !isAskedAfter(request, decision)) continue;
        const callId = request.toolUseId || id;
        const held = latest.get(callId);
        if (held?.kind === 'open' && isEarlier(request, held)) continue;
        const isRepeated = held !== undefined && (held.kind !== 'open' || held.isRepeated);
        latest.set(callId, { kind: 'open', id, request, isRepeated });
    }
    return latest;
}

function readDecision(request: CompletedAgentPermissionRequest, isStillListed: boolean) {
    const { status } = request;
    return status === undefined
        ? ({ kind: 'closed', request } as const)
        : ({ kind: 'decided', request: { ...request, status }, isStillListed } as const);
}

function isEarlier({ createdAt }: AgentPermissionRequest, { request }: ToolRequest): boolean {
    return (createdAt ?? 0) < (request.createdAt ?? 0);
}

/** A request that does not say when it was made is never taken for a new one. */
export function isAskedAfter(
    { createdAt }: AgentPermissionRequest,
    decision: Pick<CompletedAgentPermissionRequest, 'createdAt' | 'completedAt'>,
): boolean {
    const decidedAt = decision.completedAt ?? decision.createdAt;
    return !!createdAt && !!decidedAt && createdAt > decidedAt;
}
