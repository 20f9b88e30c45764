/*
 * Plays the relay for tests of versioned metadata writes: an account with one session and one
 * machine, and a value that answers the socket's calls. The encryption from playAccount goes into
 * PlayedMetadata, whose constructor needs both records initialized. From then on a write sent
 * through apiSocket is compared with the value's version, and is either taken over or answered
 * with a conflict.
 */
import { vi } from 'vitest';
import { Encryption } from '@/encryption/encryption';
import type { Metadata } from '@/wire/metadata';
import { type EngineAccess, provideEngine } from '../../engineAccess';
import type { Session } from '../../records';
import { apiSocket } from '../../relay/socket/apiSocket';
import { storage } from '../../storage/storage';

/** For tests: an account with keys, and a relay that holds one record of metadata. */
export async function playAccount(engine: Partial<EngineAccess> = {}): Promise<Encryption> {
    const encryption = await Encryption.create(new Uint8Array(32).fill(7));
    await encryption.initializeSessions([['s1', null]]);
    await encryption.initializeMachines([['m1', null]]);
    // The caller's members come last, so they win over these two.
    provideEngine({ encryption, refreshSessions: async () => {}, ...engine } as EngineAccess);
    return encryption;
}

/** Replaces everything that the store knows of sessions. */
export function holdSessions(...sessions: Session[]): void {
    storage.setState({ sessions: Object.fromEntries(sessions.map((session) => [session.id, session])) });
}

export class PlayedMetadata<T extends object = Metadata> {
    readonly writes: T[] = [];
    /** Runs before each write is checked for a conflict, so that a test can let somebody else write first. */
    beforeWrite: (attempt: number) => void = () => {};
    private attempts = 0;

    constructor(
        private readonly encryption: Encryption,
        public value: T,
        public version = 1,
    ) {
        // One value and version answer for session and machine alike. Without a kept version,
        // writeVersioned would find no record to start from and throw.
        encryption.getSessionEncryption('s1')!.openedMetadata.keep(version, value, {});
        encryption.getMachineEncryption('m1')!.openedMetadata.keep(version, value, {});
        vi.spyOn(apiSocket, 'emitWithAck').mockImplementation((event, data) =>
            this.write(event, data as { metadata: string; expectedVersion: number }),
        );
    }

    /**
     * Plays another device's write: the opened records are not told, so a write based on them
     * conflicts.
     */
    change(changes: Partial<T>): void {
        this.value = { ...this.value, ...changes };
        this.version++;
    }

    private async write(event: string, { metadata, expectedVersion }: { metadata: string; expectedVersion: number }) {
        this.beforeWrite(++this.attempts);
        // If beforeWrite calls change once at version 1, the write expects 1, finds 2 and
        // conflicts; the next attempt expects 2 and makes it 3.
        if (expectedVersion === this.version) {
            this.value = (await this.encryption.decryptRaw(metadata)) as T;
            this.version++;
            this.writes.push(this.value);
            const told = event === 'update-metadata' ? {} : { version: this.version, metadata };
            return { result: 'success', ...told } as never;
        }
        const current = await this.encryption.encryptRaw(this.value);
        return { result: 'version-mismatch', version: this.version, metadata: current } as never;
    }
}
