import type { OpenedRecords } from '@/encryption/openedRecords';
import { apiSocket } from '../relay/socket/apiSocket';

/** A sealed record that several devices and a computer write. Each write names the version it is based on. */
interface VersionedWrite<T extends object> {
    event: 'update-metadata' | 'machine-update-metadata';
    /** Which record, in the words of the event. */
    target: Record<string, string>;
    cipher: {
        encryptRaw(value: unknown): Promise<string>;
        decryptRaw(text: string): Promise<unknown>;
        /** The record's latest versions as they were decrypted, with members that this app does not know. */
        openedMetadata: OpenedRecords;
    };
    version: number;
    /**
     * Returns the members to write, and is called before each attempt. An undefined member is removed from the record;
     * members that are not returned stay as they are. Null means that nothing is left to write.
     */
    own: () => Partial<T> | null;
    /**
     * Called with what the relay holds according to its answer: somebody else's newer record, or this one once it is
     * written.
     */
    onRecord?: (record: T, version: number, isWrittenHere: boolean) => void;
    attempts?: number;
    /**
     * For a write that a person waits for: how long each attempt may take, and the error message if none was answered.
     * Any other write fails when the connection breaks, so that it can never arrive after a newer one.
     */
    patience?: { timeoutMs: number; failure: string };
    refused: (answer: WriteAnswer | null) => string;
    unreadable: string;
    conflicts: (attempts: number) => string;
}

interface WriteAnswer {
    result?: string;
    version: number;
    metadata: string;
    message?: string;
}

/** The relay has refused the write, so trying again would not help. */
export class RefusedWrite extends Error {
    override readonly name = 'RefusedWrite';
}

/** The record has grown too large for the relay, and was not sent. */
export class OversizedWrite extends RefusedWrite {}

const ATTEMPTS = 3;
/** A sealed record above this length costs the connection: the relay closes it in place of an answer. */
const MOST_LETTERS = 990_000;

/** Resolves to the relay's answer, or to null when the change had become pointless. */
export async function writeVersioned<T extends object>(write: VersionedWrite<T>): Promise<WriteAnswer | null> {
    const { event, target, cipher, own, onRecord, patience, attempts = ATTEMPTS } = write;
    const { openedMetadata } = cipher;
    let { version } = write;
    let record = openedMetadata.get(version) as T | undefined;
    if (!record) {
        // Only the latest versions are kept, and after a gap many versions are decrypted before the store takes the
        // first. So the write starts from the newest one. If the store is ahead of that, the write conflicts and the
        // relay sends its latest version.
        version = openedMetadata.newest;
        record = openedMetadata.get(version) as T | undefined;
        if (!record) throw new Error(write.unreadable);
        if (version > write.version) onRecord?.(record, version, false);
    }
    for (let attempt = 1; ; attempt++) {
        const members = own();
        if (!members) return null;
        if (attempt > attempts) throw new Error(write.conflicts(attempts));
        const value: T = { ...record, ...members };
        const metadata = await cipher.encryptRaw(value);
        if (metadata.length > MOST_LETTERS) throw new OversizedWrite('The record is too large for the relay');
        const sealed = { ...target, metadata, expectedVersion: version };
        let answer: WriteAnswer | null;
        try {
            answer = await apiSocket.emitWithAck<WriteAnswer | null>(event, sealed, patience?.timeoutMs);
        } catch (error) {
            // No answer came. Writing again is safe: if the first write has arrived, the second one conflicts with it.
            if (patience && attempt < attempts) continue;
            throw patience ? new Error(patience.failure, { cause: error }) : error;
        }
        if (answer?.result === 'success') {
            // For a session the relay's answer does not name the new version. Each write adds one.
            onRecord?.(value, version + 1, true);
            return answer;
        }
        if (answer?.result !== 'version-mismatch') throw new RefusedWrite(write.refused(answer));

        const latest = (await cipher.decryptRaw(answer.metadata)) as T | null;
        if (!latest) throw new Error(write.unreadable);
        version = answer.version;
        record = latest;
        onRecord?.(record, version, false);
    }
}
