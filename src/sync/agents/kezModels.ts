/*
 * Turns the model fields of a Kez session's metadata into a uniform catalogue, and works out which
 * model and reasoning level are selected. The composer's mode is consulted first, then older
 * fields; the resulting pair of provider and model is joined into a key, and that key finds the
 * catalogue entry and its reasoning levels. Nothing is stored, so each call reads the metadata
 * afresh. Metadata of other harnesses yields null or an empty list.
 */
import { firstPresent } from '@/utils/strings/firstPresent';
import type { KezComposerMode, MetadataModelEntry } from '@/wire/metadata';
import { isKezMetadata, isKezMetadataV1, type MaybeMetadata } from './kezMetadata';

export interface KezModel {
    /** The provider's id, a colon and the model's id. */
    key: string;
    id: string;
    providerId: string;
    name: string;
    providerName: string;
    providerKind: string;
    /**
     * The key is left out, not set to undefined, when the harness gives no size.
     */
    contextWindow?: number;
    serviceTiers: string[];
    thinkingLevels: string[];
    defaultThinkingLevel: string | null;
    /** Selected, but no longer in the harness's catalogue. */
    unavailable?: true;
}

export function qualifyKezModelKey(providerId: string, modelId: string): string {
    return `${providerId}:${modelId}`;
}

/** A model's id may hold colons, a provider's never does. Null for a key that does not name both. */
export function splitKezModelKey(key: string): { providerId: string; modelId: string } | null {
    const colon = key.indexOf(':');
    // Below 1 covers both a missing colon (-1) and an empty provider (0). Splitting at the first
    // colon turns `acme:m:large` into `acme` and `m:large`, while `:a` and `a:` give null.
    return colon < 1 || colon === key.length - 1
        ? null
        : { providerId: key.slice(0, colon), modelId: key.slice(colon + 1) };
}

/**
 * Harnesses fill different fields for the same thing, so each value has a second source. Without a
 * provider or a model id no key can be formed, and the entry is dropped.
 */
function readKezModel(entry: MetadataModelEntry): KezModel | null {
    const providerId = firstPresent(entry.provider?.id, entry.providerId);
    const id = firstPresent(entry.id, entry.code);
    if (providerId === undefined || id === undefined) return null;
    return {
        key: qualifyKezModelKey(providerId, id),
        id,
        providerId,
        name: firstPresent(entry.name, entry.value) ?? id,
        providerName: firstPresent(entry.provider?.name, entry.providerName) ?? providerId,
        providerKind: firstPresent(entry.provider?.kind, entry.providerKind) ?? 'custom',
        ...(entry.contextWindow !== undefined && { contextWindow: entry.contextWindow }),
        serviceTiers: entry.serviceTiers ?? [],
        thinkingLevels: entry.thinkingLevels ?? [],
        defaultThinkingLevel: firstPresent(entry.defaultThinkingLevel) ?? null,
    };
}

export function getKezModels(metadata: MaybeMetadata): KezModel[] {
    if (!isKezMetadata(metadata)) return [];
    return (metadata.models ?? []).map(readKezModel).filter((model) => model !== null);
}

/**
 * The service tier stays required because it is copied as it is, while the other fields may turn
 * out never to have been chosen.
 */
type ChosenMode = Partial<Omit<KezComposerMode, 'serviceTier'>> & Pick<KezComposerMode, 'serviceTier'>;

/**
 * What the composer is set to: its unsent draft, else the mode of the last message. An empty value was never chosen.
 */
