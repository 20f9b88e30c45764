import { answerPermission } from '@/sync/ops/permissionAnswer';
import { summarizeError } from '@/utils/errors/errorSummary';
import type { PermissionAnswer } from './permissionAnswers';
import { useSentAnswer } from './useSentAnswer';

/** One answer at a time. Whether it counted, the agent state will tell. */
export function usePermissionAnswer(sessionId: string, requestId: string) {
    const given = useSentAnswer(sessionId, requestId);
    const send = (answer: PermissionAnswer) =>
        answerPermission(sessionId, requestId, answer).catch((error) =>
            console.error(answer.failure, summarizeError(error)),
        );
    return { given, inFlight: given?.state === 'sending' ? given.choice : null, send };
}
