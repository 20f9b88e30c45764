/*
 * Delivers the user's reply to a form that the agent has put up, after the call has been answered.
 */
import { z } from 'zod';
import { AgentQuestionAnswerSchema } from '@/wire/agentState';
import { sessionCall } from '../call';

const params = z.discriminatedUnion('status', [
    z.object({
        id: z.string(),
        kind: z.string(),
        status: z.literal('answered'),
        answers: z.record(z.string(), AgentQuestionAnswerSchema),
    }),
    z.object({ id: z.string(), kind: z.string(), status: z.literal('cancelled') }),
]);

export const communication = sessionCall(
    'communication',
    params,
    ({ computer, session }, { id, kind: _, ...answer }) => {
        // `id` and `kind` are split off, so `answer` is `{ status: 'answered', answers }` or just
        // `{ status: 'cancelled' }`.
        computer.afterAnswer(() => session.answers.answerForm(id, answer));
        return {};
    },
);
