import { ownEntry } from '@/utils/values/ownEntry';
import { compareVersionsWithPrerelease, isWellFormedVersion } from '@/utils/versionUtils';
import type { Metadata } from '@/wire/metadata';
import {
    type AgentDefaultOverrides,
    CLI_VERSION_WITH_AUTO,
    getAgentDefaultOverrideValue,
    getCodeAgentDefaults,
    setAgentDefaultOverride,
} from './agentDefaults';
import { agentTraitsOf } from './agentTraits';
import { isKezMetadataV1 } from './kezMetadata';
import {
    getKezCurrentModel,
    getKezModels,
    getKezReasoningLevels,
    getKezSelectedModelKey,
    type KezModel,
    splitKezModelKey,
} from './kezModels';
import { hackModes, sortKezModelsForPicker, sortPermissionModes } from './modeLabels';
import {
    type EffortLevelOption,
    effortLevelOptions,
    effortLevelTable,
    type Flavor,
    getHardcodedModelModes,
    getHardcodedPermissionModes,
    type ModelModeOption,
    type PermissionModeOption,
    type Translate,
} from './modeTables';

/**
 * What the pickers for permission mode, model and effort offer in a session, and under which names. A Kez session has
 * its own catalogue, other sessions may list their modes and models in their metadata, and the rest use the built-in
 * tables.
 */

type MaybeMetadata = Metadata | null | undefined;

/** For those who only need the keys of the options. */
const untranslated: Translate = (name) => name;

// --- Effort and defaults

/** An agent without a table has no effort levels, though it has modes and models. */
export function getEffortLevelsForModel(
    flavor: Flavor,
    modelKey: string | null | undefined,
    metadata?: MaybeMetadata,
): EffortLevelOption[] {
    if (isKezMetadataV1(metadata)) return effortLevelOptions(getKezReasoningLevels(metadata, modelKey));
    return (flavor && ownEntry(effortLevelTable, flavor)?.(modelKey)) || [];
}

/** The effort levels to offer before a model is chosen. */
export function getHardcodedEffortLevels(flavor: Flavor): EffortLevelOption[] {
    return getEffortLevelsForModel(flavor, flavor === 'agy' ? getDefaultModelKey(flavor) : null);
}

export function getDefaultPermissionModeKey(flavor: Flavor): string {
    return getCodeAgentDefaults(flavor).permissionMode;
}

export function getDefaultModelKey(flavor: Flavor): string {
    return getCodeAgentDefaults(flavor).modelMode;
}

export function getDefaultEffortKey(flavor: Flavor): string | null {
    return getCodeAgentDefaults(flavor).effortLevel;
}

/** Null for a model without levels. An agent without a default gets the highest. */
export function getDefaultEffortKeyForModel(flavor: Flavor, modelKey: string | null | undefined): string | null {
    const highest = getEffortLevelsForModel(flavor, modelKey).at(-1);
    return highest ? (getDefaultEffortKey(flavor) ?? highest.key) : null;
}

export function getSupportsWorktree(flavor: Flavor): boolean {
    return flavor !== 'openclaw';
}

// --- Command-line versions

/**
 * A computer that does not tell its version is taken for a new one. A version that cannot be read is taken for an old
 * one.
 */
export function modeSupportedByCli(
    option: Pick<PermissionModeOption, 'sinceCliVersion'>,
    cliVersion: string | null | undefined,
): boolean {
    if (!option.sinceCliVersion || !cliVersion) return true;
    return isWellFormedVersion(cliVersion) && compareVersionsWithPrerelease(cliVersion, option.sinceCliVersion) >= 0;
}

export function filterPermissionModesForCli(
    options: PermissionModeOption[],
    cliVersion: string | null | undefined,
): PermissionModeOption[] {
    return options.filter((option) => modeSupportedByCli(option, cliVersion));
}

export function permissionModeSupportedByCli(
    modeKey: string | null | undefined,
    cliVersion: string | null | undefined,
): boolean {
    return modeKey !== 'auto' || modeSupportedByCli({ sinceCliVersion: CLI_VERSION_WITH_AUTO }, cliVersion);
}

// --- Options of one session

interface MetadataOption {
    code: string;
    value?: string;
    description?: string | null;
}

export function mapMetadataOptions(
    entries: MetadataOption[] | null | undefined,
): { key: string; name: string; description: string | null }[] {
    return (entries ?? []).map(({ code, value, description }) => ({
        key: code,
        name: value ?? code,
        description: description ?? null,
    }));
}

/** Some agents take any model that their user configured, so it must stay on offer. */
export function includeConfiguredModel(
    flavor: Flavor,
    options: ModelModeOption[],
    modelKey: string | null | undefined,
): ModelModeOption[] {
    const description = agentTraitsOf(flavor)?.otherModels;
    if (!description || !modelKey || modelKey === 'default' || findOptionByKey(options, modelKey)) return options;
    return [...options, { key: modelKey, name: modelKey, description }];
}

