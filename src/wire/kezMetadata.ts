import { z } from 'zod';
import {
    count,
    flag,
    nullableText,
    number,
    optionalNumber,
    optionalText,
    optionalTexts,
    positiveInteger,
    text,
    texts,
} from './fields';

/**
 * The session metadata that a Kez harness writes, layout version 1. The app reads the fields through `MetadataSchema`,
 * which accepts more. Every record keeps keys that are not declared here, so that an older app does not lose what a
 * newer harness wrote.
 */

export const KezBotSchema = z.looseObject({
    id: text.min(1).max(128),
    name: text.min(1).max(512),
    username: text.min(1).max(64),
    workspaceId: text.min(1).max(128),
    /** Bots are listed in the order of this text. */
    orderKey: text.min(1).max(64),
});

export const KezProviderSchema = z.looseObject({ id: text, kind: text, name: text });

export const KezModelSchema = z.looseObject({
    id: text,
    code: text,
    name: text,
    value: text,
    providerId: text,
    providerKind: text,
    providerName: text,
    provider: KezProviderSchema,
    /** In tokens. */
    contextWindow: optionalNumber,
    serviceTiers: texts,
    thinkingLevels: texts,
    defaultThinkingLevel: text,
});

export const KezOperatingModeKindSchema = text;

export const KezOperatingModeSchema = z.looseObject({
    code: text,
    value: text,
    description: text,
    kind: KezOperatingModeKindSchema,
});

export const KezCapabilitiesSchema = z.looseObject({
    abort: flag,
    /** A media type that ends in "/*" accepts every subtype. */
    attachments: z.looseObject({ enabled: flag, maxBytes: number, mediaTypes: texts }),
    files: z.looseObject({ browse: flag, read: flag, search: flag, write: flag }),
    modelSelection: flag,
    reasoningSelection: flag,
    permissionModeSelection: flag,
    resume: flag,
    /** The session operations that the harness answers. */
    rpcMethods: texts,
    shell: flag,
    /** New messages are taken while a turn runs. */
    steering: flag,
});

export const KezActivitySchema = z.looseObject({
    subagents: z.looseObject({ running: number, queued: number, total: number }),
    workflows: z.looseObject({ running: number, total: number }),
    processes: z.looseObject({ running: number }),
    tasks: z.looseObject({ pending: number, inProgress: number, completed: number, total: number }),
});

export const KezMessageModeSchema = z.looseObject({
    effort: text,
    modelId: text,
    permissionMode: text,
    providerId: text,
    serviceTier: nullableText,
});

export const KezComposerDraftSchema = KezMessageModeSchema.extend({ text });

export const KezMetadataV1Schema = z.looseObject({
    bot: KezBotSchema.optional(),
    kezMetadataVersion: positiveInteger,
    client: z.looseObject({ id: z.literal('kez'), name: text, version: text }),
    providers: z.array(KezProviderSchema),
    models: z.array(KezModelSchema),
    operatingModes: z.array(KezOperatingModeSchema),
    draft: KezComposerDraftSchema.nullish(),
    draftUpdatedAt: count.nullish(),
    lastMode: KezMessageModeSchema.nullish(),
    provider: KezProviderSchema.optional(),
    currentModelProviderId: optionalText,
    currentModelCode: optionalText,
    permissionMode: optionalText,
    currentOperatingModeCode: optionalText,
    currentThoughtLevelCode: optionalText,
    model: z.looseObject({ providerId: text, id: text }).optional(),
    reasoning: z.looseObject({ current: nullableText, levels: texts }).optional(),
    thoughtLevels: z.array(z.looseObject({ code: text, value: text })).optional(),
    activity: KezActivitySchema.optional(),
    mcpServers: z.array(z.looseObject({ name: text, status: text })).optional(),
    skills: optionalTexts,
    session: z.looseObject({
        status: text,
        permissionMode: optionalText,
        /** The user must not change the model. */
        modelLocked: flag,
        serviceTier: optionalText,
    }),
    capabilities: KezCapabilitiesSchema,
    tools: texts,
});
