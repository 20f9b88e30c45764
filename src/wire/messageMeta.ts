import { z } from 'zod';
import { nullishText, nullishTexts, optionalFlag, optionalText } from './fields';

/** The options that travel with a message. Parsing with this schema drops every key that is not named here. */
export const MessageMetaSchema = z.object({
    /** The client that sent the message; this one writes "android". */
    sentFrom: optionalText,
    /** The sender waits for the harness to accept or reject the message. */
    expectsAcceptance: optionalFlag,
    /** Sent while the agent was busy or another message was still waiting. */
    queuedWhileBusy: optionalFlag,
    permissionMode: optionalText,
    /** Null asks for the agent's default. */
    model: nullishText,
    modelProviderId: optionalText,
    fallbackModel: nullishText,
    /** Replaces the agent's own system prompt. `appendSystemPrompt` is put behind it. */
    customSystemPrompt: nullishText,
    appendSystemPrompt: nullishText,
    allowedTools: nullishTexts,
    disallowedTools: nullishTexts,
    effort: nullishText,
    /** Shown in place of the message's text. */
    displayText: optionalText,
});
export type MessageMeta = z.infer<typeof MessageMetaSchema>;
