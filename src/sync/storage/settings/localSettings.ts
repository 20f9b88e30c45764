import { z } from 'zod';
import { flag, text } from '@/wire/fields';

const SidebarPanelSchema = z.enum(['changes', 'allFiles', 'sideChat']);
export type SidebarPanel = z.infer<typeof SidebarPanelSchema>;

const fields = {
    debugMode: flag,
    devModeEnabled: flag,
    commandPaletteEnabled: flag,
    themePreference: z.enum(['light', 'dark', 'adaptive']),
    /** A long press on rendered Markdown copies its source. */
    markdownCopyV2: flag,
    consoleLoggingEnabled: flag,
    verboseLogging: flag,
    zenMode: flag,
    /** In the order of their tabs. */
    sidebarPanelsOpen: z.array(SidebarPanelSchema),
    sidebarPanelActive: SidebarPanelSchema.nullable(),
    /** Machine id to the command-line version whose outdated warning was dismissed there. */
    acknowledgedCliVersions: z.record(text, text),
    expandedProjects: z.record(text, flag),
    linkComputerChecklist: z.record(text, flag),
};

export const LocalSettingsSchema = z.looseObject(fields).partial();

/** Preferences of this device. They are never synced. */
export type LocalSettings = z.infer<z.ZodObject<typeof fields>>;

const createLocalSettingsDefaults = (): LocalSettings => ({
    debugMode: false,
    devModeEnabled: false,
    commandPaletteEnabled: false,
    themePreference: 'adaptive',
    markdownCopyV2: false,
    consoleLoggingEnabled: false,
    verboseLogging: false,
    zenMode: false,
    sidebarPanelsOpen: [],
    sidebarPanelActive: null,
    acknowledgedCliVersions: {},
    expandedProjects: {},
    linkComputerChecklist: {},
});

export const localSettingsDefaults: Readonly<LocalSettings> = Object.freeze(createLocalSettingsDefaults());

/** Accepts the record whole or not at all: one bad field resets every local setting. */
export function localSettingsParse(input: unknown): LocalSettings {
    const parsed = LocalSettingsSchema.safeParse(input);
    return { ...createLocalSettingsDefaults(), ...(parsed.success ? parsed.data : {}) };
}

export function applyLocalSettings(settings: LocalSettings, delta: Partial<LocalSettings>): LocalSettings {
    return { ...createLocalSettingsDefaults(), ...settings, ...delta };
}
