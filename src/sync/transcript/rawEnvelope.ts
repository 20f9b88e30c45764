import { isCuid } from '@paralleldrive/cuid2';
import { z } from 'zod';
import {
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
    input_tokens: z.number(),
    output_tokens: z.number(),
    cache_creation_input_tokens: z.number().optional(),
    cache_read_input_tokens: z.number().optional(),
    context_window: z.number().optional(),
    service_tier: z.string().optional(),
});

const eventSchema = z.discriminatedUnion('t', [
    sessionTextEventSchema,
    sessionServiceMessageEventSchema,
    sessionToolCallStartEventSchema,
    sessionToolCallEndEventSchema.extend({ result: z.string().optional(), isError: z.boolean().optional() }),
    sessionFileEventSchema.omit({ mimeType: true }).extend({
        image: z.object({ width: z.number(), height: z.number(), thumbhash: z.string().optional() }).optional(),
    }),
    sessionTurnStartEventSchema,
    sessionStartEventSchema,
    sessionTurnEndEventSchema,
    sessionStopEventSchema,
    z.object({ t: z.literal('user-message-accepted'), id: z.string(), ref: z.string(), runId: z.string() }),
    z.object({ t: z.literal('user-message-rejected'), ref: z.string(), reason: z.string() }),
]);

const { id, time, role, turn, claudeUuid, codexItemId } = sessionEnvelopeSchema.shape;

export const RawEnvelopeSchema = z
    .object({
        id,
        time,
        role,
        turn,
        author: z.looseObject({ id: z.string(), name: z.string(), owner: z.boolean().optional() }).optional(),
        subagent: z
            .string()
            .refine((value) => isCuid(value), 'subagent must be a cuid2 value')
            .optional(),
        claudeUuid,
        codexItemId,
        usage: TokenUsageSchema.optional(),
        ev: eventSchema,
    })
    .superRefine(({ role, ev }, context) => {
        if (role === 'agent' || !(ev.t === 'service' || ev.t === 'start' || ev.t === 'stop')) return;
        context.addIssue({ code: 'custom', path: ['role'], message: `${ev.t} events must use role "agent"` });
    });
export type RawEnvelope = z.infer<typeof RawEnvelopeSchema>;
