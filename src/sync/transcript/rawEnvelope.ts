import { z } from 'zod';
import { number, optionalFlag, optionalNumber, optionalText, text } from '@/wire/fields';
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

/**
 * The session protocol as transcripts hold it: what computers write today, and what they may write that the schema of
 * outgoing envelopes does not know.
 */

/** Any numbers will do: a record is not worth losing over its token count. */
export const TokenUsageSchema = z.looseObject({
    input_tokens: number,
    output_tokens: number,
    cache_creation_input_tokens: optionalNumber,
    cache_read_input_tokens: optionalNumber,
    context_window: optionalNumber,
    service_tier: optionalText,
});

const eventSchema = z.discriminatedUnion('t', [
    sessionTextEventSchema,
    sessionServiceMessageEventSchema,
    sessionToolCallStartEventSchema,
    sessionToolCallEndEventSchema.extend({ result: optionalText, isError: optionalFlag }),
    sessionFileEventSchema.omit({ mimeType: true }).extend({
        image: z.object({ width: number, height: number, thumbhash: optionalText }).optional(),
    }),
    sessionTurnStartEventSchema,
    sessionStartEventSchema,
    sessionTurnEndEventSchema,
    sessionStopEventSchema,
    z.object({ t: z.literal('user-message-accepted'), id: text, ref: text, runId: text }),
    z.object({ t: z.literal('user-message-rejected'), ref: text, reason: text }),
]);

const { id, time, role, turn, subagent, claudeUuid, codexItemId } = sessionEnvelopeSchema.shape;

export const RawEnvelopeSchema = z
    .object({
        id,
        time,
        role,
        turn,
        author: z.looseObject({ id: text, name: text, owner: optionalFlag }).optional(),
        subagent,
        claudeUuid,
        codexItemId,
        usage: TokenUsageSchema.optional(),
        ev: eventSchema,
    })
    .superRefine(checkRole);
export type RawEnvelope = z.infer<typeof RawEnvelopeSchema>;
