import type { Encryption } from '@/encryption/encryption';
import { log } from '@/log';
import { isLasting } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine } from '../../records';
import { attemptRelayCall, type RelayAccount } from '../../relay/relayCall';
import { getServerUrl } from '../../relay/serverConfig';
import type { EngineContext } from '../engineContext';
import { expectList, type MachineEntry, MachineEntrySchema, readEntries } from './listEntries';
import { hasLowerVersion } from './restoredRelay';
import { keepLiveFields, watchDeletions } from './whileListing';

/** So long after an empty list another one is no accident of the relay. */
const DOUBT_MS = 60_000;

/** The list counts as a whole, but while computers are known an empty one is believed only when it comes again. */
export async function fetchMachines(engine: EngineContext): Promise<void> {
    const { account } = engine;
    if (!account) return;
    const isDeleted = watchDeletions(engine);
    const before = { ...engine.storage.getState().machines };
    console.log('📊 Sync: Fetching machines...');
    const entries = await requestMachines(account.credentials);
    if (!entries) return;
    console.log(`📊 Sync: Fetched ${entries.length} machines from server`);

    const opened: Machine[] = [];
    for (const entry of entries) {
        const known = ownEntry(before, entry.id);
        if (known && hasLowerVersion(entry, known, ['metadataVersion', 'daemonStateVersion'])) {
            before[entry.id] = restartMachine(engine, account.encryption, known);
        }
        await registerKeys(account.encryption, entry);
        opened.push(await openMachine(account.encryption, entry));
    }

    const { machines: held, applyMachines, applyMachinesLoaded } = engine.storage.getState();
    const machines = opened
        // One that was deleted may have registered anew.
        .filter(({ id }) => !isDeleted(id) || held[id])
        .map((machine) => mergeMachine(machine, held[machine.id], before[machine.id]));
    const heldCount = Object.keys(held).length;
    if (opened.length === 0 && heldCount > 0 && !isBelieved(engine)) {
        log.log(`🖥️ fetchMachines: empty result, keeping ${heldCount} existing machine(s)`);
        applyMachinesLoaded();
        return;
    }
    engine.noMachinesSince = null;
    const listed = new Set(machines.map(({ id }) => id));
    const registeredMeanwhile = Object.values(held).filter(({ id }) => !listed.has(id) && !before[id]);
    applyMachines([...machines, ...registeredMeanwhile], true);
    applyMachinesLoaded();
    log.log(`🖥️ fetchMachines completed - processed ${machines.length} machines`);
}

/** Whatever the relay says of it from now on is news. */
function restartMachine({ storage }: EngineContext, encryption: Encryption, held: Machine): Machine {
    const machine = { ...held, seq: 0, updatedAt: 0, metadataVersion: 0, daemonStateVersion: 0 };
    encryption.removeMachineEncryption(held.id);
    storage.getState().applyMachines([machine]);
    return machine;
}

function isBelieved(engine: EngineContext): boolean {
    const now = engine.clock.now();
    if (engine.noMachinesSince === null) {
        engine.noMachinesSince = now;
        engine.timers.after(DOUBT_MS, () => engine.loops.machines.invalidate());
    }
    return now - engine.noMachinesSince >= DOUBT_MS;
}

/** Null for a refusal that trying again cannot heal: the next refresh asks again. */
async function requestMachines(account: RelayAccount): Promise<MachineEntry[] | null> {
    const failure = 'Failed to fetch machines';
    try {
        return await attemptRelayCall(getServerUrl(), account, {
            path: '/v1/machines',
            contentType: true,
            failure,
            read: async (response) => readEntries(MachineEntrySchema, expectList(await response.json(), failure)),
        });
    } catch (error) {
        if (!isLasting(error)) throw error;
        console.error(errorMessage(error));
        return null;
    }
}

/** A computer whose key does not open stays in the list, though nobody can read what it says. */
async function registerKeys(encryption: Encryption, { id, dataEncryptionKey }: MachineEntry): Promise<void> {
    if (encryption.getMachineEncryption(id)) return;
    const dataKey = dataEncryptionKey ? await encryption.decryptEncryptionKey(dataEncryptionKey) : null;
    if (dataEncryptionKey && !dataKey) {
        const consequence = 'keeping machine with undecryptable metadata';
        console.error(`Failed to decrypt data encryption key for machine ${id} - ${consequence}`);
    }
    await encryption.initializeMachines([[id, dataKey]]);
}

async function openMachine(encryption: Encryption, entry: MachineEntry): Promise<Machine> {
    const { id, seq, createdAt, updatedAt, active, activeAt, metadataVersion, daemonStateVersion } = entry;
    const machine = { id, seq, createdAt, updatedAt, active, activeAt, metadataVersion };
    const keys = encryption.getMachineEncryption(id);
    try {
        return {
            ...machine,
            metadata: (entry.metadata && (await keys?.decryptMetadata(metadataVersion, entry.metadata))) || null,
            daemonState: (await keys?.decryptDaemonState(daemonStateVersion, entry.daemonState)) ?? null,
            daemonStateVersion,
        };
    } catch (error) {
        console.error(`Failed to decrypt machine ${id}:`, error);
        return { ...machine, metadata: null, daemonState: null, daemonStateVersion: 0 };
    }
}

/** Lays a computer as it was told of over the one that is held. What changed since `before` is newer. */
export function mergeMachine(told: Machine, held: Machine | undefined, before: Machine | undefined): Machine {
    if (!held) return told;
    // A connection that recovers brings old news, which a list may have overtaken.
    const latest = held.updatedAt > told.updatedAt ? held : told;
    const merged: Machine = {
        ...told,
        seq: latest.seq,
        updatedAt: latest.updatedAt,
        ...keepLiveFields(latest, held, before, ['active', 'activeAt']),
    };
    if (held.metadataVersion > told.metadataVersion) {
        merged.metadata = held.metadata;
        merged.metadataVersion = held.metadataVersion;
    }
    if (held.daemonStateVersion > told.daemonStateVersion) {
        merged.daemonState = held.daemonState;
        merged.daemonStateVersion = held.daemonStateVersion;
    }
    return merged;
}
