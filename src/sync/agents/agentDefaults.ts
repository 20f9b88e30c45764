/*
 * Works out the permission mode, model and effort level with which an agent starts. The user's
 * overrides come first, and built-in defaults fill the gaps, with "auto" lowered for a command
 * line that does not know it. Reading and writing both pass the agent's name through
 * `normalizeAgentKey`, so they agree on the entry. The functions keep no state and leave the
 * records they are given unchanged.
 */
import { z } from 'zod';
import type { Harness } from '@/constants/harnesses';
import { compareVersionsWithPrerelease, isWellFormedVersion } from '@/utils/versionUtils';
import { optionalText } from '@/wire/fields';

/** The agents whose modes and models the app knows by itself. Kez tells its own. */
export type AgentKey = Exclude<Harness, 'kez'>;

interface AgentDefaultConfig {
    permissionMode: string;
    modelMode: string;
    effortLevel: string | null;
}
export type AgentDefaultField = keyof AgentDefaultConfig;

/**
 * The fields that keep an entry alive in `setAgentDefaultOverride`. A new field of the config must
 * be added here too, as the type does not demand a complete list.
 */
const AGENT_DEFAULT_FIELDS: readonly AgentDefaultField[] = ['permissionMode', 'modelMode', 'effortLevel'];

/** The first command line that accepts the permission mode "auto". */
export const CLI_VERSION_WITH_AUTO = '1.2.1-beta.2';

/**
 * The record type demands an entry for each `AgentKey`, so a new agent does not compile without
 * defaults. Where the effort level is null, the resolved level is null too unless the user chose
 * one.
 */
const codeDefaults: Record<AgentKey, AgentDefaultConfig> = {
    claude: { permissionMode: 'auto', modelMode: 'claude-opus-5', effortLevel: 'medium' },
    codex: { permissionMode: 'auto', modelMode: 'gpt-5.6-sol', effortLevel: 'medium' },
    gemini: { permissionMode: 'default', modelMode: 'gemini-2.5-pro', effortLevel: null },
    openclaw: { permissionMode: 'default', modelMode: 'default', effortLevel: null },
    agy: { permissionMode: 'default', modelMode: 'Gemini 3.8 Flash', effortLevel: 'medium' },
};

/**
 * Taken from the table, so the schema and `normalizeAgentKey` pick up a new agent by themselves.
 */
export const agentKeys = Object.keys(codeDefaults) as readonly AgentKey[];

/**
 * Loose, so fields that are not named here survive parsing instead of being stripped.
 */
export const AgentDefaultOverrideSchema = z.looseObject({
    permissionMode: optionalText,
    modelMode: optionalText,
    effortLevel: optionalText,
});
export type AgentDefaultOverride = z.infer<typeof AgentDefaultOverrideSchema>;

const overridesByAgent = Object.fromEntries(
    agentKeys.map((key) => [key, AgentDefaultOverrideSchema.optional()]),
) as Record<AgentKey, z.ZodOptional<typeof AgentDefaultOverrideSchema>>;

/**
 * Missing overrides parse to an empty record, a new one each time, so no two results share an
 * object.
 */
export const AgentDefaultOverridesSchema = z.looseObject(overridesByAgent).default(() => ({}));
export type AgentDefaultOverrides = z.infer<typeof AgentDefaultOverridesSchema>;

/** Any other agent uses the defaults of Claude Code. */
export function normalizeAgentKey(agentType: string | null | undefined): AgentKey {
    return agentKeys.find((key) => key === agentType) ?? 'claude';
}

/**
 * Returns a copy in both cases, so a caller that changes the result does not change the table.
 */
