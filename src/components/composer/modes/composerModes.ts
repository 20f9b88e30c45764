/*
 * Works out which modes, models and effort levels the composer offers for a session, and which of
 * each is current. Each current option comes from a list of candidates in order of preference, and
 * that order depends on whether the session is a Kez one. The model has to be settled before the
 * effort, since the levels on offer depend on it. Nothing is stored between calls.
 */
import {
    type AgentDefaultOverrides,
    resolveAgentDefaultConfig,
    retirePermissionMode,
} from '@/sync/agents/agentDefaults';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { getKezReasoningSelection } from '@/sync/agents/kezModels';
import {
    defaultsOnOffer,
    getAvailableModels,
    getAvailablePermissionModes,
    getEffortLevelsForModel,
    getKezCurrentModelOptionKey,
    resolveCurrentOption,
} from '@/sync/agents/modeOptions';
import type { EffortLevelOption, ModelModeOption, PermissionModeOption } from '@/sync/agents/modeTables';
import type { Session } from '@/sync/records';
import { t } from '@/text/t';

/**
 * A current option is null when no candidate settles it, as for a Kez session that has reported
 * nothing.
 */
export interface ComposerModes {
    availableModes: PermissionModeOption[];
    permissionMode: PermissionModeOption | null;
    availableModels: ModelModeOption[];
    modelMode: ModelModeOption | null;
    availableEffortLevels: EffortLevelOption[];
    effortLevel: EffortLevelOption | null;
}

export type ModeSources = Partial<Pick<Session, 'metadata' | 'permissionMode' | 'modelMode' | 'effortLevel'>>;

/**
 * The session's own choice comes first. A Kez session then follows what its harness reports. Any other session follows
 * the user's defaults, which travel with each message, and only then its agent's report.
 */
export function resolveComposerModes(
    { metadata, ...chosen }: ModeSources,
    overrides: AgentDefaultOverrides | null | undefined,
): ComposerModes {
    const flavor = metadata?.flavor;
    // Null also marks a Kez session for the choices below. Overrides are first narrowed to what is
    // on offer, so a saved default model that is gone gives way to the default of the app.
    const defaults = isKezMetadata(metadata)
        ? null
        : resolveAgentDefaultConfig(defaultsOnOffer(overrides, metadata), flavor, metadata?.version);
    // A stored 'dontAsk' turns into 'acceptEdits' here. Kez sessions keep the stored key as it is.
    const own = defaults ? { ...chosen, permissionMode: retirePermissionMode(chosen.permissionMode) } : chosen;

    const availableModes = getAvailablePermissionModes(flavor, metadata, t, own.permissionMode);
    const reportedMode = metadata?.currentOperatingModeCode;
    // With a user default of 'acceptEdits' and a report of 'plan', the result is 'acceptEdits',
    // unless the session has a choice of its own.
    const permissionMode = resolveCurrentOption(
        availableModes,
        defaults
            ? [own.permissionMode, defaults.permissionMode, reportedMode]
            : [own.permissionMode, reportedMode, metadata?.permissionMode, metadata?.session?.permissionMode],
    );

    const availableModels = getAvailableModels(flavor, metadata, t, own.modelMode ?? defaults?.modelMode);
    const modelMode = resolveCurrentOption(
        availableModels,
        defaults
            ? [own.modelMode, defaults.modelMode, metadata?.currentModelCode]
            : [own.modelMode, getKezCurrentModelOptionKey(metadata)],
    );

    // Without a current model the levels are looked up under 'default'.
    const modelKey = modelMode?.key ?? 'default';
    const availableEffortLevels = getEffortLevelsForModel(flavor, modelKey, metadata);
    // Depends on `modelKey`, so a change of model can change the current level even if the
    // session's choice stays the same.
    const effortLevel = resolveCurrentOption(availableEffortLevels, [
        own.effortLevel,
        defaults ? defaults.effortLevel : getKezReasoningSelection(metadata, modelKey),
    ]);

    return { availableModes, permissionMode, availableModels, modelMode, availableEffortLevels, effortLevel };
}
