/*
 * Holds the machines of one account and announces their changes to its clients. Registering builds
 * a complete entry, and later writes change one sealed value at a time under a version check.
 * Successful writes, registrations and removals are pushed as updates, whereas activity goes out
 * as an ephemeral message. Operations on an existing machine look it up first and refuse an
 * unknown id before they change anything. Removed entries are kept aside so that version numbers
 * go on rising if the same id returns.
 */
import { type AccountContext, serve } from '../accountContext';
import { accountRoute, found, type Route } from '../http/route';
import type { CallHandler, MachineEntry, NewMachine, Sealed, WriteResult } from '../relayTypes';
import { writeVersioned } from '../versioned';

export class Machines {
    private entries = new Map<string, MachineEntry>();
    /** Removed machines. One that registers again gets higher versions: the app caches decrypted values by version. */
    private removed = new Map<string, MachineEntry>();

    constructor(private context: AccountContext) {}

    backUp(): () => void {
        // Entries are changed in place, for example by `setActive`, so the backup needs a deep
        // copy. It is cloned again on each restore, which keeps it intact for restoring more than
        // once.
        const entries = structuredClone(this.entries);
        return () => {
            this.entries = structuredClone(entries);
        };
    }

    /**
     * Pushes "new-machine". A machine that is already known gets the new values under higher versions. Registering does
     * not make it active; `setActive` does.
     */
    register(machine: NewMachine): MachineEntry {
        // Versions continue from a removed entry, but `createdAt` and `active` only from a present
        // one. A machine removed at metadata version 3 comes back with version 4, a new creation
        // time and `active` false.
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
            // The update names the id `machineId`, so `id` is taken out of the spread fields.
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
        // Gives the stored entry itself, so the assignments below change what `get` and `list`
        // return.
        const entry = this.known(machineId);
        entry.active = active;
        entry.activeAt = this.context.now();
        this.context.sendEphemeral({ type: 'machine-activity', id: entry.id, active, activeAt: entry.activeAt });
    }

    /** Pushes "delete-machine". */
    remove(machineId: string): void {
        // The entry must be looked up before it is deleted, both to keep its versions and to
        // refuse an unknown machine.
        this.removed.set(machineId, this.known(machineId));
        this.entries.delete(machineId);
        // Drops the call handler along with the machine, so that none stays registered under its
        // id.
        this.context.calls.delete(machineId);
        this.context.push(null, () => ({ t: 'delete-machine', machineId }));
    }

    /** The handler answers calls to this machine. The returned function removes it, as if the machine disconnected. */
    serve(machineId: string, handler: CallHandler): () => void {
        return serve(this.context.calls, machineId, handler);
    }

    /**
     * `Name` ties the value to its field: metadata cannot be null, while the daemon state can.
     */
    private write<Name extends 'metadata' | 'daemonState'>(
        machineId: string,
        name: Name,
        value: MachineEntry[Name],
        expectedVersion?: number,
    ): WriteResult<MachineEntry[Name]> {
        const entry = this.known(machineId);
        const written = writeVersioned<Name, MachineEntry[Name]>(entry, name, value, expectedVersion);
        // A write that did not succeed is not announced; the caller learns of it from the returned
        // result.
        if (written.result === 'success') {
            this.context.push(entry, () => ({
                t: 'update-machine',
                machineId,
                [name]: { version: written.version, value },
                // The app would take an offline computer for online if `active` were missing.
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
            // Throws for an unknown machine, so `machineDeleted` is told only after an actual
            // removal.
            account.machines.remove(params.id!);
            account.context.tell('machineDeleted', params.id!);
            return {};
        },
    }),
];
