import { z } from 'zod';
import type { AgentState, TodoItem } from './agentState';
import {
    count,
    dropRefusedFields,
    flag,
    lenient,
    nullableText,
    nullishFlag,
    nullishText,
    number,
    optionalFlag,
    optionalNumber,
    optionalText,
    optionalTexts,
    positiveInteger,
    text,
    texts,
} from './fields';
import { KezActivitySchema, KezBotSchema, KezCapabilitiesSchema, KezProviderSchema } from './kezMetadata';
import type { LoadedAvatar, SessionAvatarDescriptor } from './sessionAvatar';

/**
 * What a computer writes into a session and about itself, after decryption, and the `Session` and `Machine` records
 * that the store holds. A value that fails its schema counts as unreadable as a whole, so the presence rules here are
 * the contract: `optional` refuses null, `nullish` takes it, and only `lenient` fields are dropped on their own.
 */

// --- Session metadata

/** Spelled out in the order in which drafts are written. */
export const KezComposerModeSchema = z.object({
    providerId: text,
    modelId: text,
    effort: text,
    serviceTier: nullableText,
    permissionMode: text,
});
export type KezComposerMode = z.infer<typeof KezComposerModeSchema>;

export const KezComposerDraftSchema = KezComposerModeSchema.extend({ text });
export type KezComposerDraft = z.infer<typeof KezComposerDraftSchema>;

const clientSchema = z.looseObject({ id: text, name: text, version: text });

const modelEntrySchema = z.looseObject({
    code: text,
    value: text,
    description: nullishText,
    id: optionalText,
    name: optionalText,
    providerId: optionalText,
    providerKind: optionalText,
    providerName: optionalText,
    provider: KezProviderSchema.optional(),
    contextWindow: optionalNumber,
    serviceTiers: optionalTexts,
    thinkingLevels: optionalTexts,
    defaultThinkingLevel: optionalText,
});
export type MetadataModelEntry = z.infer<typeof modelEntrySchema>;

const operatingModeEntrySchema = z.looseObject({
    code: text,
    value: text,
    description: nullishText,
    kind: optionalText,
});

const thoughtLevelEntrySchema = z.object({ code: text, value: text, description: nullishText });

export const MetadataSchema = z
    .looseObject({
        /** The bot that a Kez session serves: its name is the session's name. */
        bot: KezBotSchema.optional(),
        models: z.array(modelEntrySchema).optional(),
        currentModelCode: optionalText,
        operatingModes: z.array(operatingModeEntrySchema).optional(),
        currentOperatingModeCode: optionalText,
        thoughtLevels: z.array(thoughtLevelEntrySchema).optional(),
        currentThoughtLevelCode: optionalText,
        kezMetadataVersion: positiveInteger.optional(),
        /** The harness that writes the metadata; `id` "kez" marks a Kez session. */
        client: clientSchema.optional(),
        provider: KezProviderSchema.optional(),
        providers: z.array(KezProviderSchema).optional(),
        model: z.looseObject({ providerId: text, id: text }).optional(),
        currentModelProviderId: optionalText,
        reasoning: z.looseObject({ current: nullableText, levels: texts }).optional(),
        session: z
            .looseObject({
                status: text,
                permissionMode: optionalText,
                modelLocked: flag,
                serviceTier: optionalText,
            })
            .optional(),
        /** Composer text and mode that the user has not sent yet. */
        draft: lenient(KezComposerDraftSchema.nullable()),
        draftUpdatedAt: lenient(count.nullable()),
        /** The mode of the last message sent. */
        lastMode: lenient(KezComposerModeSchema.nullable()),
        capabilities: KezCapabilitiesSchema.extend({
            /** The harness reports the acceptance of each message. */
            messageReceipts: optionalFlag,
        }).optional(),
        activity: KezActivitySchema.optional(),
        path: text,
        host: text,
        version: optionalText,
        name: optionalText,
        /** As the computer names it: "win32" for Windows. */
        os: optionalText,
        summary: z.object({ text, updatedAt: number }).optional(),
        lastMeaningfulMessageAt: optionalNumber,
        git: z
            .looseObject({
                changedFiles: count,
                deletions: count,
                insertions: count,
                countsExact: flag,
            })
            .optional(),
        machineId: optionalText,
        claudeSessionId: optionalText,
        codexThreadId: optionalText,
        tools: optionalTexts,
        slashCommands: optionalTexts,
        mcpServers: z.array(z.object({ name: text, status: text })).optional(),
        skills: optionalTexts,
        homeDir: optionalText,
        jorviHomeDir: optionalText,
        startedFromDaemon: optionalFlag,
        hostPid: optionalNumber,
        startedBy: z.enum(['daemon', 'terminal']).optional(),
        /** Agent type, such as "claude", "codex", "gemini" or "openclaw". */
        flavor: nullishText,
        project: KezProviderSchema.optional(),
        workspace: KezProviderSchema.optional(),
        sandbox: z.unknown().optional(),
        dangerouslySkipPermissions: nullishFlag,
        /** "archived" marks an archived session. */
        lifecycleState: optionalText,
        lifecycleStateSince: optionalNumber,
        archivedBy: optionalText,
        archiveReason: optionalText,
        /** The session this one was forked from, or the main session of a side chat. */
        parentSessionId: optionalText,
        forkedFromMessageId: optionalText,
        isSideChat: optionalFlag,
        permissionMode: nullishText,
        modelMode: nullishText,
        effortLevel: nullishText,
    })
    .overwrite(dropRefusedFields);
