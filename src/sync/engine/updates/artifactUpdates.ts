/*
 * Applies the relay's news about artifacts to the store, after decrypting headers and bodies with
 * the artifact's own data key. Decryption takes time, so the store is read again after the last
 * wait and written without a further one. Versions decide whether a header or body still counts. A
 * change needs the key in `artifactDataKeys` and has the list fetched if it is missing; a deletion
 * removes that key.
 */
import { ArtifactEncryption } from '@/encryption/artifactEncryption';
import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import { openBody, openDataKey, openHeader } from '../collections/artifactRecords';
import { watchDeletions } from '../collections/whileListing';
import type { EngineContext } from '../engineContext';
import type { ApiUpdateOf, UpdateStamp } from './apiTypes';

/**
 * The update holds the whole artifact, so the record is built from it alone. If the key or a text
 * cannot be opened with success, the error is logged and nothing is added.
 */
export async function handleNewArtifact(engine: EngineContext, update: ApiUpdateOf<'new-artifact'>): Promise<void> {
    log.log('📦 Received new-artifact update');
    const { artifactId: id, headerVersion, bodyVersion, dataEncryptionKey, seq, createdAt, updatedAt } = update;
    // Has to begin before the first wait: a deletion may arrive during the decryption, and the
    // artifact would then be added again after its removal.
    const isDeleted = watchDeletions(engine);
    try {
        const dataKey = await openDataKey(engine, { id, dataEncryptionKey });
        if (!dataKey) {
            console.error(`Failed to decrypt key for new artifact ${id}`);
            return;
        }
        const keys = new ArtifactEncryption(dataKey);
        const header = await openHeader(keys, update.header);
        const hasBody = update.body !== undefined && bodyVersion !== undefined;
        const body = hasBody ? { body: await openBody(keys, update.body) } : {};
        const { artifacts, addArtifact } = engine.storage.getState();
        // With version 3 in the store, an update with header version 2 is dropped, while another 3
        // replaces the record. An unknown artifact counts as version 0.
        if (isDeleted(id) || (ownEntry(artifacts, id)?.headerVersion ?? 0) > headerVersion) return;
        addArtifact({ id, ...header, ...body, headerVersion, bodyVersion, seq, createdAt, updatedAt });
        log.log(`📦 Added new artifact ${id} to storage`);
    } catch (error) {
        console.error(`Failed to process new artifact ${id}:`, error);
    }
}

/**
 * Applies a change to a known artifact. For an unknown one the list is fetched, because a change tells only a part of
 * it.
 */
export async function handleUpdateArtifact(
    engine: EngineContext,
    update: ApiUpdateOf<'update-artifact'>,
    { seq, createdAt }: UpdateStamp,
): Promise<void> {
    log.log('📦 Received update-artifact update');
    const { artifactId: id } = update;
    const { storage, artifactDataKeys, loops } = engine;
    if (!ownEntry(storage.getState().artifacts, id)) {
        console.error(`Artifact ${id} not found in storage`);
        return loops.artifacts.invalidate();
    }
    const dataKey = artifactDataKeys.get(id);
    if (!dataKey) {
        console.error(`Encryption key not found for artifact ${id}, fetching artifacts`);
        return loops.artifacts.invalidate();
    }
    try {
        const keys = new ArtifactEncryption(dataKey);
        const header = update.header && (await openHeader(keys, update.header.value));
        const body = update.body && (await openBody(keys, update.body.value));
        const { artifacts, updateArtifact } = storage.getState();
        // The artifact may have been deleted or changed during the waits. Building on the earlier
        // record would bring it back or undo the other change.
        const current = ownEntry(artifacts, id);
        if (!current) return;

        // `seq` and the time move only forward. If the store holds 8, an update with 7 leaves both
        // alone, but its header or body may still be the latest and be written below.
        const changed = { ...current, ...(seq >= current.seq && { seq, updatedAt: createdAt }) };
        // Updates may overtake each other. The version tells which value is the latest.
        if (header && update.header!.version >= current.headerVersion) {
            const { title, sessions, draft } = header;
            Object.assign(changed, { title, sessions, draft, headerVersion: update.header!.version });
        }
        // A body without a version counts as version 0, so the first one to arrive is taken.
        if (update.body && update.body.version >= (current.bodyVersion ?? 0)) {
            Object.assign(changed, { body, bodyVersion: update.body.version });
        }
        // The store is changed in this one call, so a failed decryption leaves the artifact as it
        // was.
        updateArtifact(changed);
        log.log(`📦 Updated artifact ${id} in storage`);
    } catch (error) {
        console.error(`Failed to process artifact update ${id}:`, error);
    }
}

export function handleDeleteArtifact(engine: EngineContext, artifactId: string): void {
    log.log(`📦 Artifact ${artifactId} is deleted`);
    // Removing the record is not enough, because a fetch or decryption that began earlier may
    // still be about to write it.
    engine.deletedIds.push(artifactId);
    engine.storage.getState().deleteArtifact(artifactId);
    engine.artifactDataKeys.delete(artifactId);
}
