import { z } from 'zod';
import { lenient, number, text } from '@/wire/fields';
import {
    checkRole,
    sessionEnvelopeSchema,
    sessionFileEventSchema,
    sessionServiceMessageEventSchema,
    sessionStartEventSchema,
    sessionStopEventSchema,
    sessionTextEventSchema,
    sessionToolCallEndEventSchema,
    sessionToolCallStartEventSchema,
    sessionTurnEndEventSchema,
    sessionTurnStartEventSchema,
} from '@/wire/sessionEnvelope';
import { looseFlag, looseText, nullishLooseNumber, nullishLooseText } from './looseFields';

/**
 * The envelopes of the session protocol as transcripts hold them. Computers write events and fields that this app never
 * sends, so this schema accepts more than the one in `wire/sessionEnvelope`.
 */

/** Accepts any numbers, even fractions: a record must not be lost because of its token counts. */
export const TokenUsageSchema = z.looseObject({
    input_tokens: number,
    output_tokens: number,
    cache_creation_input_tokens: nullishLooseNumber,
    cache_read_input_tokens: nullishLooseNumber,
    context_window: nullishLooseNumber,
    service_tier: nullishLooseText,
});

const eventSchema = z.discriminatedUnion('t', [
    sessionTextEventSchema.extend({ thinking: looseFlag }),
    sessionServiceMessageEventSchema,
    sessionToolCallStartEventSchema,
    sessionToolCallEndEventSchema.extend({ result: z.unknown().optional(), isError: looseFlag }),
    sessionFileEventSchema.omit({ mimeType: true }).extend({
        image: lenient(z.object({ width: number, height: number, thumbhash: looseText })),
    }),
    sessionTurnStartEventSchema,
    sessionStartEventSchema.omit({ title: true }),
    sessionTurnEndEventSchema,
    sessionStopEventSchema,
    z.object({ t: z.literal('user-message-accepted'), id: text, ref: text, runId: text }),
    z.object({ t: z.literal('user-message-rejected'), ref: text, reason: text }),
]);

const { id, time, role, subagent, claudeUuid, codexItemId } = sessionEnvelopeSchema.shape;

export const RawEnvelopeSchema = z
    .object({
        id,
        time,
        role,
        turn: looseText,
        author: lenient(z.looseObject({ id: text, name: text, owner: looseFlag })),
        // An unreadable id is not ignored here: without it, a sub-agent's work would pass for that of the main agent.
        subagent: subagent.nullable(),
        claudeUuid: lenient(claudeUuid),
        codexItemId: lenient(codexItemId),
        usage: lenient(TokenUsageSchema),
        ev: eventSchema,
    })
    .superRefine(checkRole);
export type RawEnvelope = z.infer<typeof RawEnvelopeSchema>;