export type Metadata = z.infer<typeof MetadataSchema>;

// --- Computers

export const MachineMetadataSchema = z
    .looseObject({
        host: text,
        platform: text,
        jorviCliVersion: text,
        jorviHomeDir: text,
        homeDir: text,
        username: optionalText,
        arch: optionalText,
        /** The name the user gave the computer. Where it is absent, show `host`. */
        displayName: optionalText,
        daemonLastKnownStatus: z.enum(['running', 'shutting-down']).optional(),
        daemonLastKnownPid: optionalNumber,
        shutdownRequestedAt: optionalNumber,
        shutdownSource: z.enum(['jorvi-app', 'jorvi-cli', 'os-signal', 'unknown']).optional(),
        /** Which agents' command-line tools the computer has. */
        cliAvailability: z
            .object({
                claude: flag,
                codex: flag,
                gemini: flag,
                openclaw: flag,
                agy: optionalFlag,
                kez: optionalFlag,
                detectedAt: number,
            })
            .optional(),
        /** "kez" marks a computer of the Kez harness. */
        machineKind: optionalText,
        kezOnly: optionalFlag,
        kezMetadataVersion: positiveInteger.optional(),
        client: clientSchema.optional(),
        capabilities: z
            .looseObject({
                bots: optionalFlag,
                newSession: optionalFlag,
                resume: optionalFlag,
                worktrees: optionalFlag,
            })
            .optional(),
        /** The mode in which new Kez sessions start. */
        defaults: lenient(
            z.looseObject({
                effort: optionalText,
                modelId: optionalText,
                permissionMode: optionalText,
                providerId: optionalText,
            }),
        ),
        providers: lenient(z.array(z.looseObject({ id: text, kind: optionalText, name: optionalText }))),
        models: lenient(z.array(modelEntrySchema.extend({ defaultThinkingLevel: nullishText }))),
        operatingModes: lenient(z.array(operatingModeEntrySchema)),
        sessionCreation: lenient(
            z.looseObject({
                idempotencyKey: optionalText,
                pendingRetryAfterMs: optionalNumber,
                resultKinds: optionalTexts,
            }),
        ),
        resumeSupport: lenient(
            z.looseObject({
                rpcAvailable: optionalFlag,
                requiresSameMachine: optionalFlag,
                requiresJorviAgentAuth: optionalFlag,
                jorviAgentAuthenticated: optionalFlag,
                detectedAt: optionalNumber,
            }),
        ),
        /** "config" means that the computer answers the configuration calls. */
        features: lenient(texts),
    })
    .overwrite(dropRefusedFields);
export type MachineMetadata = z.infer<typeof MachineMetadataSchema>;

// --- What the store holds

/** Token usage as the transcript last told it. */
export interface UsageData {
    inputTokens: number;
    outputTokens: number;
    cacheCreation: number;
    cacheRead: number;
    /** Everything that went into the model: input and both caches, without the output. */
    contextSize: number;
    contextWindow?: number;
    /** When the record it came from was written. */
    timestamp: number;
}

export interface Session {
    id: string;
    seq: number;
    createdAt: number;
    updatedAt: number;
    active: boolean;
    activeAt: number;
    /** Null when it could not be opened or read. */
    metadata: Metadata | null;
    metadataVersion: number;
    /** The empty record when there is none or it could not be read. */
    agentState: AgentState | null;
    agentStateVersion: number;
    /** Always false while the session is not active. */
    thinking: boolean;
    thinkingAt: number;
    /** "online" while the session is active, else when it last was. */
    presence: 'online' | number;
    /** Wrapped for the account. */
    dataEncryptionKey?: string | null;
    projectId?: string | null;

    avatarDescriptor?: SessionAvatarDescriptor | null;
    avatarRevision?: number;
    avatarUpdateSeq?: number;
    avatar?: LoadedAvatar | null;

    draft?: string | null;
    draftUpdatedAt?: number | null;
    permissionMode?: string | null;
    /** For Kez sessions the provider's id and the model's id joined by a colon. */
    modelMode?: string | null;
    effortLevel?: string | null;
    serviceTier?: string | null;
    lastMessageSentAt?: number;
    latestUsage?: UsageData | null;
    todos?: TodoItem[];
}

export interface Machine {
    id: string;
    seq: number;
    createdAt: number;
    updatedAt: number;
    active: boolean;
    activeAt: number;
    metadata: MachineMetadata | null;
    metadataVersion: number;
    /** Whatever the computer's background program last reported, unchecked. */
    daemonState: unknown;
    daemonStateVersion: number;
}
