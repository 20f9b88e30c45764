import type { Encryption } from '@/encryption/encryption';
import { log } from '@/log';
import { isLasting } from '@/utils/async/time';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { Machine } from '../../records';
import { attemptRelayCall, type RelayAccount } from '../../relay/relayCall';
import { getServerUrl } from '../../relay/serverConfig';
import type { EngineContext } from '../engineContext';
import { expectList, type MachineEntry, MachineEntrySchema, readEntries } from './listEntries';
import { hasOtherKey, registerMachineKeys, restartMachine } from './machineKeys';
import { hasLowerVersion } from './restoredRelay';
import { keepLiveFields, watchDeletions } from './whileListing';

/** An empty list may be a fault of the relay. It counts if another empty one comes at least this much later. */
const DOUBT_MS = 60_000;

/** What was known when a list was asked for. */
interface KnownMachines {
    readonly machines: Record<string, Machine | undefined>;
    readonly keys: EngineContext['machineKeys'];
    readonly isDeleted: (id: string) => boolean;
}

export async function fetchMachines(engine: EngineContext): Promise<void> {
    const { account, machineNews } = engine;
    if (!account) return;
    // Updates that still wait to be written are older than the list. Written after this point, they would pass for
    // newer.
    const before = await machineNews.inLock(
        (): KnownMachines => ({
            machines: { ...engine.storage.getState().machines },
            keys: new Map(engine.machineKeys),
            isDeleted: watchDeletions(engine),
        }),
    );
    console.log('📊 Sync: Fetching machines...');
    const entries = await requestMachines(account.credentials);
    if (!entries) return;
    console.log(`📊 Sync: Fetched ${entries.length} machines from server`);
    await machineNews.inLock(() => applyList(engine, account.encryption, entries, before));
}

/**
 * Replaces the known computers by the listed ones. While computers are known, an empty list counts only if it comes
 * again.
 */
async function applyList(
    engine: EngineContext,
    encryption: Encryption,
    entries: readonly MachineEntry[],
    { machines: before, keys, isDeleted }: KnownMachines,
): Promise<void> {
    const opened: Machine[] = [];
    for (const entry of entries) {
        const { id, dataEncryptionKey, updatedAt, activeAt } = entry;
        const isPairedAnew = hasOtherKey(engine, id, dataEncryptionKey);
        if (isPairedAnew && engine.machineKeys.get(id) !== keys.get(id)) {
            // The computer was paired again since the list was requested. What is held is newer, until the next list
            // comes.
            before[id] = undefined;
            engine.loops.machines.invalidate();
            continue;
        }
        if (isPairedAnew || hasLowerVersion(entry, before[id], ['metadataVersion', 'daemonStateVersion'])) {
            const known = before[id];
            const restarted = restartMachine(engine, id);
            // Keeps the earlier sign of life for comparison, so that one which came since the list was requested still
            // counts as newer.
            before[id] = restarted && known && { ...restarted, active: known.active, activeAt: known.activeAt };
        }
        if (!(await registerMachineKeys(engine, id, dataEncryptionKey))) {
            const consequence = 'keeping machine with undecryptable metadata';
            console.error(`Failed to decrypt data encryption key for machine ${id} - ${consequence}`);
        }
        opened.push(await openMachine(encryption, entry));
        engine.machinesListedAt.set(id, Math.max(updatedAt, activeAt));
    }

    const { machines: held, applyMachines, applyMachinesLoaded } = engine.storage.getState();
    const machines = opened
        // A computer that was deleted meanwhile may have registered again, and then is held.
        .filter(({ id }) => !isDeleted(id) || held[id])
        .map((machine) => mergeMachine(machine, held[machine.id], before[machine.id]));
    const heldCount = Object.keys(held).length;
    if (entries.length === 0 && heldCount > 0 && !isBelieved(engine)) {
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

function isBelieved(engine: EngineContext): boolean {
    const now = engine.clock.now();
    if (engine.noMachinesSince === null) {
        engine.noMachinesSince = now;
        engine.timers.after(DOUBT_MS, () => engine.loops.machines.invalidate());
    }
    return now - engine.noMachinesSince >= DOUBT_MS;
}

/** Null for a refusal that trying again would not change. The next refresh asks again. */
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

/**
 * Merges a computer from a list or an update with the one that is held. What has changed here since `before` is newer,
 * whatever the times say: the relay dates its records and its updates differently.
 */
export function mergeMachine(told: Machine, held: Machine | undefined, before: Machine | undefined): Machine {
    if (!held) return told;
    const merged: Machine = {
        ...told,
        ...keepLiveFields(told, held, before, ['seq', 'updatedAt']),
        ...keepLiveFields(told, held, before, ['active', 'activeAt']),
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
