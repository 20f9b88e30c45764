import type { KezComposerDraft, KezComposerMode, Metadata, MetadataModelEntry } from '@/wire/storageTypes';

/**
 * The one place that reads what a Kez harness says of itself in the metadata of its session. Any of it may be missing,
 * and the gates at the end answer yes for every other harness, so callers need not ask which one they deal with.
 */

type MaybeMetadata = Metadata | null | undefined;
type KezMetadata = Metadata & Required<Pick<Metadata, 'client'>>;

/** The first text that says anything, as it was written. */
export function firstPresent(...texts: (string | null | undefined)[]): string | undefined {
    return texts.find((text) => typeof text === 'string' && text.trim() !== '') ?? undefined;
}

export function isKezMetadata(metadata: MaybeMetadata): metadata is KezMetadata {
    return metadata?.client?.id === 'kez';
}

/** The harness writes a layout in which it also tells its capabilities and keeps the composer's draft. */
export function isKezMetadataV1(metadata: MaybeMetadata): metadata is KezMetadata {
    return isKezMetadata(metadata) && (metadata.kezMetadataVersion ?? 0) >= 1;
}

// --- Models

export interface KezModel {
    /** The provider's id, a colon and the model's id. */
    key: string;
    id: string;
    providerId: string;
    name: string;
    providerName: string;
    providerKind: string;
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

/** A model's id may hold colons, a provider's never does. Null for a key that names no provider. */
export function splitKezModelKey(key: string): { providerId: string; modelId: string } | null {
    const colon = key.indexOf(':');
    return colon < 0 ? null : { providerId: key.slice(0, colon), modelId: key.slice(colon + 1) };
}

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

/** What the composer is set to: its unsent draft, else the mode of the last message. */
export function getKezComposerMode(metadata: MaybeMetadata): KezComposerMode | KezComposerDraft | null {
    if (!isKezMetadataV1(metadata)) return null;
    return metadata.draft ?? metadata.lastMode ?? null;
}

/** Provider and model may come from different fields: the harness need not write both in one place. */
export function getKezSelectedModelPair(metadata: MaybeMetadata): { providerId: string; id: string } | null {
    if (!isKezMetadata(metadata)) return null;
    const mode = getKezComposerMode(metadata);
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
    const offered = getKezModels(metadata).find((model) => model.key === key);
    if (offered) return offered;

    const provider = [metadata?.provider, ...(metadata?.providers ?? [])].find(
        (candidate) => candidate?.id === pair.providerId,
    );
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
    const ofModel = getKezModels(metadata).find((model) => model.key === modelKey)?.thinkingLevels;
    if (ofModel?.length) return ofModel;
    if (metadata.reasoning?.levels.length) return metadata.reasoning.levels;
    return (metadata.thoughtLevels ?? []).map((level) => level.code);
}

/** Never a level that the model does not offer. */
export function getKezReasoningSelection(metadata: MaybeMetadata, modelKey: string | null | undefined): string | null {
    if (!isKezMetadata(metadata)) return null;
    const levels = getKezReasoningLevels(metadata, modelKey);
    const current =
        getKezComposerMode(metadata)?.effort ?? metadata.reasoning?.current ?? metadata.currentThoughtLevelCode;
    if (current && levels.includes(current)) return current;
    const byDefault = getKezModels(metadata).find((model) => model.key === modelKey)?.defaultThinkingLevel;
    return byDefault && levels.includes(byDefault) ? byDefault : null;
}

// --- Who is at work, and on what

const providerIconKinds = ['codex', 'claude', 'grok', 'kimi'] as const;
export type ProviderIconKind = (typeof providerIconKinds)[number] | 'generic';

export function getProviderIconKind(kind: string | null | undefined): ProviderIconKind {
    const name = kind?.trim().toLowerCase();
    return providerIconKinds.find((known) => known === name) ?? 'generic';
}

export interface KezIdentity {
    clientName: string;
    clientVersion: string | null;
    providerName: string;
    providerKind: ProviderIconKind;
    modelName: string | null;
}

export function getKezIdentity(metadata: MaybeMetadata): KezIdentity | null {
    if (!isKezMetadata(metadata)) return null;
    const model = getKezCurrentModel(metadata);
    return {
        clientName: firstPresent(metadata.client.name) ?? 'Kez',
        clientVersion: firstPresent(metadata.client.version) ?? null,
        providerName:
            firstPresent(metadata.provider?.name) ?? model?.providerName ?? firstPresent(metadata.flavor) ?? 'Provider',
        providerKind: getProviderIconKind(metadata.provider?.kind ?? model?.providerKind),
        modelName: model?.name ?? firstPresent(metadata.currentModelCode) ?? null,
    };
}

export interface KezActivityIndicator {
    key: 'subagents' | 'workflows' | 'processes' | 'tasks';
    count: number;
    queued?: number;
}

export function getKezActivityIndicators(metadata: MaybeMetadata): KezActivityIndicator[] {
    const activity = isKezMetadata(metadata) ? metadata.activity : undefined;
    if (!activity) return [];
    const { subagents, workflows, processes, tasks } = activity;
    const indicators: KezActivityIndicator[] = [];
    if (subagents.running > 0 || subagents.queued > 0) {
        indicators.push({ key: 'subagents', count: subagents.running, queued: subagents.queued });
    }
    if (workflows.running > 0) indicators.push({ key: 'workflows', count: workflows.running });
    if (processes.running > 0) indicators.push({ key: 'processes', count: processes.running });
    if (tasks.pending + tasks.inProgress > 0) {
        indicators.push({ key: 'tasks', count: tasks.inProgress, queued: tasks.pending });
    }
    return indicators;
}

export interface KezGitSummary {
    changedFiles: number;
    /** The counts are exact, not merely a lower bound. */
    countsExact: boolean;
    deletions: number;
    insertions: number;
}

export function getKezGitSummary(metadata: MaybeMetadata): KezGitSummary | null {
    if (!isKezMetadata(metadata) || !metadata.git) return null;
    const { changedFiles, countsExact, deletions, insertions } = metadata.git;
    return { changedFiles, countsExact, deletions, insertions };
}

export interface KezComposerState {
    text: string | null;
    modelMode: string | null;
    effortLevel: string | null;
    permissionMode: string | null;
    /** Absent while the composer has no mode; null is a choice. */
    serviceTier?: string | null;
}

export function getKezComposerState(metadata: MaybeMetadata): KezComposerState {
    const mode = getKezComposerMode(metadata);
    return {
        text: metadata?.draft?.text ?? null,
        modelMode: mode && qualifyKezModelKey(mode.providerId, mode.modelId),
        effortLevel: mode?.effort ?? null,
        permissionMode: mode?.permissionMode ?? null,
        ...(mode && { serviceTier: mode.serviceTier }),
    };
}

// --- What the session can do

/** `method` is a name of the session's encrypted calls. */
export function kezHasRpcMethod(metadata: MaybeMetadata, method: string): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.rpcMethods.includes(method) === true;
}

