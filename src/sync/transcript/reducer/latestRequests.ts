import type { AgentPermissionRequest, AgentState, CompletedAgentPermissionRequest } from '@/wire/agentState';
import type { ToolPermission } from '../messageTypes';

/** The request for permission that counts for a tool call. */
export type ToolRequest = {
    id: string;
    /** The same call had asked before. */
    isRepeated: boolean;
} & (
    | { kind: 'open'; request: AgentPermissionRequest }
    | {
          kind: 'decided';
          request: CompletedAgentPermissionRequest & { status: ToolPermission['status'] };
          /** The request is also still in the list of open requests, from which the computer is about to remove it. */
          isStillListed: boolean;
      }
    /** Nothing is asked any more, but how it was decided cannot be read. */
    | { kind: 'closed'; request: CompletedAgentPermissionRequest }
);

export type DecidedRequest = Extract<ToolRequest, { kind: 'decided' }>;
export type OpenRequest = Extract<ToolRequest, { kind: 'open' }>;

/**
 * The request that counts for each tool call. One call may ask several times, for example when a command has to run
 * again outside its sandbox, and the agent state keeps all decisions. An open request counts more than a decided one,
 * and a later one more than an earlier one. `requestedCalls` holds the calls of requests that were open before.
 */
export function latestRequests(agentState: AgentState, requestedCalls: ReadonlyMap<string, string>): Requests {
    const requests = agentState.requests ?? {};
    const completedRequests = agentState.completedRequests ?? {};
    const latest: Requests = new Map();
    for (const [id, request] of Object.entries(completedRequests)) {
        const callId = requestedCalls.get(id) || request.toolUseId || id;
        const held = latest.get(callId);
        if (held && isEarlier(request, held)) {
            held.isRepeated = true;
            continue;
        }
        const isRepeated = held !== undefined;
        const isStillListed = Object.hasOwn(requests, id);
        latest.set(
            callId,
            isDecided(request)
                ? { kind: 'decided', id, request, isStillListed, isRepeated }
                : { kind: 'closed', id, request, isRepeated },
        );
    }
    for (const [id, request] of Object.entries(requests)) {
        const decision = Object.hasOwn(completedRequests, id) ? completedRequests[id] : undefined;
        if (decision && !isAskedAfter(request, decision)) continue;
        const callId = request.toolUseId || id;
        const held = latest.get(callId);
        if (held?.kind === 'open' && isEarlier(request, held)) continue;
        const isRepeated = held !== undefined && (held.kind !== 'open' || held.isRepeated);
        latest.set(callId, { kind: 'open', id, request, isRepeated });
    }
    return latest;
}

type Requests = Map<string, ToolRequest>;

const isDecided = (request: CompletedAgentPermissionRequest): request is DecidedRequest['request'] =>
    request.status !== undefined;

function isEarlier({ createdAt }: AgentPermissionRequest, { request }: ToolRequest): boolean {
    return (createdAt ?? 0) < (request.createdAt ?? 0);
}

/** Whether the request was made after the decision. A request without a time never counts as newer. */
export function isAskedAfter(
    { createdAt }: AgentPermissionRequest,
    decision: Pick<CompletedAgentPermissionRequest, 'createdAt' | 'completedAt'>,
): boolean {
    const decidedAt = decision.completedAt ?? decision.createdAt;
    return !!createdAt && !!decidedAt && createdAt > decidedAt;
}
