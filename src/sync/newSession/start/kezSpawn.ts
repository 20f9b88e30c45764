/*
 * Reads from a machine's metadata what a Kez start can use there, and checks a request against it.
 * Metadata passes a gate first, then unusable entries are dropped, the defaults are picked, and
 * the lists are sorted last. The builder of the spawn options reads the metadata anew through the
 * same function, so a choice that has gone in the meantime is refused with a text for the user.
 * The wait for a machine with a pending session is worked out apart from this, from numbers alone.
 */
import { firstPresent } from '@/utils/strings/firstPresent';
import type { MachineMetadata } from '@/wire/metadata';
import { qualifyKezModelKey } from '../../agents/kezModels';
import { sortKezModelsForPicker, sortPermissionModes } from '../../agents/modeLabels';
import type { PermissionModeOption } from '../../agents/modeTables';
import { isKezMachine } from '../../machines/kezMachine';
import type { SpawnSessionOptions } from '../../ops/spawnSession';
import type { Machine } from '../../records';

/** What a Kez machine says of itself in its metadata, and the part of a start that depends on it. */

type MaybeMetadata = MachineMetadata | null | undefined;

interface KezModelOption {
    /** The provider's id, a colon and the model's id. */
    key: string;
    id: string;
    providerId: string;
    name: string;
    providerName: string;
    /**
     * Holds the provider's name, the same text as `providerName`.
     */
    description: string;
    thinkingLevels: string[];
    /**
     * One of `thinkingLevels`, and null only if that list is empty.
     */
    defaultThinkingLevel: string | null;
}

export interface KezSessionCreation {
    /** In the order of the picker. */
    models: KezModelOption[];
    permissionModes: PermissionModeOption[];
    defaultModelKey: string | null;
    defaultPermissionMode: string | null;
    supportsWorktrees: boolean;
    supportsBots: boolean;
    /**
     * Passed on as the machine states it; the limits are applied in
     * `resolveKezPendingRetryDelayMs`.
     */
    pendingRetryAfterMs: number | null;
    /** Both functions use the default model if the key names none. */
    effortsForModel(modelKey: string | null): string[];
    defaultEffortForModel(modelKey: string | null): string | null;
}

/**
 * Returns null for an entry that names no provider or no model, as no key can be built from it.
 * Most fields may come under one of two names: an entry with `code: 'm'` and `providerId: 'acme'`
 * gets the id "m" and the key "acme:m".
 */
function readModel(entry: NonNullable<MachineMetadata['models']>[number]): KezModelOption | null {
    const providerId = firstPresent(entry.providerId, entry.provider?.id);
    const id = firstPresent(entry.id, entry.code);
    if (providerId === undefined || id === undefined) return null;
    const providerName = firstPresent(entry.providerName, entry.provider?.name) ?? providerId;
    // Blank levels go before the default is looked up. A default that is not among the rest gives
    // way to the first level: "low" and "high" with the default "max" yield "low".
    const thinkingLevels = (entry.thinkingLevels ?? []).filter((level) => level.trim() !== '');
    const byDefault = entry.defaultThinkingLevel;
    return {
        key: qualifyKezModelKey(providerId, id),
        id,
        providerId,
        name: firstPresent(entry.name, entry.value) ?? id,
        providerName,
        description: providerName,
        thinkingLevels,
        defaultThinkingLevel: thinkingLevels.find((level) => level === byDefault) ?? thinkingLevels[0] ?? null,
    };
}

/**
 * Keeps the machine's order, because the first mode may become the default. A mode with a blank
 * code is dropped, since the code is the key that is compared and sent.
 */
function readPermissionModes(metadata: MachineMetadata): PermissionModeOption[] {
    return (metadata.operatingModes ?? [])
        .filter(({ code }) => code.trim() !== '')
        .map(({ code, value, description, kind }) => ({
            key: code,
            name: firstPresent(value) ?? code,
            description: firstPresent(description) ?? null,
            semanticKind: firstPresent(kind) ?? null,
        }));
}

