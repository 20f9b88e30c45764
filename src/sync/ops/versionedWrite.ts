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
        /** With all that other programs have put into them. */
        openedMetadata: OpenedRecords;
    };
    version: number;
    /** The members that this device writes; undefined takes one out. All others stay as they are. */
    own: Partial<T>;
    /** What is to be laid over a newer record that somebody else wrote. Null when nothing is left to write. */
    rebase: (latest: T, version: number) => Partial<T> | null;
    attempts?: number;
    /** For a write that somebody waits for: how long each attempt may take, and what to say when none was answered. */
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

const ATTEMPTS = 3;

/** Resolves to the relay's answer, or to null when the change had become pointless. */
export async function writeVersioned<T extends object>(write: VersionedWrite<T>): Promise<WriteAnswer | null> {
    const { event, target, cipher, rebase, patience, attempts = ATTEMPTS } = write;
    const { openedMetadata } = cipher;
    let { version, own }: { version: number; own: Partial<T> | null } = write;
    let record = openedMetadata.get(version);
    if (!record) {
        // After a gap many versions come at once, and are opened before the store has the first of them.
        version = openedMetadata.newest;
        record = openedMetadata.get(version);
        if (!record) throw new Error(write.unreadable);
        own = rebase(record as T, version);
        if (!own) return null;
    }
    let value: Partial<T> = { ...(record as T), ...own };
    for (let attempt = 1; ; attempt++) {
        const sealed = { ...target, metadata: await cipher.encryptRaw(value), expectedVersion: version };
        let answer: WriteAnswer | null;
        try {
            answer = await apiSocket.emitWithAck<WriteAnswer | null>(event, sealed, patience?.timeoutMs);
        } catch (error) {
            // The line broke before the answer came. Writing again is safe: if the first one arrived, it conflicts.
            if (attempt >= attempts) throw patience ? new Error(patience.failure, { cause: error }) : error;
            continue;
        }
        if (answer?.result === 'success') return answer;
        if (answer?.result !== 'version-mismatch') throw new Error(write.refused(answer));

        const latest = await cipher.decryptRaw(answer.metadata);
        if (!latest) throw new Error(write.unreadable);
        version = answer.version;
        own = rebase(latest as T, version);
        if (!own) return null;
        if (attempt >= attempts) throw new Error(write.conflicts(attempts));
        value = { ...latest, ...own };
    }
}
