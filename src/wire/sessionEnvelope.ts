import { z } from 'zod';
import { count, filledText, number, optionalFlag, optionalText, positiveInteger, text } from './fields';

/** One event of the session protocol: what computers and clients exchange inside messages of role "session". */

export const sessionRoleSchema = z.enum(['user', 'agent']);
export type SessionRole = z.infer<typeof sessionRoleSchema>;

export const sessionTextEventSchema = z.object({
    t: z.literal('text'),
    text,
    /** The text is the agent's reasoning. */
    thinking: optionalFlag,
});

/** A message from the harness itself. */
export const sessionServiceMessageEventSchema = z.object({ t: z.literal('service'), text });

export const sessionToolCallStartEventSchema = z.object({
    t: z.literal('tool-call-start'),
    call: text,
    name: text,
    title: text,
    description: text,
    args: z.record(text, z.unknown()),
});

export const sessionToolCallEndEventSchema = z.object({ t: z.literal('tool-call-end'), call: text });

export const sessionFileEventSchema = z.object({
    t: z.literal('file'),
    ref: text,
    name: text,
    /** In bytes. */
    size: number,
    mimeType: optionalText,
    image: z.object({ width: number, height: number, thumbhash: text }).optional(),
});

export const sessionTurnStartEventSchema = z.object({ t: z.literal('turn-start') });

export const sessionStartEventSchema = z.object({ t: z.literal('start'), title: optionalText });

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
    input_tokens: count,
    cache_creation_input_tokens: count.optional(),
    cache_read_input_tokens: count.optional(),
    output_tokens: count,
    context_window: positiveInteger.optional(),
    service_tier: optionalText,
});
export type SessionUsage = z.infer<typeof sessionUsageSchema>;

/**
 * Checks only whether a text can be a cuid2. The package that makes such ids takes longer to load than all schemas
 * here, and the app only reads ids.
 */
const subagentIdSchema = text.regex(/^[a-z][0-9a-z]{1,31}$/, 'subagent must be a cuid2 value');

/** Refuses users' events of the kinds that only agents send. */
export function checkRole(
    { role, ev }: { role: SessionRole; ev: { t: string } },
    context: z.core.$RefinementCtx,
): void {
    if (role === 'agent' || !(ev.t === 'service' || ev.t === 'start' || ev.t === 'stop')) return;
    context.addIssue({ code: 'custom', path: ['role'], message: `${ev.t} events must use role "agent"` });
}

export const sessionEnvelopeSchema = z
    .object({
        id: text,
        time: number,
        role: sessionRoleSchema,
        turn: optionalText,
        subagent: subagentIdSchema.optional(),
        /** The ids that the agents themselves gave to what the event reports. */
        claudeUuid: filledText.optional(),
        codexItemId: filledText.optional(),
        usage: sessionUsageSchema.optional(),
        ev: sessionEventSchema,
    })
    .superRefine(checkRole);
export type SessionEnvelope = z.infer<typeof sessionEnvelopeSchema>;
