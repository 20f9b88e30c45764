/*
 * Delivers the user's decision on a permission request once the call has been answered.
 */
import { z } from 'zod';
import { sessionCall } from '../call';

const params = z.object({
    id: z.string(),
    approved: z.boolean(),
    mode: z.string().optional(),
    allowTools: z.array(z.string()).optional(),
    decision: z.enum(['approved', 'approved_for_session', 'denied', 'abort']).optional(),
    updatedInput: z.object({ answers: z.record(z.string(), z.string()).optional() }).optional(),
});

export const permission = sessionCall('permission', params, ({ computer, session }, { id, ...answer }) => {
    computer.afterAnswer(async () => {
        // Awaited before the abort, so the request has its answer by the time the session is
        // aborted.
        await session.answers.answerPermission(id, answer);
        if (answer.decision === 'abort') session.abort();
    });
    return {};
});
