/*
 * Settles the permission mode, model and effort with which a new session starts.
 * `resolveStartModes` first builds one `Offer`, from the `kez` creation if there is one, else from
 * the tables for the harness and the machine's reported version. It then picks from each list by
 * the same rule, whichever source the offer had. The model is picked before the effort, because
 * the levels on offer may depend on it.
 */
import { t } from '@/text/t';
import type { Machine } from '@/wire/storageTypes';
import { type AgentDefaultOverrides, getCodeAgentDefaults, resolveAgentDefaultConfig } from '../agents/agentDefaults';
import {
    filterPermissionModesForCli,
    getEffortLevelsForModel,
    includeConfiguredModel,
    resolveCurrentOption,
} from '../agents/modeOptions';
import { getHardcodedModelModes, getHardcodedPermissionModes } from '../agents/modeTables';
import type { KezSessionCreation } from './kezSpawn';
import type { NewSessionDraft } from './newSessionDraft';

/** How the agent of a new session is to work. */
export interface StartModes {
    permissionMode?: string;
    /** "default" leaves it to the agent. */
    modelMode: string;
    /**
     * Null when the model that was picked has no effort levels.
     */
    effortLevel: string | null;
}

interface Option {
    key: string;
}

/** What can be chosen, each list with the keys to try when the user has chosen nothing of it. */
interface Offer {
    permissionModes: readonly Option[];
    usualPermissionModes: (string | null)[];
    models: readonly Option[];
    usualModel: string | null;
    effortsOf(modelKey: string): readonly Option[];
    usualEffortOf(modelKey: string): string | null;
}

function kezOffer(kez: KezSessionCreation): Offer {
    return {
        permissionModes: kez.permissionModes,
        usualPermissionModes: [kez.defaultPermissionMode],
        models: kez.models,
        usualModel: kez.defaultModelKey,
        // The levels come as bare keys here, so each is wrapped to fit `Option`.
        effortsOf: (modelKey) => kez.effortsForModel(modelKey).map((key) => ({ key })),
        usualEffortOf: kez.defaultEffortForModel,
    };
}

function commandLineOffer(harness: string, machine: Machine, overrides: AgentDefaultOverrides): Offer {
    const version = machine.metadata?.jorviCliVersion;
    const { permissionMode, modelMode, effortLevel } = resolveAgentDefaultConfig(overrides, harness, version);
    return {
        permissionModes: filterPermissionModesForCli(getHardcodedPermissionModes(harness, t), version),
        usualPermissionModes: [permissionMode, getCodeAgentDefaults(harness, version).permissionMode],
        models: includeConfiguredModel(harness, getHardcodedModelModes(harness), modelMode),
        usualModel: modelMode,
        effortsOf: (modelKey) => getEffortLevelsForModel(harness, modelKey),
        // The configured effort is the same for every model. If nothing matches among the model's
        // levels, `choose` falls back to the first one.
        usualEffortOf: () => effortLevel,
    };
}

/**
 * Candidates are tried before the first option, so a list that is not empty always gives a key.
 */
const choose = (options: readonly Option[], candidates: (string | null)[]) =>
    (resolveCurrentOption(options, candidates) ?? options[0])?.key;

export type ChosenModes = Pick<NewSessionDraft, 'permissionMode' | 'modelMode' | 'effortLevel'>;

/**
 * With these, only the usual modes and the first option of each list are left to decide.
 */
export const NO_MODES: ChosenModes = { permissionMode: null, modelMode: null, effortLevel: null };

/** The user's choices where the harness has them, else what is usual with it. Null when it offers nothing. */
export function resolveStartModes(
    chosen: ChosenModes,
    harness: string,
    machine: Machine,
    kez: KezSessionCreation | null,
    overrides: AgentDefaultOverrides,
): StartModes | null {
    const offer = kez ? kezOffer(kez) : commandLineOffer(harness, machine, overrides);
    const permissionMode = choose(offer.permissionModes, [chosen.permissionMode, ...offer.usualPermissionModes]);
    const modelMode = choose(offer.models, [chosen.modelMode, offer.usualModel]);
    // A missing effort is no reason to give up: it becomes null below.
    if (permissionMode === undefined || modelMode === undefined) return null;
    const efforts = [chosen.effortLevel, offer.usualEffortOf(modelMode)];
    return { permissionMode, modelMode, effortLevel: choose(offer.effortsOf(modelMode), efforts) ?? null };
}
