import { z } from 'zod';
import { isFields } from '@/utils/values/fields';
import { flag, nullableText, nullishFlag, nullishText, number, optionalFlag, text } from '@/wire/fields';
import { readRecord } from '@/wire/readRecord';
import { AgentDefaultOverridesSchema } from '../../agents/agentDefaults';
import { DEFAULT_USER_MESSAGE_BUBBLE_COLOR } from './userMessageBubbleColors';

/** The layout of the record that this client knows. Newer ones are applied all the same. */
export const SUPPORTED_SCHEMA_VERSION = 2;

/** In the order in which the home screen offers them. */
export const SESSION_LIST_GROUPING_MODES = ['machine', 'flat', 'project'] as const;

const DismissedWarningsSchema = z.looseObject({
    claude: optionalFlag,
    codex: optionalFlag,
    gemini: optionalFlag,
    openclaw: optionalFlag,
});

/**
 * What follows the account to every device. Some fields have no reader any more; they stay because other
 * clients still read and write them.
 */
export const SettingsSchema = z.object({
    schemaVersion: number.default(SUPPORTED_SCHEMA_VERSION),
    viewInline: flag,
    /** A secret: it rests in the secure store only, and no log line may carry it. */
    inferenceOpenAIKey: nullishText,
    expandTodos: flag,
    showLineNumbers: flag,
    showLineNumbersInToolViews: flag,
    wrapLinesInDiffs: flag,
    diffStyle: z.enum(['unified', 'split']),
    analyticsOptOut: flag,
    experiments: flag,
    alwaysShowContextSize: flag,
    agentInputEnterToSend: flag,
    avatarStyle: text,
    avatarMonochrome: flag,
    sessionListGrouping: z.enum(SESSION_LIST_GROUPING_MODES),
    showFlavorIcons: flag,
    showHarnessIconInSessionHeader: flag,
    userMessageBubbleColor: text,
    usageLimitShowRemaining: flag,
    hideInactiveSessions: flag,
    sortSessionsByActivity: flag,
    expResumeSession: flag,
    fileDiffsSidebar: flag,
    groupToolCalls: flag,
    compactToolCalls: flag,
    reviewPromptAnswered: flag,
    reviewPromptLikedApp: nullishFlag,
    voiceAssistantLanguage: nullableText,
    voiceCustomAgentId: nullableText,
    keepAliveInBackground: flag,
    voiceTranscriptConfirm: z.enum(['confirm_always', 'auto_trusted']),
    voiceResultAutoplay: flag,
    preferredLanguage: nullableText,
    recentMachinePaths: z.array(z.looseObject({ machineId: text, path: text })),
    lastUsedAgent: nullableText,
    lastUsedPermissionMode: nullableText,
    lastUsedModelMode: nullableText,
    agentDefaultOverrides: AgentDefaultOverridesSchema,
    dismissedCLIWarnings: z
        .looseObject({
            perMachine: z.record(text, DismissedWarningsSchema).default(() => ({})),
            global: DismissedWarningsSchema.default(() => ({})),
        })
        .default(() => ({ perMachine: {}, global: {} })),
});
export type Settings = z.infer<typeof SettingsSchema>;

/** What is stored and sent: agents without an override of their own leave no trace. */
type SettingsPayload = Omit<Settings, 'agentDefaultOverrides'> & Partial<Pick<Settings, 'agentDefaultOverrides'>>;

const createSettingsDefaults = (): Settings => ({
    schemaVersion: SUPPORTED_SCHEMA_VERSION,
    viewInline: false,
    inferenceOpenAIKey: null,
    expandTodos: true,
    showLineNumbers: true,
    showLineNumbersInToolViews: false,
    wrapLinesInDiffs: true,
    diffStyle: 'unified',
    analyticsOptOut: false,
    experiments: false,
    alwaysShowContextSize: false,
    agentInputEnterToSend: true,
    avatarStyle: 'brutalist',
    avatarMonochrome: false,
    sessionListGrouping: 'machine',
    showFlavorIcons: false,
    showHarnessIconInSessionHeader: true,
    userMessageBubbleColor: DEFAULT_USER_MESSAGE_BUBBLE_COLOR,
    usageLimitShowRemaining: false,
    hideInactiveSessions: true,
    sortSessionsByActivity: true,
    expResumeSession: true,
    fileDiffsSidebar: false,
    groupToolCalls: false,
    compactToolCalls: false,
    reviewPromptAnswered: false,
    reviewPromptLikedApp: null,
    voiceAssistantLanguage: null,
    voiceCustomAgentId: null,
    keepAliveInBackground: true,
    voiceTranscriptConfirm: 'confirm_always',
    voiceResultAutoplay: true,
    preferredLanguage: null,
    recentMachinePaths: [],
    lastUsedAgent: null,
    lastUsedPermissionMode: null,
    lastUsedModelMode: null,
    agentDefaultOverrides: {},
    dismissedCLIWarnings: { perMachine: {}, global: {} },
});

export const settingsDefaults: Readonly<Settings> = Object.freeze(createSettingsDefaults());

/**
 * Makes complete settings of anything. What does not fit costs only itself, and keys of newer clients come through
 * unchanged, so that this client never writes a poorer record back.
 */
export function settingsParse(input: unknown): Settings {
    const defaults = createSettingsDefaults();
    if (!isFields(input)) return defaults;

    const record = input as Record<string, unknown>;
    const fields: Record<string, unknown> = {};
    let everyFieldIsValid = true;
    for (const [key, schema] of Object.entries(SettingsSchema.shape)) {
        const value = record[key];
        const field = value === undefined ? undefined : readRecord<unknown>(schema, value);
        if (field && !field.success) everyFieldIsValid = false;
        fields[key] = field?.success ? field.data : defaults[key as keyof Settings];
    }
    if (record.sessionListGrouping !== undefined && fields.sessionListGrouping !== record.sessionListGrouping) {
        fields.sessionListGrouping = 'flat';
    }
    if (everyFieldIsValid && fields.preferredLanguage === 'zh') {
        console.log('[Settings Migration] Converting language code from "zh" to "zh-Hans"');
        fields.preferredLanguage = 'zh-Hans';
    }
    return { ...record, ...(fields as Settings) };
}

export function settingsToSyncPayload(settings: Settings): SettingsPayload {
    const { agentDefaultOverrides, ...payload } = settings;
    const overrides = Object.entries(agentDefaultOverrides ?? {}).filter(
        ([, entry]) => typeof entry === 'object' && entry !== null && Object.keys(entry).length > 0,
    );
    return overrides.length === 0 ? payload : { ...payload, agentDefaultOverrides: Object.fromEntries(overrides) };
}

/** Lays a change over the settings. A key of the change counts whatever its value, null included. */
export function applySettings(settings: Settings, delta: Partial<Settings>): Settings {
    return { ...createSettingsDefaults(), ...settings, ...delta };
}
