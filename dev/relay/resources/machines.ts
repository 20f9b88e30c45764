import { type AccountContext, serve } from '../accountContext';
import { accountRoute, found, type Route } from '../http/route';
import type { CallHandler, MachineEntry, NewMachine, Sealed, WriteResult } from '../relayTypes';
import { writeVersioned } from '../versioned';

export class Machines {
    private entries = new Map<string, MachineEntry>();
    /** The app never opens a version twice, so a machine that comes back goes on counting. */
    private removed = new Map<string, MachineEntry>();

    constructor(private context: AccountContext) {}

    backUp(): () => void {
        const entries = structuredClone(this.entries);
        return () => {
            this.entries = structuredClone(entries);
        };
    }

    /** Pushes "new-machine". A known id takes the new values under raised versions. Only "machine-activity" says that it lives. */
    register(machine: NewMachine): MachineEntry {
        const earlier = this.entries.get(machine.id) ?? this.removed.get(machine.id);
        const now = this.context.now();
        const entry: MachineEntry = {
            id: machine.id,
            seq: 0,
            createdAt: this.entries.get(machine.id)?.createdAt ?? now,
            updatedAt: now,
            active: this.entries.get(machine.id)?.active ?? false,
            activeAt: now,
            metadata: machine.metadata,
            metadataVersion: (earlier?.metadataVersion ?? 0) + 1,
            daemonState: machine.daemonState ?? null,
            daemonStateVersion: (earlier?.daemonStateVersion ?? 0) + 1,
            dataEncryptionKey: machine.dataEncryptionKey,
        };
        this.entries.set(entry.id, entry);
        this.context.push(entry, () => {
            const { id, ...fields } = entry;
            return { t: 'new-machine', machineId: id, ...fields };
        });
        return entry;
    }

    get(machineId: string): MachineEntry | undefined {
        return this.entries.get(machineId);
    }

    list(): MachineEntry[] {
        return [...this.entries.values()];
    }

    /** Without `expectedVersion` the write always wins. Pushes "update-machine". */
    writeMetadata(machineId: string, value: Sealed, expectedVersion?: number): WriteResult<Sealed> {
        return this.write(machineId, 'metadata', value, expectedVersion);
    }

    writeDaemonState(machineId: string, value: Sealed, expectedVersion?: number): WriteResult<Sealed | null> {
        return this.write(machineId, 'daemonState', value, expectedVersion);
    }

    /** Sends "machine-activity". */
    setActive(machineId: string, active: boolean): void {
        const entry = this.known(machineId);
        entry.active = active;
        entry.activeAt = this.context.now();
        this.context.sendEphemeral({ type: 'machine-activity', id: entry.id, active, activeAt: entry.activeAt });
    }

    /** Pushes "delete-machine". */
    remove(machineId: string): void {
        this.removed.set(machineId, this.known(machineId));
        this.entries.delete(machineId);
        this.context.calls.delete(machineId);
        this.context.push(null, () => ({ t: 'delete-machine', machineId }));
    }

    /** Calls for this machine go to the handler until the returned function is called; then it counts as not connected. */
    serve(machineId: string, handler: CallHandler): () => void {
        return serve(this.context.calls, machineId, handler);
    }

    private write<Name extends 'metadata' | 'daemonState'>(
        machineId: string,
        name: Name,
        value: MachineEntry[Name],
        expectedVersion?: number,
    ): WriteResult<MachineEntry[Name]> {
        const entry = this.known(machineId);
        const written = writeVersioned<Name, MachineEntry[Name]>(entry, name, value, expectedVersion);
        if (written.result === 'success') {
            this.context.push(entry, () => ({
                t: 'update-machine',
                machineId,
                [name]: { version: written.version, value },
                // Without it the app would take an offline computer for online.
                active: entry.active,
                activeAt: entry.activeAt,
            }));
        }
        return written;
    }

    private known(machineId: string): MachineEntry {
        return found(this.entries.get(machineId), 'Machine not found');
    }
}

export const machineRoutes: Route[] = [
    accountRoute({ method: 'GET', path: '/v1/machines', answer: ({ account }) => account.machines.list() }),
    accountRoute({
        method: 'DELETE',
        path: '/v1/machines/{id}',
        answer: ({ account, params }) => {
            account.machines.remove(params.id!);
            account.context.tell('machineDeleted', params.id!);
            return {};
        },
    }),
];
