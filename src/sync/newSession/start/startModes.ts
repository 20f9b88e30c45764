/*
 * Works out which permission modes, models and effort levels a harness offers for a new session,
 * and which one of each is selected. A Kez machine's own lists and the app's tables for the other
 * agents are first brought into one shape, so that a single selection serves both. A choice that
 * is not on offer raises no error here: the usual keys are tried after it, and then the first
 * option counts.
 */
import { t } from '@/text/t';
import {
    type AgentDefaultOverrides,
    getCodeAgentDefaults,
    resolveAgentDefaultConfig,
} from '../../agents/agentDefaults';
import { filterPermissionModesForCli, getEffortLevelsForModel, includeConfiguredModel } from '../../agents/modeOptions';
import { getHardcodedModelModes, getHardcodedPermissionModes } from '../../agents/modeTables';
import type { Machine } from '../../records';
import type { ChosenModes } from '../newSessionDraft';
import type { KezSessionCreation } from './kezSpawn';

/** How the agent of a new session is to work. */
export interface StartModes {
    /**
     * Undefined if nothing is offered.
     */
    permissionMode?: string;
    /** "default" leaves it to the agent. */
    modelMode: string;
    /**
     * Null if the selected model has no levels.
     */
    effortLevel: string | null;
}

export interface ModeOption {
    key: string;
    name: string;
    description?: string | null;
    providerId?: string | null;
    providerName?: string | null;
}

/** The options to choose from, each list with the keys to select if the user has chosen nothing from it. */
interface Offer {
    permissionModes: readonly ModeOption[];
    /**
     * Tried in this order. A key may be null or missing from the options, and is then skipped.
     */
    usualPermissionModes: (string | null)[];
    models: readonly ModeOption[];
    usualModels: (string | null)[];
    effortsOf(modelKey: string): readonly ModeOption[];
    usualEffortOf(modelKey: string): string | null;
}

/**
 * One usual key for each list is enough, as the machine's defaults have already been matched
 * against its lists.
 */
function kezOffer(kez: KezSessionCreation): Offer {
    return {
        permissionModes: kez.permissionModes,
        usualPermissionModes: [kez.defaultPermissionMode],
        models: kez.models,
        usualModels: [kez.defaultModelKey],
        // Levels are plain strings, so the key doubles as the name.
        effortsOf: (modelKey) => kez.effortsForModel(modelKey).map((key) => ({ key, name: key })),
        usualEffortOf: kez.defaultEffortForModel,
    };
}

function commandLineOffer(harness: string, machine: Machine | null, overrides: AgentDefaultOverrides): Offer {
    const version = machine?.metadata?.jorviCliVersion;
    const { permissionMode, modelMode, effortLevel } = resolveAgentDefaultConfig(overrides, harness, version);
    // The app's own defaults, without the user's settings. They are the second candidates, for a
    // setting that names something no longer offered.
    const byApp = getCodeAgentDefaults(harness, version);
    return {
        permissionModes: filterPermissionModesForCli(getHardcodedPermissionModes(harness, t), version),
        usualPermissionModes: [permissionMode, byApp.permissionMode],
        models: includeConfiguredModel(harness, getHardcodedModelModes(harness), modelMode),
        usualModels: [modelMode, byApp.modelMode],
        // The levels depend on the model, but the usual level does not. If the model lacks that
        // level, its first one is selected.
        effortsOf: (modelKey) => getEffortLevelsForModel(harness, modelKey),
        usualEffortOf: () => effortLevel,
    };
}

/** The index of the first candidate that is among the options, or 0 if none is. */
export function findPreferredModeIndex(
    options: readonly { key: string }[],
    candidates: readonly (string | null | undefined)[],
): number {
    // Missing candidates get -1, the same as unknown ones. With the options a, b, c and the
    // candidates null, "x", "c" the places are -1, -1 and 2, so the result is 2.
    const places = candidates.map((candidate) => (candidate ? options.findIndex(({ key }) => key === candidate) : -1));
    return places.find((place) => place >= 0) ?? 0;
}

/**
 * Null only for an empty list, where the index 0 from `findPreferredModeIndex` points at nothing.
 */
export function resolveSelectedOption<Entry>(options: readonly Entry[], index: number): Entry | null {
    return options[index] ?? options[0] ?? null;
}

interface ModeChoice {
    options: readonly ModeOption[];
    selected: ModeOption | null;
}

const choose = (options: readonly ModeOption[], candidates: (string | null)[]): ModeChoice => ({
    options,
    selected: resolveSelectedOption(options, findPreferredModeIndex(options, candidates)),
});

export type ModeChoices = Record<'permission' | 'model' | 'effort', ModeChoice>;

/**
 * The options that the harness offers. Selected are the user's choices if the harness has them, otherwise its defaults.
 */
export function offerStartModes(
    chosen: ChosenModes,
    harness: string,
    machine: Machine | null,
    kez: KezSessionCreation | null,
    overrides: AgentDefaultOverrides,
): ModeChoices {
    // With a Kez machine, neither the app's tables nor the user's overrides play a part.
    const offer = kez ? kezOffer(kez) : commandLineOffer(harness, machine, overrides);
    // Has to be settled before the effort, whose options and usual level are both looked up by
    // this model's key.
    const model = choose(offer.models, [chosen.modelMode, ...offer.usualModels]);
    const modelKey = model.selected?.key ?? 'default';
    return {
        permission: choose(offer.permissionModes, [chosen.permissionMode, ...offer.usualPermissionModes]),
        model,
        effort: choose(offer.effortsOf(modelKey), [chosen.effortLevel, offer.usualEffortOf(modelKey)]),
    };
}

export const selectedModes = ({ permission, model, effort }: ModeChoices): StartModes => ({
    permissionMode: permission.selected?.key,
    modelMode: model.selected?.key ?? 'default',
    effortLevel: effort.selected?.key ?? null,
});

/** Null when the harness offers nothing. */
export function resolveStartModes(...given: Parameters<typeof offerStartModes>): StartModes | null {
    // A missing effort is no obstacle, as a model may have no levels. Without a permission mode or
    // a model there is nothing to start with.
    const choices = offerStartModes(...given);
    return choices.permission.selected && choices.model.selected ? selectedModes(choices) : null;
}
