import { z } from 'zod';
import { nullishText, number, optionalText, text } from './fields';
import { MessageMetaSchema } from './messageMeta';
import { sessionEnvelopeSchema } from './sessionEnvelope';

/** The decrypted content of a session message, by who it comes from, and the message as the relay keeps it. */

export const UserMessageSchema = z.object({
    role: z.literal('user'),
    content: z.object({ type: z.literal('text'), text }),
    localKey: optionalText,
    meta: MessageMetaSchema.optional(),
});

export const AgentMessageSchema = z.object({
    role: z.literal('agent'),
    /** The agent's output, in the form that `type` names. */
    content: z.looseObject({ type: text }),
    meta: MessageMetaSchema.optional(),
});

export const SessionProtocolMessageSchema = z.object({
    role: z.literal('session'),
    content: sessionEnvelopeSchema,
    meta: MessageMetaSchema.optional(),
});

/** What computers sent before the session protocol. */
export const LegacyMessageContentSchema = z.discriminatedUnion('role', [UserMessageSchema, AgentMessageSchema]);

export const MessageContentSchema = z.discriminatedUnion('role', [
    UserMessageSchema,
    AgentMessageSchema,
    SessionProtocolMessageSchema,
]);
export type MessageContent = z.infer<typeof MessageContentSchema>;

export const SessionMessageContentSchema = z.object({
    /** The encrypted `MessageContent` in base64. */
    c: text,
    t: z.literal('encrypted'),
});

export const SessionMessageSchema = z.object({
    id: text,
    seq: number,
    localId: nullishText,
    content: SessionMessageContentSchema,
    createdAt: number,
    updatedAt: number,
});

export const ApiMessageSchema = SessionMessageSchema;
export type ApiMessage = z.infer<typeof ApiMessageSchema>;
