import type { AgentState, MachineMetadata, Metadata } from '@/wire/storageTypes';
import type { DecryptedMessage } from './decryptedMessage';

interface CacheEntry<Value> {
    data: Value;
    accessTime: number;
}

type Cache<Value> = Map<string, CacheEntry<Value>>;

function versionKey(id: string, version: number): string {
    return `${id}:${version}`;
}

function read<Value>(cache: Cache<Value>, key: string): Value | undefined {
    const entry = cache.get(key);
    if (!entry) return undefined;
    entry.accessTime = Date.now();
    return entry.data;
}

/** Among entries of the same time the key that came first goes, so a write must not move its key to the end. */
function evictOldest<Value>(cache: Cache<Value>, limit: number): void {
    if (cache.size <= limit) return;
    let oldestKey: string | undefined;
    let oldestTime = Number.POSITIVE_INFINITY;
    for (const [key, entry] of cache) {
        if (entry.accessTime < oldestTime) {
            oldestKey = key;
            oldestTime = entry.accessTime;
        }
    }
    if (oldestKey !== undefined) cache.delete(oldestKey);
}

function write<Value>(cache: Cache<Value>, key: string, data: Value, limit: number): void {
    cache.set(key, { data, accessTime: Date.now() });
    evictOldest(cache, limit);
}

function clearRecord(id: string, ...caches: Cache<unknown>[]): void {
    for (const cache of caches) {
        for (const key of cache.keys()) {
            if (key.startsWith(`${id}:`)) cache.delete(key);
        }
    }
}

/**
 * Opened values, in memory, so that no value is opened twice: records by id and version, messages by id alone.
 * Each kind has its own limit, and the entry that was not used for the longest time makes room.
 */
export class EncryptionCache {
    private readonly agentStateCache: Cache<AgentState> = new Map();
    private readonly metadataCache: Cache<Metadata> = new Map();
    private readonly messageCache: Cache<DecryptedMessage> = new Map();
    private readonly machineMetadataCache: Cache<MachineMetadata> = new Map();
    private readonly daemonStateCache: Cache<unknown> = new Map();

    private readonly maxAgentStates = 1000;
    private readonly maxMetadata = 1000;
    private readonly maxMessages = 1000;
    private readonly maxMachineMetadata = 500;
    private readonly maxDaemonStates = 500;

    getCachedAgentState(sessionId: string, version: number): AgentState | null {
        return read(this.agentStateCache, versionKey(sessionId, version)) ?? null;
    }

    setCachedAgentState(sessionId: string, version: number, agentState: AgentState): void {
        write(this.agentStateCache, versionKey(sessionId, version), agentState, this.maxAgentStates);
    }

    getCachedMetadata(sessionId: string, version: number): Metadata | null {
        return read(this.metadataCache, versionKey(sessionId, version)) ?? null;
    }

    setCachedMetadata(sessionId: string, version: number, metadata: Metadata): void {
        write(this.metadataCache, versionKey(sessionId, version), metadata, this.maxMetadata);
    }

    getCachedMessage(messageId: string): DecryptedMessage | null {
        return read(this.messageCache, messageId) ?? null;
    }

    setCachedMessage(messageId: string, message: DecryptedMessage): void {
        write(this.messageCache, messageId, message, this.maxMessages);
    }

    getCachedMachineMetadata(machineId: string, version: number): MachineMetadata | null {
        return read(this.machineMetadataCache, versionKey(machineId, version)) ?? null;
    }

    setCachedMachineMetadata(machineId: string, version: number, metadata: MachineMetadata): void {
        write(this.machineMetadataCache, versionKey(machineId, version), metadata, this.maxMachineMetadata);
    }

    /** Undefined when nothing is cached. Null is a cached answer: that version does not open. */
    getCachedDaemonState(machineId: string, version: number): unknown {
        return read(this.daemonStateCache, versionKey(machineId, version));
    }

    setCachedDaemonState(machineId: string, version: number, daemonState: unknown): void {
        write(this.daemonStateCache, versionKey(machineId, version), daemonState, this.maxDaemonStates);
    }

    /** Messages stay: their keys do not name the session. */
    clearSessionCache(sessionId: string): void {
        clearRecord(sessionId, this.agentStateCache, this.metadataCache);
    }

    clearMachineCache(machineId: string): void {
        clearRecord(machineId, this.machineMetadataCache, this.daemonStateCache);
    }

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
        return { ...stats, totalEntries: Object.values(stats).reduce((sum, size) => sum + size, 0) };
    }
}
