/*
 * Reduces session metadata to the few values a status display needs: who runs the session, what is
 * going on, the git counts and the composer's choices. The identity, activity and git functions
 * first narrow the metadata with isKezMetadata and answer null or an empty list for other
 * sessions. The composer state is an object in every case, with nulls for what is unknown, and
 * takes the draft text without that check. Nothing is kept between calls.
 */
import { firstPresent } from '@/utils/strings/firstPresent';
import { isKezMetadata, type MaybeMetadata } from './kezMetadata';
import { getKezComposerMode, getKezCurrentModel, qualifyKezModelKey } from './kezModels';

const providerIconKinds = ['codex', 'claude', 'grok', 'kimi'] as const;
type ProviderIconKind = (typeof providerIconKinds)[number] | 'generic';

export function getProviderIconKind(kind: string | null | undefined): ProviderIconKind {
    const name = kind?.trim().toLowerCase();
    // The whole name has to match once blanks and case are gone: " Codex " gives codex, while
    // "codex-cli" or null gives generic.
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
    // Second source for the provider and first source for the model's name; the codes in the
    // metadata itself fill in when no model is found.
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

interface KezActivityIndicator {
    key: 'subagents' | 'workflows' | 'processes' | 'tasks';
    count: number;
    queued?: number;
}

export function getKezActivityIndicators(metadata: MaybeMetadata): KezActivityIndicator[] {
    const activity = isKezMetadata(metadata) ? metadata.activity : undefined;
    if (!activity) return [];
    const { subagents, workflows, processes, tasks } = activity;
    const indicators: KezActivityIndicator[] = [];
    // Queued work alone is enough for an entry, so 0 running and 2 queued gives a count of 0 with
    // queued 2.
    if (subagents.running > 0 || subagents.queued > 0) {
        indicators.push({ key: 'subagents', count: subagents.running, queued: subagents.queued });
    }
    if (workflows.running > 0) indicators.push({ key: 'workflows', count: workflows.running });
    if (processes.running > 0) indicators.push({ key: 'processes', count: processes.running });
    // Finished tasks do not count here: 3 pending and none in progress still gives an entry, with
    // count 0 and queued 3.
    if (tasks.pending + tasks.inProgress > 0) {
        indicators.push({ key: 'tasks', count: tasks.inProgress, queued: tasks.pending });
    }
    return indicators;
}

interface KezGitSummary {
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

interface KezComposerState {
    text: string | null;
    modelMode: string | null;
    effortLevel: string | null;
    permissionMode: string | null;
    /** Absent while the composer has no mode. Null is one of the choices. */
    serviceTier?: string | null;
}

export function getKezComposerState(metadata: MaybeMetadata): KezComposerState {
    const mode = getKezComposerMode(metadata);
    // A model key needs both provider and model id, otherwise modelMode is null. The service tier
    // is spread in so that its key is missing without a mode, while a null tier of an existing
    // mode is kept.
    return {
        text: metadata?.draft?.text ?? null,
        modelMode: mode?.providerId && mode.modelId ? qualifyKezModelKey(mode.providerId, mode.modelId) : null,
        effortLevel: mode?.effort ?? null,
        permissionMode: mode?.permissionMode ?? null,
        ...(mode && { serviceTier: mode.serviceTier }),
    };
}
