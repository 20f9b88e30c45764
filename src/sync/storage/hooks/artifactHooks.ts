/*
 * Gives views the stored artifacts, as a sorted list or one by id.
 */
import { memoizeLast } from '@/utils/values/memoizeLast';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Artifact } from '../../records';
import type { StorageState } from '../storageState';
import { EMPTY, newestFirst, useStorage } from './useStorage';

/**
 * `filter` makes a new array, so the sort in place leaves the store's data alone.
 */
const listArtifacts = memoizeLast((artifacts: StorageState['artifacts']) =>
    newestFirst(Object.values(artifacts).filter((artifact) => !artifact.draft)),
);

/** All artifacts but drafts, the last changed first. Empty until the sessions are loaded. */
export function useArtifacts(): readonly Artifact[] {
    return useStorage((state) => (state.isDataReady ? listArtifacts(state.artifacts) : EMPTY));
}

/**
 * Unlike the list, this finds drafts too and does not wait for `isDataReady`.
 */
export function useArtifact(artifactId: string): Artifact | null {
    return useStorage((state) => ownEntry(state.artifacts, artifactId) ?? null);
}