export function getCodeAgentDefaults(
    agentType: string | null | undefined,
    cliVersion?: string | null,
): AgentDefaultConfig {
    const defaults = codeDefaults[normalizeAgentKey(agentType)];
    // Without a version "auto" stays: it is lowered for a version that is known and too old or
    // malformed, not for an unknown one.
    if (defaults.permissionMode !== 'auto' || !cliVersion) return { ...defaults };
    // Checks the form first, so malformed text never reaches the comparison. "1.2.1-beta.10" and
    // "1.2.1" pass, "1.2.1-alpha" and "1.2.0" do not.
    const knowsAuto =
        isWellFormedVersion(cliVersion) && compareVersionsWithPrerelease(cliVersion, CLI_VERSION_WITH_AUTO) >= 0;
    return { ...defaults, permissionMode: knowsAuto ? 'auto' : 'default' };
}

/** Settings and sessions may still name a mode that agents no longer have. */
export function retirePermissionMode<Mode extends string | null | undefined>(mode: Mode): Mode | 'acceptEdits' {
    return mode === 'dontAsk' ? 'acceptEdits' : mode;
}

/**
 * Replaces a retired mode on reading and leaves the stored one as it is. Without such a mode the
 * result is the stored entry itself, so callers must not change it.
 */
export function getAgentDefaultOverride(
    overrides: AgentDefaultOverrides | null | undefined,
    agentType: string | null | undefined,
): AgentDefaultOverride {
    const override = overrides?.[normalizeAgentKey(agentType)] ?? {};
    const permissionMode = retirePermissionMode(override.permissionMode);
    return permissionMode === override.permissionMode ? override : { ...override, permissionMode };
}

export function getAgentDefaultOverrideValue(
    overrides: AgentDefaultOverrides | null | undefined,
    agentType: string | null | undefined,
    field: AgentDefaultField,
): string | undefined {
    return getAgentDefaultOverride(overrides, agentType)[field];
}

export function hasAgentDefaultOverride(
    overrides: AgentDefaultOverrides | null | undefined,
    agentType: string | null | undefined,
    field: AgentDefaultField,
): boolean {
    return getAgentDefaultOverrideValue(overrides, agentType, field) != null;
}

/**
 * Returns the overrides with one field changed. Without a value the field is removed, and with its last field the
 * agent's entry.
 */
export function setAgentDefaultOverride(
    overrides: AgentDefaultOverrides | null | undefined,
    agentType: string | null | undefined,
    field: AgentDefaultField,
    value: string | null | undefined,
): AgentDefaultOverrides {
    // An unknown agent writes to the entry of "claude", and so changes what Claude itself starts
    // with.
    const agentKey = normalizeAgentKey(agentType);
    const changed: AgentDefaultOverrides = { ...overrides };
    // The record and the entry are both copied, since a copy of the record alone would still share
    // its entries with the caller. A missing entry spreads to an empty one.
    const entry: AgentDefaultOverride = { ...changed[agentKey] };
    if (value == null) delete entry[field];
    else entry[field] = value;

    // Removing `permissionMode` from `{ claude: { permissionMode: 'plan' } }` leaves an empty
    // entry, so the result is `{}`. Fields outside the list do not keep an entry alive.
    if (AGENT_DEFAULT_FIELDS.some((name) => entry[name] != null)) changed[agentKey] = entry;
    else delete changed[agentKey];
    return changed;
}

/** What an agent starts with: for each field the user's own choice, or else the built-in default. */
export function resolveAgentDefaultConfig(
    overrides: AgentDefaultOverrides | null | undefined,
    agentType: string | null | undefined,
    cliVersion?: string | null,
): AgentDefaultConfig {
    const override = getAgentDefaultOverride(overrides, agentType);
    const defaults = getCodeAgentDefaults(agentType, cliVersion);
    // The version affects the defaults alone: an override of "auto" stays "auto" even for "1.0.0".
    return {
        permissionMode: override.permissionMode ?? defaults.permissionMode,
        modelMode: override.modelMode ?? defaults.modelMode,
        effortLevel: override.effortLevel ?? defaults.effortLevel,
    };
}
