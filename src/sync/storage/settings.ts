import { z } from 'zod';
import { AgentDefaultOverridesSchema } from './agentDefaults';
import { DEFAULT_USER_MESSAGE_BUBBLE_COLOR } from './userMessageBubbleColors';

/** The layout of the record that this client knows. Newer ones are applied all the same. */
export const SUPPORTED_SCHEMA_VERSION = 2;

/** In the order in which the home screen offers them. */
export const SESSION_LIST_GROUPING_MODES = ['machine', 'flat', 'project'] as const;
export type SessionListGroupingMode = (typeof SESSION_LIST_GROUPING_MODES)[number];

const DismissedWarningsSchema = z.looseObject({
    claude: z.boolean().optional(),
    codex: z.boolean().optional(),
    gemini: z.boolean().optional(),
    openclaw: z.boolean().optional(),
});

/**
 * What follows the account to every device. Some fields have no reader any more; they stay because other
 * clients still read and write them.
 */
export const SettingsSchema = z.object({
    schemaVersion: z.number().default(SUPPORTED_SCHEMA_VERSION),
    viewInline: z.boolean(),
    /** A secret: it rests in the secure store only, and no log line may carry it. */
    inferenceOpenAIKey: z.string().nullish(),
    expandTodos: z.boolean(),
    showLineNumbers: z.boolean(),
    showLineNumbersInToolViews: z.boolean(),
    wrapLinesInDiffs: z.boolean(),
    diffStyle: z.enum(['unified', 'split']),
    analyticsOptOut: z.boolean(),
    experiments: z.boolean(),
    alwaysShowContextSize: z.boolean(),
    agentInputEnterToSend: z.boolean(),
    avatarStyle: z.string(),
    avatarMonochrome: z.boolean(),
    sessionListGrouping: z.enum(SESSION_LIST_GROUPING_MODES),
    showFlavorIcons: z.boolean(),
    showHarnessIconInSessionHeader: z.boolean(),
    userMessageBubbleColor: z.string(),
    usageLimitShowRemaining: z.boolean(),
    hideInactiveSessions: z.boolean(),
    sortSessionsByActivity: z.boolean(),
    expResumeSession: z.boolean(),
    fileDiffsSidebar: z.boolean(),
    groupToolCalls: z.boolean(),
    compactToolCalls: z.boolean(),
    reviewPromptAnswered: z.boolean(),
    reviewPromptLikedApp: z.boolean().nullish(),
    voiceAssistantLanguage: z.string().nullable(),
    voiceCustomAgentId: z.string().nullable(),
    keepAliveInBackground: z.boolean(),
    voiceTranscriptConfirm: z.enum(['confirm_always', 'auto_trusted']),
    voiceResultAutoplay: z.boolean(),
    preferredLanguage: z.string().nullable(),
    recentMachinePaths: z.array(z.looseObject({ machineId: z.string(), path: z.string() })),
    lastUsedAgent: z.string().nullable(),
    lastUsedPermissionMode: z.string().nullable(),
    lastUsedModelMode: z.string().nullable(),
    agentDefaultOverrides: AgentDefaultOverridesSchema,
    dismissedCLIWarnings: z
        .looseObject({
            perMachine: z.record(z.string(), DismissedWarningsSchema).default(() => ({})),
            global: DismissedWarningsSchema.default(() => ({})),
        })
        .default(() => ({ perMachine: {}, global: {} })),
});
export type Settings = z.infer<typeof SettingsSchema>;

/** What is stored and sent: agents without an override of their own leave no trace. */
export type SettingsPayload = Omit<Settings, 'agentDefaultOverrides'> &
    Partial<Pick<Settings, 'agentDefaultOverrides'>>;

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
 * Makes complete settings of anything. One bad field costs only itself, and keys of newer clients come through
 * unchanged, so that this client never writes a poorer record back.
 */
export function settingsParse(input: unknown): Settings {
    const defaults = createSettingsDefaults();
    if (typeof input !== 'object' || input === null || Array.isArray(input)) return defaults;

    const record = input as Record<string, unknown>;
    const fields: Record<string, unknown> = {};
    let everyFieldIsValid = true;
    for (const [key, schema] of Object.entries(SettingsSchema.shape)) {
        const value = record[key];
        const field = value === undefined ? undefined : schema.safeParse(value);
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
