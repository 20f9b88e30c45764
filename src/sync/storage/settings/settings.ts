import { z } from 'zod';
import { isFields } from '@/utils/values/fields';
import { flag, nullableText, nullishFlag, nullishText, number, optionalFlag, text } from '@/wire/fields';
import { readRecord } from '@/wire/readRecord';
import { AgentDefaultOverridesSchema } from '../../agents/agentDefaults';
import { DEFAULT_USER_MESSAGE_BUBBLE_COLOR } from './userMessageBubbleColors';

/** The newest layout of the settings that this client knows. Newer ones are applied all the same. */
export const SUPPORTED_SCHEMA_VERSION = 2;

/** In the order in which the app offers them. */
export const SESSION_LIST_GROUPING_MODES = ['machine', 'flat', 'project'] as const;

const DismissedWarningsSchema = z.looseObject({
    claude: optionalFlag,
    codex: optionalFlag,
    gemini: optionalFlag,
    openclaw: optionalFlag,
});

/**
 * The settings that all devices of the account share. Some fields are not used here any more; they stay because other
 * clients still read and write them.
 */
export const SettingsSchema = z.object({
    schemaVersion: number.default(SUPPORTED_SCHEMA_VERSION),
    viewInline: flag,
    /** A secret: it is stored only in the secure store, and must never be logged. */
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

/** The settings as they are stored and sent: agents without any override are left out. */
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
 * Makes complete settings of any value. A field that cannot be read gets its default and costs no other. Keys of newer
 * clients are kept, so that this client does not remove them when it writes the settings back.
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

/** Merges changes into the settings. Each key of the changes counts, also with the value null. */
export function applySettings(settings: Settings, delta: Partial<Settings>): Settings {
    return { ...createSettingsDefaults(), ...settings, ...delta };
}
