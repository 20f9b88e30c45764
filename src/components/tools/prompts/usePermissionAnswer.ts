import { useRef, useState } from 'react';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { sessionAllow, sessionDeny } from '@/sync/ops/sessionCalls';
import { summarizeError } from '@/utils/errors/errorSummary';
import type { AnswerKind, PermissionAnswer } from './permissionAnswers';

async function sendAnswer(sessionId: string, requestId: string, answer: PermissionAnswer): Promise<void> {
    const { approved, mode, allowTools, decision } = answer.sent;
    try {
        await (approved ? sessionAllow : sessionDeny)(sessionId, requestId, mode, allowTools, decision);
        if (answer.modeAfter) sessionSetAgentModes(sessionId, { permissionMode: answer.modeAfter });
    } catch (error) {
        console.error(answer.failure, summarizeError(error));
    }
}

/** One answer at a time. Whether it counted, the agent state will tell. */
export function usePermissionAnswer(sessionId: string, requestId: string) {
    const [inFlight, setInFlight] = useState<AnswerKind | null>(null);
    // Two presses may come before the next draw.
    const isSending = useRef(false);
    const send = async (answer: PermissionAnswer) => {
        if (isSending.current) return;
        isSending.current = true;
        setInFlight(answer.kind);
        await sendAnswer(sessionId, requestId, answer);
        isSending.current = false;
        setInFlight(null);
    };
    return { inFlight, send };
}
