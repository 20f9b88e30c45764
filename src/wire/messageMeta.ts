import { z } from 'zod';

/** The options that travel with a message. A record cleaned with this loses every key it does not name. */
export const MessageMetaSchema = z.object({
    /** The client that sent the message; this one writes "android". */
    sentFrom: z.string().optional(),
    /** The sender waits for the harness to accept or reject the message. */
    expectsAcceptance: z.boolean().optional(),
    /** Sent while the agent was busy or another message was still waiting. */
    queuedWhileBusy: z.boolean().optional(),
    permissionMode: z.string().optional(),
    /** Null asks for the agent's default. */
    model: z.string().nullish(),
    modelProviderId: z.string().optional(),
    fallbackModel: z.string().nullish(),
    /** Replaces the agent's own system prompt; the next one is put behind it. */
    customSystemPrompt: z.string().nullish(),
    appendSystemPrompt: z.string().nullish(),
    allowedTools: z.array(z.string()).nullish(),
    disallowedTools: z.array(z.string()).nullish(),
    effort: z.string().nullish(),
    /** Shown in place of the message's text. */
    displayText: z.string().optional(),
});
export type MessageMeta = z.infer<typeof MessageMetaSchema>;
