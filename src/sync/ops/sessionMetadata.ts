import type { SessionEncryption } from '@/encryption/sessionEncryption';
import type { Metadata } from '@/wire/metadata';
import { engineAccess } from '../engineAccess';
import type { Session } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { writeVersioned } from './versionedWrite';

export function metadataOf(sessionId: string): Metadata | null | undefined {
    return sessionOf(sessionId)?.metadata;
}

/** Writes only the members in `own`. The new version reaches the store with the relay's update, not from here. */
export async function writeSessionMetadata(
    session: Session,
    cipher: SessionEncryption,
    own: Partial<Metadata>,
    rebase: (latest: Metadata, version: number) => Partial<Metadata> | null,
    attempts?: number,
): Promise<void> {
    await writeVersioned<Metadata>({
        event: 'update-metadata',
        target: { sid: session.id },
        cipher,
        version: session.metadataVersion,
        own,
        rebase,
        attempts,
        refused: () => 'Failed to update session metadata',
        unreadable: 'Failed to decrypt latest session metadata',
        conflicts: (count) => `Failed to update session metadata after ${count} retries due to version conflicts`,
    });
}

/** For a session whose agent cannot do it any more. */
export async function sessionRecordArchived(sessionId: string): Promise<void> {
    const session = sessionOf(sessionId);
    const cipher = engineAccess().encryption.getSessionEncryption(sessionId);
    if (!session?.metadata || !cipher) throw new Error(`Session ${sessionId} is not ready for metadata updates`);
    const own = { lifecycleState: 'archived' };
    await writeSessionMetadata(session, cipher, own, () => own);
}
