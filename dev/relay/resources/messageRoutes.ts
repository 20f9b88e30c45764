/*
 * Reads and extends the transcript of a session. Reading pages either backwards or forwards from a
 * sequence number. Posting appends a batch, answers with the resulting messages and tells the
 * computer only of those that were not stored before.
 */
import { z } from 'zod';
import { id, sealed } from '../http/fields';
import { accountRoute, Refusal, type Route, wholeNumber } from '../http/route';

const path = '/v3/sessions/{id}/messages';

export const messageRoutes: Route[] = [
    accountRoute({
        method: 'GET',
        path,
        answer: ({ account, params, query }) => {
            const limit = wholeNumber(query, 'limit') ?? 100;
            const before = wholeNumber(query, 'before_seq');
            const after = wholeNumber(query, 'after_seq');
            const transcript = account.sessions.transcript(params.id!);
            // Exactly one of the two bounds must be given; both or neither ends in the refusal
            // below. Comparing with undefined lets 0 count as a bound.
            if (before !== undefined && after === undefined) {
                return transcript.before(before, limit);
            }
            if (after !== undefined && before === undefined) {
                return transcript.after(after, limit);
            }
            throw new Refusal(400, 'Expected either before_seq or after_seq');
        },
    }),
    accountRoute({
        method: 'POST',
        path,
        body: z.object({ messages: z.array(z.object({ localId: id, content: sealed })).min(1) }),
        answer: ({ account, params, body }) => {
            const sessionId = params.id!;
            // Has to be counted before the append, as it separates old messages from new ones by
            // `seq`. With 5 stored messages, a repeated one with `seq` 3 is left out and a new one
            // with `seq` 6 is told. The `indexOf` test drops a message that occurs twice in the
            // same batch.
            const known = account.sessions.messages(sessionId).length;
            const messages = account.sessions.append(sessionId, body.messages);
            // The computer has already been told of messages that are posted a second time.
            const fresh = messages.filter(
                (message, index) => message.seq > known && messages.indexOf(message) === index,
            );
            if (fresh.length > 0) {
                account.context.tell('messagesPosted', sessionId, fresh);
            }
            return { messages };
        },
    }),
];
