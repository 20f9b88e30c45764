/*
 * Reads a session's metadata from the store and writes changes to it as versioned updates. A write
 * starts from the version that the store holds, and each record reported back is read through the
 * session's cipher before it reaches the store.
 */
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { runsWindows } from '@/utils/paths/windowsPath';
import type { Metadata } from '@/wire/metadata';
import { isKezMetadataV1 } from '../agents/kezMetadata';
import { engineAccess } from '../engineAccess';
import { clearOverruledModes } from '../storage/pushPending';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';
import { LINE_PATIENCE_MS } from './callAnswers';
import { writeVersioned } from './versionedWrite';

/**
 * An unknown session gives undefined; null can only come from the session's own `metadata`.
 */
export function metadataOf(sessionId: string): Metadata | null | undefined {
    return sessionOf(sessionId)?.metadata;
}

export function isOnWindows(sessionId: string): boolean {
    const { os, path, homeDir } = metadataOf(sessionId) ?? {};
    return runsWindows(os, path, homeDir);
}

/**
 * Writes only the members that `own` returns, which is called before each attempt. The store takes the written record
 * at once, without waiting for the relay's update.
 */
export async function writeSessionMetadata(
    sessionId: string,
    own: () => Partial<Metadata> | null,
    timeoutMs?: number,
): Promise<void> {
    const cipher = engineAccess().encryption.getSessionEncryption(sessionId);
    const session = sessionOf(sessionId);
    // Nothing is sent without these: the write needs the cipher and the version of the metadata it
    // starts from.
    if (!session?.metadata || !cipher) throw new Error(`Session ${sessionId} is not ready for metadata updates`);
    // A refusal and the time limit share this text. The one for conflicts extends it, as in
    // "Failed to update session metadata after 3 retries due to version conflicts".
    const failure = 'Failed to update session metadata';
    await writeVersioned<Metadata>({
        event: 'update-metadata',
        target: { sid: sessionId },
        cipher,
        version: session.metadataVersion,
        own,
        onRecord: (record, version, isWrittenHere) => takeRecord(cipher, record, version, isWrittenHere),
        patience: timeoutMs === undefined ? undefined : { timeoutMs, failure },
        refused: () => failure,
        unreadable: 'Failed to decrypt latest session metadata',
        conflicts: (count) => `${failure} after ${count} retries due to version conflicts`,
    });
}

function takeRecord(cipher: SessionEncryption, record: Metadata, version: number, isWrittenHere: boolean): void {
    const { sessionId } = cipher;
    const metadata = cipher.readMetadata(version, record);
    // Looked up anew, because the session may have changed or gone while the write was under way.
    // Without it, or without readable metadata, the store stays as it is.
    const session = sessionOf(sessionId);
    if (!session || !metadata) return;
    if (version < session.metadataVersion && !isKezMetadataV1(metadata)) {
        const unwrittenModes = clearOverruledModes(session, metadata, isWrittenHere);
        storage.getState().updateSessionAgentModes(sessionId, { unwrittenModes });
    }
    storage.getState().applySessions([{ ...session, metadata, metadataVersion: version }]);
}

/** Marks a session as ended, in place of its agent, which can no longer do so. */
export async function sessionRecordArchived(sessionId: string): Promise<void> {
    // The same member is written on each attempt, whatever the record has become meanwhile.
    await writeSessionMetadata(sessionId, () => ({ lifecycleState: 'archived' }), LINE_PATIENCE_MS);
}
