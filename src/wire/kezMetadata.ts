import { z } from 'zod';

/**
 * The session metadata that a Kez harness writes, layout version 1. This side relies on the layout but reads the
 * fields through `MetadataSchema`, which forgives more. Every record keeps the keys it does not declare, so that an
 * older app does not lose what a newer harness wrote.
 */

const text = z.string();
const texts = z.array(text);

export const KezBotSchema = z.looseObject({
    id: text.min(1).max(128),
    name: text.min(1).max(512),
    username: text.min(1).max(64),
    workspaceId: text.min(1).max(128),
    /** Bots are listed in the order of this text. */
    orderKey: text.min(1).max(64),
});
export type KezBot = z.infer<typeof KezBotSchema>;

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
    /** Tokens. */
    contextWindow: z.number().optional(),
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
    abort: z.boolean(),
    /** A media type that ends in "/*" accepts every subtype. */
    attachments: z.looseObject({ enabled: z.boolean(), maxBytes: z.number(), mediaTypes: texts }),
    files: z.looseObject({ browse: z.boolean(), read: z.boolean(), search: z.boolean(), write: z.boolean() }),
    modelSelection: z.boolean(),
    reasoningSelection: z.boolean(),
    permissionModeSelection: z.boolean(),
    resume: z.boolean(),
    /** The session operations that the harness answers. */
    rpcMethods: texts,
    shell: z.boolean(),
    /** New messages are taken while a turn runs. */
    steering: z.boolean(),
});

export const KezActivitySchema = z.looseObject({
    subagents: z.looseObject({ running: z.number(), queued: z.number(), total: z.number() }),
    workflows: z.looseObject({ running: z.number(), total: z.number() }),
    processes: z.looseObject({ running: z.number() }),
    tasks: z.looseObject({ pending: z.number(), inProgress: z.number(), completed: z.number(), total: z.number() }),
});

export const KezMessageModeSchema = z.looseObject({
    effort: text,
    modelId: text,
    permissionMode: text,
    providerId: text,
    serviceTier: text.nullable(),
});

export const KezComposerDraftSchema = KezMessageModeSchema.extend({ text });

export const KezMetadataV1Schema = z.looseObject({
    bot: KezBotSchema.optional(),
    kezMetadataVersion: z.int().min(1),
    client: z.looseObject({ id: z.literal('kez'), name: text, version: text }),
    providers: z.array(KezProviderSchema),
    models: z.array(KezModelSchema),
    operatingModes: z.array(KezOperatingModeSchema),
    draft: KezComposerDraftSchema.nullish(),
    draftUpdatedAt: z.int().min(0).nullish(),
    lastMode: KezMessageModeSchema.nullish(),
    provider: KezProviderSchema.optional(),
    currentModelProviderId: text.optional(),
    currentModelCode: text.optional(),
    permissionMode: text.optional(),
    currentOperatingModeCode: text.optional(),
    currentThoughtLevelCode: text.optional(),
    model: z.looseObject({ providerId: text, id: text }).optional(),
    reasoning: z.looseObject({ current: text.nullable(), levels: texts }).optional(),
    thoughtLevels: z.array(z.looseObject({ code: text, value: text })).optional(),
    activity: KezActivitySchema.optional(),
    mcpServers: z.array(z.looseObject({ name: text, status: text })).optional(),
    skills: texts.optional(),
    session: z.looseObject({
        status: text,
        permissionMode: text.optional(),
        /** The model must not be changed. */
        modelLocked: z.boolean(),
        serviceTier: text.optional(),
    }),
    capabilities: KezCapabilitiesSchema,
    tools: texts,
});
export type KezMetadataV1 = z.infer<typeof KezMetadataV1Schema>;
