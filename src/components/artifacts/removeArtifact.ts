import { deleteArtifact } from '@/sync/relay/resources/apiArtifacts';
import { sync } from '@/sync/sync';
import { HttpError } from '@/utils/errors/httpError';

/** Deletes a document from the account and from this phone. */
export async function removeArtifact(id: string): Promise<void> {
    const credentials = sync.getCredentials();
    if (!credentials) throw new Error('Not authenticated');
    await deleteArtifact(credentials, id).catch((error: unknown) => {
        // The document is already gone: somebody else has deleted it, or an earlier attempt whose answer was lost.
        if (!(error instanceof HttpError && error.status === 404)) throw error;
    });
    sync.forgetArtifact(id);
}
