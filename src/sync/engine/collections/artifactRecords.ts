import type { ArtifactEncryption } from '@/encryption/artifactEncryption';
import type { Artifact } from '../../records';
import type { ArtifactRecord } from '../../relay/resources/apiArtifacts';
import type { EngineContext } from '../engineContext';

/** Decrypts the user's documents. */

type OpenedHeader = Pick<Artifact, 'title' | 'sessions' | 'draft' | 'isDecrypted'>;

export async function openHeader(keys: ArtifactEncryption, sealed: string): Promise<OpenedHeader> {
    const header = await keys.decryptHeader(sealed);
    return {
        title: header?.title || null,
        sessions: header?.sessions,
        draft: header?.draft,
        isDecrypted: header !== null,
    };
}

/**
 * Null for an empty body. Undefined, as for a body that is not loaded, if it cannot be decrypted: shown as empty, it
 * might be overwritten.
 */
export async function openBody(keys: ArtifactEncryption, sealed: string | undefined): Promise<Artifact['body']> {
    if (!sealed) return null;
    const opened = await keys.decryptBody(sealed);
    return opened ? opened.body || null : undefined;
}

/** Decrypts the artifact's data key and keeps it in memory. Null when it was not encrypted for this account. */
export async function openDataKey(
    engine: EngineContext,
    { id, dataEncryptionKey }: Pick<ArtifactRecord, 'id' | 'dataEncryptionKey'>,
): Promise<Uint8Array | null> {
    const dataKey = (await engine.account?.encryption.decryptEncryptionKey(dataEncryptionKey)) ?? null;
    if (dataKey) engine.artifactDataKeys.set(id, dataKey);
    return dataKey;
}
