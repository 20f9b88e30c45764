/*
 * Keeps a daemon's record and its connection at the relay. Metadata and daemon state are sealed
 * before the relay gets them, and metadata is opened again only to be changed. `register` has to
 * come before `updateMetadata`, which throws without a record. Whether the machine is online
 * follows from the held disconnect function, while the relay's active flag is set alongside it.
 */
import type { MachineMetadata } from '@/wire/metadata';
import type { CallHandler } from '../relay/relayTypes';
import type { Machines } from '../relay/resources/machines';
import type { RecordSeal } from './accountKeys';
import { CURRENT_CLI_VERSION } from './records/machineMetadata';

export type MachineKind = 'commandLine' | 'kez';

/** One daemon as the relay knows it. A computer has one for the command line and perhaps one for Kez. */
export class Machine {
    private disconnect: (() => void) | null = null;

    constructor(
        readonly id: string,
        readonly kind: MachineKind,
        readonly seal: RecordSeal,
        private readonly relay: Machines,
    ) {}

    get exists(): boolean {
        return this.relay.get(this.id) !== undefined;
    }

    get online(): boolean {
        return this.disconnect !== null;
    }

    async register(metadata: MachineMetadata): Promise<void> {
        this.relay.register({
            id: this.id,
            metadata: await this.seal.seal(metadata),
            daemonState: await this.seal.seal({
                pid: process.pid,
                httpPort: 41_234,
                startTime: Date.now(),
                startedWithCliVersion: CURRENT_CLI_VERSION,
            }),
            dataEncryptionKey: this.seal.dataEncryptionKey,
        });
    }

    /** Changes the newest stored record, because phones write the machine's name into it. */
    async updateMetadata(change: (metadata: MachineMetadata) => void): Promise<void> {
        // Repeats until no other write came between reading and writing. If version 3 was read and
        // a phone has written version 4 meanwhile, the write for 3 fails and the next round starts
        // from 4. So `change` may run several times, each time on freshly opened metadata.
        for (;;) {
            const entry = this.relay.get(this.id);
            if (!entry) throw new Error(`Machine ${this.id} is gone`);
            const version = entry.metadataVersion;
            const metadata = (await this.seal.open(entry.metadata)) as MachineMetadata;
            change(metadata);
            const value = await this.seal.seal(metadata);
            if (this.relay.writeMetadata(this.id, value, version).result === 'success') return;
        }
    }

    connect(handler: CallHandler): void {
        this.disconnect?.();
        this.disconnect = this.relay.serve(this.id, handler);
        this.relay.setActive(this.id, true);
    }

    goOffline(): void {
        this.disconnect?.();
        this.disconnect = null;
        // The record may already have been removed from the relay, and then there is no flag to
        // clear.
        if (this.exists) this.relay.setActive(this.id, false);
    }
}
