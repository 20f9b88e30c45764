/*
 * Looks up four of its five kinds in two steps, first by record id and then by version, and
 * messages by their id alone. The setters of the versioned kinds go through `keepVersion`, which
 * gathers a record's versions in one entry, so the limits count records and not versions. Getters
 * answer null for a missing value, except the one for daemon states, where null is a result of its
 * own.
 */
import type { AgentState } from '@/wire/agentState';
import type { MachineMetadata, Metadata } from '@/wire/metadata';
import { BoundedCache } from './boundedCache';
import type { DecryptedMessage } from './decryptedMessage';
import { LatestVersions } from './latestVersions';

/**
 * Dropping or deleting one entry loses all versions of that record at once.
 */
type RecordCache<Value> = BoundedCache<LatestVersions<Value>>;

/**
 * Adds a version to the record's entry, which is created on the first write. Versions leave in the
 * order in which they were first kept, not by number: after 5, 6, 7 and 8, keeping 4 drops 5.
 */
function keepVersion<Value>(cache: RecordCache<Value>, id: string, version: number, value: Value): void {
    const versions = cache.get(id) ?? new LatestVersions();
    versions.keep(version, value);
    cache.set(id, versions);
}

/**
 * Decrypted values in memory, so that none is decrypted twice: the latest versions of each record, and messages. Each
 * kind has its own limit, beyond which the entry that was not used for the longest time is dropped.
 */
export class EncryptionCache {
    /**
     * With four versions held for each record, 1000 sessions can mean up to 4000 agent states in
     * memory.
     */
    private readonly agentStateCache: RecordCache<AgentState> = new BoundedCache(1000);
    private readonly metadataCache: RecordCache<Metadata> = new BoundedCache(1000);
    private readonly messageCache = new BoundedCache<DecryptedMessage>(1000);
    private readonly machineMetadataCache: RecordCache<MachineMetadata> = new BoundedCache(500);
    private readonly daemonStateCache: RecordCache<unknown> = new BoundedCache(500);

    getCachedAgentState(sessionId: string, version: number): AgentState | null {
        // A session without an entry and a version that is not held both end as null, so the
        // caller decrypts in either case.
        return this.agentStateCache.get(sessionId)?.get(version) ?? null;
    }

    setCachedAgentState(sessionId: string, version: number, agentState: AgentState): void {
        keepVersion(this.agentStateCache, sessionId, version, agentState);
    }

    getCachedMetadata(sessionId: string, version: number): Metadata | null {
        return this.metadataCache.get(sessionId)?.get(version) ?? null;
    }

    setCachedMetadata(sessionId: string, version: number, metadata: Metadata): void {
        keepVersion(this.metadataCache, sessionId, version, metadata);
    }

    getCachedMessage(messageId: string): DecryptedMessage | null {
        return this.messageCache.get(messageId) ?? null;
    }

    setCachedMessage(messageId: string, message: DecryptedMessage): void {
        this.messageCache.set(messageId, message);
    }

    getCachedMachineMetadata(machineId: string, version: number): MachineMetadata | null {
        return this.machineMetadataCache.get(machineId)?.get(version) ?? null;
    }

    setCachedMachineMetadata(machineId: string, version: number, metadata: MachineMetadata): void {
        keepVersion(this.machineMetadataCache, machineId, version, metadata);
    }

    /** Undefined when nothing is cached. Null is a cached result: that version cannot be decrypted. */
    getCachedDaemonState(machineId: string, version: number): unknown {
        // A `?? null` as in the other getters would make a version that was never tried look like
        // one that cannot be decrypted, and `decryptDaemonState` would not try it.
        return this.daemonStateCache.get(machineId)?.get(version);
    }

    setCachedDaemonState(machineId: string, version: number, daemonState: unknown): void {
        keepVersion(this.daemonStateCache, machineId, version, daemonState);
    }

    /** The session's messages stay cached: they never change, and are needed again if its transcript is loaded anew. */
    clearSessionCache(sessionId: string): void {
        this.agentStateCache.delete(sessionId);
        this.metadataCache.delete(sessionId);
    }

    /**
     * This also forgets the null results, so a daemon state that could not be decrypted is tried
     * again afterwards.
     */
    clearMachineCache(machineId: string): void {
        this.machineMetadataCache.delete(machineId);
        this.daemonStateCache.delete(machineId);
    }

    /**
     * Unlike the two methods above, this drops the messages too.
     */
    clearAll(): void {
        this.agentStateCache.clear();
        this.metadataCache.clear();
        this.messageCache.clear();
        this.machineMetadataCache.clear();
        this.daemonStateCache.clear();
    }

    getStats() {
        const stats = {
            agentStates: this.agentStateCache.size,
            metadata: this.metadataCache.size,
            messages: this.messageCache.size,
            machineMetadata: this.machineMetadataCache.size,
            daemonStates: this.daemonStateCache.size,
        };
        // The sum is taken over `stats` before `totalEntries` is added, so the total does not
        // count itself. A kind added to `stats` is included without a change here.
        return { ...stats, totalEntries: Object.values(stats).reduce((sum, size) => sum + size, 0) };
    }
}