export function getKezComposerMode(metadata: MaybeMetadata): ChosenMode | null {
    if (!isKezMetadataV1(metadata)) return null;
    const { draft, lastMode } = metadata;
    const current = draft ?? lastMode;
    if (!current) return null;
    // Provider and model are taken from the same mode, and only from one that names both. A draft
    // with a provider but no model therefore falls back to the last message's pair, not to a
    // mixture.
    const model = [draft, lastMode].find((mode) => mode?.providerId && mode.modelId);
    // Effort and permission mode fall back one by one, and empty strings become undefined so that
    // callers can go on with `??`. The service tier has no fallback: a null in the draft stands,
    // even if the last message had a tier.
    return {
        providerId: model?.providerId,
        modelId: model?.modelId,
        effort: current.effort || lastMode?.effort || undefined,
        permissionMode: current.permissionMode || lastMode?.permissionMode || undefined,
        serviceTier: current.serviceTier,
    };
}

/** Provider and model may come from different fields: the harness need not write both in one place. */
export function getKezSelectedModelPair(metadata: MaybeMetadata): { providerId: string; id: string } | null {
    if (!isKezMetadata(metadata)) return null;
    const mode = getKezComposerMode(metadata);
    // For the older layout `mode` is null, so the choice starts at the `currentModel` fields.
    const providerId = firstPresent(mode?.providerId, metadata.currentModelProviderId, metadata.model?.providerId);
    const id = firstPresent(mode?.modelId, metadata.currentModelCode, metadata.model?.id);
    return providerId === undefined || id === undefined ? null : { providerId, id };
}

export function getKezSelectedModelKey(metadata: MaybeMetadata): string | null {
    const pair = getKezSelectedModelPair(metadata);
    return pair && qualifyKezModelKey(pair.providerId, pair.id);
}

export function getKezCurrentModel(metadata: MaybeMetadata): KezModel | null {
    const pair = getKezSelectedModelPair(metadata);
    if (!pair) return null;
    const key = qualifyKezModelKey(pair.providerId, pair.id);
    // Comparing joined keys matches provider and model at once, so equal model ids of two
    // providers stay apart.
    const offered = getKezModels(metadata).find((model) => model.key === key);
    if (offered) return offered;

    // The session's own provider is looked at before the list, so it wins if both hold the same
    // id.
    const provider = [metadata?.provider, ...(metadata?.providers ?? [])].find(
        (candidate) => candidate?.id === pair.providerId,
    );
    // The selected model is still shown when the catalogue lacks it, with its id as the name and
    // without tiers or levels of its own.
    return {
        key,
        ...pair,
        name: pair.id,
        providerName: provider?.name ?? pair.providerId,
        providerKind: provider?.kind ?? 'custom',
        serviceTiers: [],
        thinkingLevels: [],
        defaultThinkingLevel: null,
        unavailable: true,
    };
}

// --- Reasoning

export function getKezReasoningLevels(metadata: MaybeMetadata, modelKey: string | null | undefined): string[] {
    if (!isKezMetadata(metadata)) return [];
    // An unknown key and a model with an empty list are treated alike: both fall through to the
    // levels of the session, first `reasoning`, then the codes of `thoughtLevels`.
    const ofModel = getKezModels(metadata).find((model) => model.key === modelKey)?.thinkingLevels;
    if (ofModel?.length) return ofModel;
    if (metadata.reasoning?.levels?.length) return metadata.reasoning.levels;
    return (metadata.thoughtLevels ?? []).map((level) => level.code);
}

/** Never a level that the model does not offer. */
export function getKezReasoningSelection(metadata: MaybeMetadata, modelKey: string | null | undefined): string | null {
    if (!isKezMetadata(metadata)) return null;
    const levels = getKezReasoningLevels(metadata, modelKey);
    const current =
        getKezComposerMode(metadata)?.effort ?? metadata.reasoning?.current ?? metadata.currentThoughtLevelCode;
    // The current level may have been chosen for another model. With `max` set and `low` and
    // `high` offered, it is passed over for the model's default, which must be on offer as well.
    if (current && levels.includes(current)) return current;
    const byDefault = getKezModels(metadata).find((model) => model.key === modelKey)?.defaultThinkingLevel;
    return byDefault && levels.includes(byDefault) ? byDefault : null;
}
