import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentState } from '@/wire/agentState';
import type { NormalizedBlock, NormalizedMessage } from '../transcript/messageTypes';

const ENTERS = new Set(['EnterPlanMode', 'enter_plan_mode']);
const ASKS_TO_LEAVE = new Set<string | undefined>(['ExitPlanMode', 'exit_plan_mode']);
/** The agent state may arrive before the transcript, but hardly by more than this. */
const LATEST_MS = 60_000;

/** What an agent's transcript and its requests say about plan mode. */
export interface PlanMode {
    /**
     * "asking": the agent has asked whether it may leave plan mode, and goes on planning if that is refused. "told":
     * somebody has sent a message in another mode.
     */
    step: 'unknown' | 'entered' | 'asking' | 'told' | 'left';
    /** The tool call from which the step is known, and the id of the request for it. */
    callId?: string;
    requestId?: string;
    /** The number of the message from which the step is known, if it is known from a message. */
    seq?: number;
    /** When the latest request was made. */
    askedAt?: number;
    /**
     * The transcript has not reached the call of the latest request yet. Until then its messages are older than the
     * request.
     */
    isAhead?: boolean;
    /** The permission mode in which the agent may work after its plan. */
    nextMode?: string;
    /** The permission mode of the newest message that had one. */
    sentMode?: string;
}

export const asksToLeavePlan = (tool: string | undefined) => ASKS_TO_LEAVE.has(tool);

/** The id of the latest call with which the agent asked to leave plan mode, whether that was answered or not. */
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

/** Continues from the earlier result, with the next messages of the session and its present requests. */
export function messagePlanMode(
    messages: readonly NormalizedMessage[],
    { requests, completedRequests }: Pick<AgentState, 'requests' | 'completedRequests'>,
    before: PlanMode = { step: 'unknown' },
): PlanMode {
    let plan = before;
    const decisionOn = (id = '') => ownEntry(completedRequests ?? {}, id);
    for (const message of messages) {
        const { seq, createdAt } = message;
        if (message.isSidechain || message.role === 'event') continue;
        if (plan.isAhead && (hasCall(message, plan.callId) || createdAt > (plan.askedAt ?? 0) + LATEST_MS)) {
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
            // The call has succeeded without a request: somebody has allowed it at the computer itself.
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
    // A decision also counts if somebody has written in another mode while the request was open.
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