function kezModelOption({ id, providerName, unavailable, ...model }: KezModel): ModelModeOption {
    return {
        ...model,
        modelId: id,
        providerName,
        description: unavailable ? `${providerName} · unavailable` : providerName,
        ...(unavailable && { unavailable, disabled: true }),
    };
}

/**
 * A selected model that is gone from the catalogue stays in the list, last and disabled, so that the user sees what is
 * selected.
 */
function kezModelOptions(metadata: Metadata, configuredKey: string | null | undefined): ModelModeOption[] {
    const options = sortKezModelsForPicker(getKezModels(metadata)).map(kezModelOption);

    const current = getKezCurrentModel(metadata);
    if (current?.unavailable && !findOptionByKey(options, current.key)) options.push(kezModelOption(current));

    const key = configuredKey || metadata.modelMode;
    const ids = key ? splitKezModelKey(key) : null;
    if (key && ids && !findOptionByKey(options, key)) {
        options.push({
            key,
            name: ids.modelId,
            description: `${ids.providerId} · unavailable`,
            modelId: ids.modelId,
            providerId: ids.providerId,
            providerName: ids.providerId,
            providerKind: 'custom',
            unavailable: true,
            disabled: true,
        });
    }
    return options;
}

export function getAvailableModels(
    flavor: Flavor,
    metadata: MaybeMetadata,
    t: Translate,
    configuredKey?: string | null,
): ModelModeOption[] {
    if (isKezMetadataV1(metadata)) return kezModelOptions(metadata, configuredKey);

    const listed: ModelModeOption[] = mapMetadataOptions(metadata?.models);
    if (listed.length === 0) return includeConfiguredModel(flavor, getHardcodedModelModes(flavor, t), configuredKey);
    if (flavor !== 'codex' || findOptionByKey(listed, 'default')) return listed;
    return [{ key: 'default', name: 'default model', description: null }, ...listed];
}

/**
 * The user's defaults for a session, without a model that its agent no longer offers and may refuse. An agent that takes
 * any model, or that the app does not know, decides by itself.
 */
export function defaultsOnOffer(
    overrides: AgentDefaultOverrides | null | undefined,
    metadata: MaybeMetadata,
): AgentDefaultOverrides | null | undefined {
    const flavor = metadata?.flavor || 'claude';
    const model = getAgentDefaultOverrideValue(overrides, flavor, 'modelMode');
    if (!model || model === 'default' || agentTraitsOf(flavor)?.otherModels !== null) return overrides;
    const isOffered = findOptionByKey(getAvailableModels(flavor, metadata, untranslated), model) !== null;
    return isOffered ? overrides : setAgentDefaultOverride(overrides, flavor, 'modelMode', null);
}

function kezPermissionModeOptions(metadata: Metadata, currentKey: string | null | undefined): PermissionModeOption[] {
    const options: PermissionModeOption[] = sortPermissionModes(
        (metadata.operatingModes ?? []).map((mode) => ({
            key: mode.code,
            name: mode.value ?? mode.code,
            description: mode.description ?? null,
            semanticKind: mode.kind ?? null,
        })),
    );
    const key =
        currentKey || metadata.currentOperatingModeCode || metadata.permissionMode || metadata.session?.permissionMode;
    if (!key || findOptionByKey(options, key)) return options;
    const missing: PermissionModeOption = {
        key,
        name: key,
        description: 'Unavailable in the current Ombrix mode catalog',
        semanticKind: null,
        disabled: true,
    };
    return [missing, ...options];
}

export function getAvailablePermissionModes(
    flavor: Flavor,
    metadata: MaybeMetadata,
    t: Translate,
    currentKey?: string | null,
): PermissionModeOption[] {
    if (isKezMetadataV1(metadata)) return kezPermissionModeOptions(metadata, currentKey);

    const builtIn = getHardcodedPermissionModes(flavor, t);
    if (agentTraitsOf(flavor)?.hasFixedModes) return filterPermissionModesForCli(builtIn, metadata?.version);
    const listed = mapMetadataOptions(metadata?.operatingModes);
    return listed.length > 0 ? sortPermissionModes(hackModes(listed)) : builtIn;
}

export function offersPermissionMode(metadata: MaybeMetadata, mode: string): boolean {
    const offered = getAvailablePermissionModes(metadata?.flavor, metadata, untranslated);
    return offered.some(({ key, disabled }) => key === mode && !disabled);
}

export function getKezCurrentModelOptionKey(metadata: MaybeMetadata): string | null {
    return getKezSelectedModelKey(metadata);
}

export function findOptionByKey<Option extends { key: string }>(
    options: readonly Option[],
    key: string | null | undefined,
): Option | null {
    return (key && options.find((option) => option.key === key)) || null;
}

/** The option of the first key that is on offer. */
export function resolveCurrentOption<Option extends { key: string }>(
    options: readonly Option[],
    candidateKeys: readonly (string | null | undefined)[],
): Option | null {
    for (const key of candidateKeys) {
        const option = findOptionByKey(options, key);
        if (option) return option;
    }
    return null;
}