/** Null for a machine that cannot start Kez sessions. */
export function getKezMachineSessionCreation(metadata: MaybeMetadata): KezSessionCreation | null {
    // The ability has to be stated as true. A machine that leaves it out counts as unable.
    if (!metadata || !isKezMachine(metadata) || metadata.capabilities?.newSession !== true) return null;
    const models = (metadata.models ?? []).map(readModel).filter((model) => model !== null);
    const modes = readPermissionModes(metadata);
    const { defaults, capabilities, sessionCreation } = metadata;

    // Without a default the first entry in the machine's own order counts. The menus are sorted differently.
    const defaultKey = qualifyKezModelKey(defaults?.providerId ?? '', defaults?.modelId ?? '');
    // Undefined if the machine lists no usable model. The default key is then null and the list of
    // efforts empty, but the result itself is not null.
    const defaultModel = models.find(({ key }) => key === defaultKey) ?? models[0];
    const defaultMode = modes.find(({ key }) => key === defaults?.permissionMode) ?? modes[0];
    const modelOf = (modelKey: string | null) => models.find(({ key }) => key === modelKey) ?? defaultModel;
    return {
        models: sortKezModelsForPicker(models),
        permissionModes: sortPermissionModes(modes),
        defaultModelKey: defaultModel?.key ?? null,
        defaultPermissionMode: defaultMode?.key ?? null,
        supportsWorktrees: capabilities?.worktrees === true,
        supportsBots: capabilities?.bots === true,
        pendingRetryAfterMs: sessionCreation?.pendingRetryAfterMs ?? null,
        effortsForModel: (modelKey) => modelOf(modelKey)?.thinkingLevels ?? [],
        defaultEffortForModel: (modelKey) => modelOf(modelKey)?.defaultThinkingLevel ?? null,
    };
}

/**
 * Takes the first match in the order given. An active Kez machine that may not start sessions is
 * passed over.
 */
export function findConnectedKezMachine(machines: readonly Machine[]): Machine | null {
    return machines.find(({ active, metadata }) => active && getKezMachineSessionCreation(metadata)) ?? null;
}

interface KezSpawnRequest {
    directory: string;
    /** For each id the machine starts only one session, however often it is asked. */
    clientRequestId: string;
    approvedNewDirectoryCreation?: boolean;
    /**
     * The full key, such as "acme:m", not the bare model id.
     */
    modelKey?: string | null;
    permissionMode?: string | null;
    effort?: string | null;
}

/**
 * Uses the machine's defaults for what was not chosen. Throws an error with a text for the user if a choice is not
 * available.
 */
export function buildKezSpawnConfiguration(
    metadata: MaybeMetadata,
    request: KezSpawnRequest,
): Omit<SpawnSessionOptions, 'machineId'> {
    const creation = getKezMachineSessionCreation(metadata);
    if (!creation) throw new Error('This machine is not available for Kez session creation.');
    const { directory, clientRequestId } = request;
    if (!directory.trim()) throw new Error('A Kez session directory is required.');
    if (!clientRequestId.trim()) throw new Error('A Kez client request ID is required.');

    // An empty string counts as not chosen, just like null. A key that is given but unknown is not
    // replaced by the default, unlike in `effortsForModel`: the search finds nothing and the start
    // is refused.
    const modelKey = request.modelKey || creation.defaultModelKey;
    const model = creation.models.find(({ key }) => key === modelKey);
    if (!model) throw new Error('The selected Kez model is unavailable.');
    const permissionMode = request.permissionMode || creation.defaultPermissionMode;
    // Also true for a machine without any modes, as its default is null.
    if (!permissionMode || !creation.permissionModes.some(({ key }) => key === permissionMode)) {
        throw new Error('The selected Kez permission mode is unavailable.');
    }
    const effort = request.effort || model.defaultThinkingLevel;
    const hasLevels = model.thinkingLevels.length > 0;
    // Only a model with levels can refuse an effort. For one without, a requested effort is
    // ignored here and left out of the options below.
    if (hasLevels && (!effort || !model.thinkingLevels.includes(effort))) {
        throw new Error('The selected Kez reasoning level is unavailable for this model.');
    }
    // Provider and model go out as separate fields of the option that was found, so the key needs
    // no splitting.
    return {
        agent: 'kez',
        directory,
        clientRequestId,
        ...(request.approvedNewDirectoryCreation === true && { approvedNewDirectoryCreation: true }),
        providerId: model.providerId,
        modelId: model.id,
        permissionMode,
        ...(hasLevels && effort && { effort }),
    };
}

/**
 * Applies if neither the answer nor the machine gives a finite number.
 */
const USUAL_WAIT_MS = 1_000;
const SHORTEST_WAIT_MS = 250;
const LONGEST_WAIT_MS = 10_000;

/** How long to leave a machine alone that is still making the session. */
export function resolveKezPendingRetryDelayMs(ofAnswer?: number | null, ofMachine?: number | null): number {
    // The answer comes before the machine's value. Zero is finite and therefore counts: an answer
    // of 0 wins over 5000 from the machine and is then raised to 250. A value of 60000 is cut to
    // 10000, and two nulls give 1000.
    const wait = [ofAnswer, ofMachine].find((value) => Number.isFinite(value)) ?? USUAL_WAIT_MS;
    return Math.min(Math.max(wait, SHORTEST_WAIT_MS), LONGEST_WAIT_MS);
}
