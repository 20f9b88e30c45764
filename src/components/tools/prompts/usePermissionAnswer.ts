import { answerPermission } from '@/sync/ops/permissionAnswer';
import { summarizeError } from '@/utils/errors/errorSummary';
import type { PermissionAnswer } from './permissionAnswers';
import { useSentAnswer } from './useSentAnswer';

/** Sends one answer at a time. Only the agent state tells whether the answer counted. */
export function usePermissionAnswer(sessionId: string, requestId: string) {
    const given = useSentAnswer(sessionId, requestId);
    const send = (answer: PermissionAnswer) =>
        answerPermission(sessionId, requestId, answer).catch((error) =>
            console.error(answer.failure, summarizeError(error)),
        );
    return { given, inFlight: given?.state === 'sending' ? given.choice : null, send };
}
