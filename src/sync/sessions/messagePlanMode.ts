import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentState } from '@/wire/agentState';
import type { NormalizedBlock, NormalizedMessage } from '../transcript/messageTypes';

const ENTERS = new Set(['EnterPlanMode', 'enter_plan_mode']);
const ASKS_TO_LEAVE = new Set<string | undefined>(['ExitPlanMode', 'exit_plan_mode']);
/** By so much the agent state may be quicker than the transcript. */
const LATEST_MS = 60_000;

/** What an agent's transcript and its requests tell of plan mode. */
export interface PlanMode {
    /** Who asks to leave and is refused goes on planning: that is still "asking". "told": somebody wrote in another mode. */
    step: 'unknown' | 'entered' | 'asking' | 'told' | 'left';
    /** The call that told of it, and the request that it makes. */
    callId?: string;
    requestId?: string;
    /** The message that told of it, if one did. */
    seq?: number;
    /** When the latest request was made. */
    askedAt?: number;
    /** The transcript has yet to come to its call: what it tells until then is older. */
    isAhead?: boolean;
    /** What the agent was allowed to work in. */
    nextMode?: string;
    /** Of the newest message that bore one. */
    sentMode?: string;
}

export const asksToLeavePlan = (tool: string | undefined) => ASKS_TO_LEAVE.has(tool);

/** The call with which the agent has asked last whether it may leave its plan, whatever became of that. */
export function latestWishToLeave({ requests, completedRequests }: AgentState): string | undefined {
    let latest: { callId: string; askedAt: number } | undefined;
    for (const asked of [completedRequests, requests]) {
        for (const [requestId, { tool, toolUseId, createdAt }] of Object.entries(asked ?? {})) {
            const askedAt = createdAt ?? 0;
            if (ASKS_TO_LEAVE.has(tool) && askedAt >= (latest?.askedAt ?? 0))
                latest = { callId: toolUseId || requestId, askedAt };
        }
    }
    return latest?.callId;
}

/** Goes on from what was known before, with the next messages of the session and the requests of this moment. */
export function messagePlanMode(
    messages: readonly NormalizedMessage[],
    { requests, completedRequests }: Pick<AgentState, 'requests' | 'completedRequests'>,
    before: PlanMode = { step: 'unknown' },
): PlanMode {
    let plan = before;
    const decisionOn = (id = '') => ownEntry(completedRequests ?? {}, id);
    for (const message of messages) {
        const { seq } = message;
        if (message.isSidechain || message.role === 'event') continue;
        if (plan.isAhead && (hasCall(message, plan.callId) || message.createdAt > (plan.askedAt ?? 0) + LATEST_MS)) {
            plan = { ...plan, isAhead: false };
        }
        if (message.role === 'user') {
            const sentMode = message.meta?.permissionMode;
            if (sentMode) plan = { ...plan, sentMode };
            if (sentMode && sentMode !== 'plan' && !plan.isAhead) plan = { ...plan, step: 'told' };
            continue;
        }
        for (const block of plan.isAhead ? [] : message.content) {
            const step = stepOf(block);
            if (block.type === 'tool-call' && step && block.id !== plan.callId) {
                plan = { ...plan, step, seq, callId: block.id, requestId: block.id };
            }
            // Somebody has said yes at the computer itself, which no request tells of.
            const isDone = block.type === 'tool-result' && block.tool_use_id === plan.callId && !block.is_error;
            const isAsked = ownEntry(requests ?? {}, plan.requestId ?? '') ?? decisionOn(plan.requestId);
            if (isDone && plan.step === 'asking' && !isAsked)
                plan = { ...plan, step: 'left', seq, nextMode: 'default' };
        }
    }
    for (const [requestId, { tool, toolUseId, createdAt }] of Object.entries(requests ?? {})) {
        const askedAt = createdAt ?? 0;
        if (!ASKS_TO_LEAVE.has(tool) || askedAt <= (plan.askedAt ?? -1)) continue;
        const callId = toolUseId || requestId;
        plan = { ...plan, requestId, askedAt };
        if (callId !== plan.callId) plan = { ...plan, step: 'asking', seq: undefined, callId, isAhead: true };
    }
    // Also of a request that stayed open through all that was written.
    const decision = plan.step === 'asking' || plan.step === 'told' ? decisionOn(plan.requestId) : undefined;
    if (decision?.status !== 'approved') return plan;
    return { ...plan, step: 'left', seq: undefined, nextMode: decision.mode ?? 'default' };
}

function stepOf(block: NormalizedBlock): PlanMode['step'] | undefined {
    if (block.type !== 'tool-call') return undefined;
    if (ENTERS.has(block.name)) return 'entered';
    return ASKS_TO_LEAVE.has(block.name) ? 'asking' : undefined;
}

const hasCall = (message: NormalizedMessage, callId: string | undefined) =>
    message.role === 'agent' && message.content.some((block) => block.type === 'tool-call' && block.id === callId);