export function kezCanReadFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.read === true && kezHasRpcMethod(metadata, 'readFile');
}

export function kezCanBrowseFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.browse === true && kezCanReadFiles(metadata);
}

export function kezCanSearchFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.search === true && kezHasRpcMethod(metadata, 'ripgrep');
}

export function kezCanWriteFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.write === true && kezHasRpcMethod(metadata, 'writeFile');
}

export function kezCanAbort(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.abort === true && kezHasRpcMethod(metadata, 'abort');
}

export function kezCanUseShell(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.shell === true && kezHasRpcMethod(metadata, 'bash');
}

export function kezCanUseAttachments(metadata: MaybeMetadata): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.attachments.enabled === true;
}

export function isKezModelSelectionEnabled(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.session?.modelLocked !== true && metadata.capabilities?.modelSelection !== false;
}

export function isKezPermissionSelectionEnabled(metadata: MaybeMetadata): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.permissionModeSelection !== false;
}

export function isKezReasoningSelectionEnabled(metadata: MaybeMetadata): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.reasoningSelection !== false;
}

/** Whether the harness confirms each message. The only gate that is closed for the other harnesses. */
export function kezSendsMessageReceipts(metadata: MaybeMetadata): boolean {
    return isKezMetadataV1(metadata) && metadata.capabilities?.messageReceipts === true;
}

/** Whether the session shows as one that a phone or a terminal controls in turn, as all but Kez sessions do. */
export function usesControlledSessionUi(metadata: MaybeMetadata): boolean {
    return !isKezMetadata(metadata);
}
