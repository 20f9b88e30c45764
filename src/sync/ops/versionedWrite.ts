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
    /**
     * The members that this device writes, asked for anew before each attempt; undefined takes one out. All others stay as
     * they are. Null when nothing is left to write.
     */
    own: () => Partial<T> | null;
    /** Told what the relay holds by its own answer: a newer record of somebody else, or this one once it is written. */
    onRecord?: (record: T, version: number, isWrittenHere: boolean) => void;
    attempts?: number;
    /**
     * For a write that somebody waits for: how long each attempt may take, and what to say when none was answered. Any other
     * one fails with its line, so that it never arrives later than what was meant to replace it.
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

/** Trying again would not help. */
export class RefusedWrite extends Error {
    override readonly name = 'RefusedWrite';
}

const ATTEMPTS = 3;

/** Resolves to the relay's answer, or to null when the change had become pointless. */
export async function writeVersioned<T extends object>(write: VersionedWrite<T>): Promise<WriteAnswer | null> {
    const { event, target, cipher, own, onRecord, patience, attempts = ATTEMPTS } = write;
    const { openedMetadata } = cipher;
    let { version } = write;
    let record = openedMetadata.get(version) as T | undefined;
    if (!record) {
        // After a gap many versions come at once, and are opened before the store has the first of them. Late ones may be
        // older than what it has: then the relay tells of the latest.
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
        const sealed = { ...target, metadata: await cipher.encryptRaw(value), expectedVersion: version };
        let answer: WriteAnswer | null;
        try {
            answer = await apiSocket.emitWithAck<WriteAnswer | null>(event, sealed, patience?.timeoutMs);
        } catch (error) {
            // The line broke before the answer came. Writing again is safe: if the first one arrived, it conflicts.
            if (patience && attempt < attempts) continue;
            throw patience ? new Error(patience.failure, { cause: error }) : error;
        }
        if (answer?.result === 'success') {
            // Of a session the relay does not say so: each write counts one on.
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
