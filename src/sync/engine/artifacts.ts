import type { Artifact } from '../storage/records';
import type { ApiUpdateOf, UpdateStamp } from './apiTypes';
import type { EngineContext } from './engineContext';

/**
 * The user's documents. `fetchArtifactsList` is the command of `engine.loops.artifacts`; the three `handle` functions
 * are called by the update handler with the checked body; the rest belongs to the artifact screens.
 * Opened keys rest in `engine.artifactDataKeys`.
 */

const unfinished = (): never => {
    throw new Error('Artifacts are not available yet');
};

export async function fetchArtifactsList(_engine: EngineContext): Promise<void> {}

export async function fetchArtifactWithBody(_engine: EngineContext, _artifactId: string): Promise<Artifact | null> {
    return unfinished();
}

export async function createArtifact(
    _engine: EngineContext,
    _title: string | null,
    _body: string | null,
    _sessions?: unknown,
    _draft?: boolean,
): Promise<string> {
    return unfinished();
}

export async function updateArtifact(
    _engine: EngineContext,
    _artifactId: string,
    _title: string | null,
    _body: string | null,
    _sessions?: unknown,
    _draft?: boolean,
): Promise<void> {
    return unfinished();
}

export async function handleNewArtifact(_engine: EngineContext, _body: ApiUpdateOf<'new-artifact'>): Promise<void> {}

export async function handleUpdateArtifact(
    _engine: EngineContext,
    _body: ApiUpdateOf<'update-artifact'>,
    _update: UpdateStamp,
): Promise<void> {}

export function handleDeleteArtifact(_engine: EngineContext, _body: ApiUpdateOf<'delete-artifact'>): void {}
