import { createId, isCuid } from '@paralleldrive/cuid2';
import { z } from 'zod';

/** One event of the session protocol: what computers and clients exchange inside messages of role "session". */

export const sessionRoleSchema = z.enum(['user', 'agent']);
export type SessionRole = z.infer<typeof sessionRoleSchema>;

export const sessionTextEventSchema = z.object({
    t: z.literal('text'),
    text: z.string(),
    /** The text is the agent's reasoning. */
    thinking: z.boolean().optional(),
});

/** A message from the harness itself. */
export const sessionServiceMessageEventSchema = z.object({ t: z.literal('service'), text: z.string() });

export const sessionToolCallStartEventSchema = z.object({
    t: z.literal('tool-call-start'),
    call: z.string(),
    name: z.string(),
    title: z.string(),
    description: z.string(),
    args: z.record(z.string(), z.unknown()),
});

export const sessionToolCallEndEventSchema = z.object({ t: z.literal('tool-call-end'), call: z.string() });

export const sessionFileEventSchema = z.object({
    t: z.literal('file'),
    ref: z.string(),
    name: z.string(),
    /** Bytes. */
    size: z.number(),
    mimeType: z.string().optional(),
    image: z.object({ width: z.number(), height: z.number(), thumbhash: z.string() }).optional(),
});

export const sessionTurnStartEventSchema = z.object({ t: z.literal('turn-start') });

export const sessionStartEventSchema = z.object({ t: z.literal('start'), title: z.string().optional() });

export const sessionTurnEndStatusSchema = z.enum(['completed', 'failed', 'cancelled']);
export type SessionTurnEndStatus = z.infer<typeof sessionTurnEndStatusSchema>;

export const sessionTurnEndEventSchema = z.object({ t: z.literal('turn-end'), status: sessionTurnEndStatusSchema });

export const sessionStopEventSchema = z.object({ t: z.literal('stop') });

export const sessionEventSchema = z.discriminatedUnion('t', [
    sessionTextEventSchema,
    sessionServiceMessageEventSchema,
    sessionToolCallStartEventSchema,
    sessionToolCallEndEventSchema,
    sessionFileEventSchema,
    sessionTurnStartEventSchema,
    sessionStartEventSchema,
    sessionTurnEndEventSchema,
    sessionStopEventSchema,
]);
export type SessionEvent = z.infer<typeof sessionEventSchema>;

export const sessionUsageSchema = z.looseObject({
    input_tokens: z.int().min(0),
    cache_creation_input_tokens: z.int().min(0).optional(),
    cache_read_input_tokens: z.int().min(0).optional(),
    output_tokens: z.int().min(0),
    context_window: z.int().positive().optional(),
    service_tier: z.string().optional(),
});
export type SessionUsage = z.infer<typeof sessionUsageSchema>;

const agentOnly: ReadonlySet<SessionEvent['t']> = new Set<SessionEvent['t']>(['service', 'start', 'stop']);

export const sessionEnvelopeSchema = z
    .object({
        id: z.string(),
        time: z.number(),
        role: sessionRoleSchema,
        turn: z.string().optional(),
        subagent: z
            .string()
            .refine((id) => isCuid(id))
            .optional(),
        /** The agents' own ids of what the event tells. */
        claudeUuid: z.string().min(1).optional(),
        codexItemId: z.string().min(1).optional(),
        usage: sessionUsageSchema.optional(),
        ev: sessionEventSchema,
    })
    .superRefine((envelope, context) => {
        if (envelope.role === 'agent' || !agentOnly.has(envelope.ev.t)) return;
        context.addIssue({
            code: 'custom',
            path: ['role'],
            message: `${envelope.ev.t} events must use role "agent"`,
        });
    });
export type SessionEnvelope = z.infer<typeof sessionEnvelopeSchema>;

type EnvelopeOptions = Partial<Omit<SessionEnvelope, 'role' | 'ev'>>;

/** Builds an envelope with a fresh id and the present time unless told otherwise; empty options are left out. */
export function createEnvelope(role: SessionRole, ev: SessionEvent, options: EnvelopeOptions = {}): SessionEnvelope {
    const { turn, subagent, claudeUuid, codexItemId, usage } = options;
    return sessionEnvelopeSchema.parse({
        id: options.id ?? createId(),
        time: options.time ?? Date.now(),
        role,
        ...(turn && { turn }),
        ...(subagent && { subagent }),
        ...(claudeUuid && { claudeUuid }),
        ...(codexItemId && { codexItemId }),
        ...(usage && { usage }),
        ev,
    });
}
