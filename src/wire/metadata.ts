import { z } from 'zod';
import { HARNESSES, type Harness } from '@/constants/harnesses';
import { isFields } from '@/utils/values/fields';
import {
    count,
    dropRefusedFields,
    lenient,
    nullableText,
    nullishFlag,
    nullishText,
    off,
    optionalFlag,
    optionalNumber,
    optionalText,
    optionalTexts,
    positiveInteger,
    text,
} from './fields';
import { activitySchema, botSchema, capabilitiesSchema, namedSchema } from './kezSession';
import { readRecord } from './readRecord';

/**
 * What a computer writes into a session and about itself, after decryption. Computers and phones are updated at
 * different times, so a record requires only what it cannot do without, and `readMetadata` and `readMachineMetadata`
 * leave out whatever else does not fit. A `lenient` field is dropped as a whole if any part of it is malformed.
 */

// --- Session metadata

/** The fields stand in the order in which drafts are written. */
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

const clientSchema = z.looseObject({ id: text, name: optionalText, version: optionalText });

const modelEntrySchema = z.looseObject({
    code: text,
    value: optionalText,
    description: nullishText,
    id: optionalText,
    name: optionalText,
    providerId: optionalText,
    providerKind: optionalText,
    providerName: optionalText,
    provider: namedSchema.optional(),
    contextWindow: optionalNumber,
    serviceTiers: optionalTexts,
    thinkingLevels: optionalTexts,
    defaultThinkingLevel: nullishText,
});
export type MetadataModelEntry = z.infer<typeof modelEntrySchema>;

const operatingModeEntrySchema = z.looseObject({
    code: text,
    value: optionalText,
    description: nullishText,
    kind: optionalText,
});

const thoughtLevelEntrySchema = z.object({ code: text, value: optionalText, description: nullishText });

/** A version that cannot be read still shows that there is one. */
const kezVersion = positiveInteger.optional().catch(1);

export const MetadataSchema = z
    .looseObject({
        /** The bot that a Kez session serves: its name is the session's name. */
        bot: botSchema.optional(),
        models: z.array(modelEntrySchema).optional(),
        currentModelCode: optionalText,
        operatingModes: z.array(operatingModeEntrySchema).optional(),
        currentOperatingModeCode: optionalText,
        thoughtLevels: z.array(thoughtLevelEntrySchema).optional(),
        currentThoughtLevelCode: optionalText,
        kezMetadataVersion: kezVersion,
        /** The harness that writes the metadata; `id` "kez" marks a Kez session. */
        client: clientSchema.optional(),
        provider: namedSchema.optional(),
        providers: z.array(namedSchema).optional(),
        model: z.looseObject({ providerId: optionalText, id: optionalText }).optional(),
        currentModelProviderId: optionalText,
        reasoning: z.looseObject({ current: nullishText, levels: optionalTexts }).optional(),
        session: z
            .looseObject({
                status: optionalText,
                permissionMode: optionalText,
                modelLocked: off,
                serviceTier: optionalText,
            })
            .optional(),
        /** Composer text and mode that the user has not sent yet. */
        draft: lenient(KezComposerDraftSchema.nullable()),
        draftUpdatedAt: lenient(count.nullable()),
        /** The mode of the last message sent. */
        lastMode: lenient(KezComposerModeSchema.nullable()),
        capabilities: capabilitiesSchema.optional(),
        activity: activitySchema.optional(),
        path: text,
        host: text,
        version: optionalText,
        name: optionalText,
        /** As the computer names its system: "win32" for Windows. */
        os: optionalText,
        summary: z.object({ text, updatedAt: optionalNumber }).optional(),
        lastMeaningfulMessageAt: optionalNumber,
        /** Dropped as a whole if a count is missing, because a missing count would read as "no changes". */
        git: z
            .looseObject({
                changedFiles: count,
                deletions: count,
                insertions: count,
                countsExact: off,
            })
            .optional(),
        machineId: optionalText,
        claudeSessionId: optionalText,
        codexThreadId: optionalText,
        tools: optionalTexts,
        slashCommands: optionalTexts,
        mcpServers: z.array(z.object({ name: text, status: optionalText })).optional(),
        skills: optionalTexts,
        homeDir: optionalText,
        jorviHomeDir: optionalText,
        startedFromDaemon: optionalFlag,
        hostPid: optionalNumber,
        startedBy: z.enum(['daemon', 'terminal']).optional(),
        /** Agent type, such as "claude", "codex", "gemini" or "openclaw". */
        flavor: nullishText,
        project: namedSchema.optional(),
        workspace: namedSchema.optional(),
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

/**
 * Null without `path` or `host`, and where the harness is not certain: messages would go out with the permission mode
 * of another agent.
 */
export function readMetadata(value: unknown): Metadata | null {
    const read = readRecord(MetadataSchema, value);
    if (!read.success || !isFields(value)) return null;
    const { client, flavor } = value;
    const isHarnessUnclear = (client !== undefined && !read.data.client) || flavor !== read.data.flavor;
    return isHarnessUnclear ? null : read.data;
}

// --- Computers

const harnessFlags = Object.fromEntries(HARNESSES.map((key) => [key, optionalFlag])) as Record<
    Harness,
    typeof optionalFlag
>;

export const MachineMetadataSchema = z
    .looseObject({
        host: text,
        platform: text,
        jorviCliVersion: text,
        jorviHomeDir: text,
        homeDir: text,
        username: optionalText,
        arch: optionalText,
        /** The name that the user gave the computer. If absent, show `host`. */
        displayName: optionalText,
        daemonLastKnownStatus: z.enum(['running', 'shutting-down']).optional(),
        daemonLastKnownPid: optionalNumber,
        shutdownRequestedAt: optionalNumber,
        shutdownSource: z.enum(['jorvi-app', 'jorvi-cli', 'os-signal', 'unknown']).optional(),
        /** Which agents' command-line tools the computer has. A daemon lists only the agents that it knows. */
        cliAvailability: z
            .object({
                ...harnessFlags,
                detectedAt: optionalNumber,
            })
            .optional(),
        /** "kez" marks a computer of the Kez harness. */
        machineKind: optionalText,
        kezOnly: optionalFlag,
        kezMetadataVersion: kezVersion,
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
        defaults: z
            .looseObject({
                effort: optionalText,
                modelId: optionalText,
                permissionMode: optionalText,
                providerId: optionalText,
            })
            .optional(),
        providers: z.array(namedSchema).optional(),
        models: z.array(modelEntrySchema).optional(),
        operatingModes: z.array(operatingModeEntrySchema).optional(),
        sessionCreation: z
            .looseObject({
                idempotencyKey: optionalText,
                pendingRetryAfterMs: optionalNumber,
                resultKinds: optionalTexts,
            })
            .optional(),
        resumeSupport: z
            .looseObject({
                rpcAvailable: optionalFlag,
                requiresSameMachine: optionalFlag,
                requiresJorviAgentAuth: optionalFlag,
                jorviAgentAuthenticated: optionalFlag,
                detectedAt: optionalNumber,
            })
            .optional(),
        /** "config" means that the computer answers the configuration calls. */
        features: optionalTexts,
    })
    .overwrite(dropRefusedFields);
export type MachineMetadata = z.infer<typeof MachineMetadataSchema>;

export const readMachineMetadata = (value: unknown) => readRecord(MachineMetadataSchema, value);
