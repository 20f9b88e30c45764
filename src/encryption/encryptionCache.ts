import type { AgentState } from '@/wire/agentState';
import type { MachineMetadata, Metadata } from '@/wire/metadata';
import { BoundedCache } from './boundedCache';
import type { DecryptedMessage } from './decryptedMessage';

function versionKey(id: string, version: number): string {
    return `${id}:${version}`;
}

/**
 * Opened values, in memory, so that no value is opened twice: records by id and version, messages by id alone.
 * Each kind has its own limit, and the entry that was not used for the longest time makes room.
 */
export class EncryptionCache {
    private readonly agentStateCache = new BoundedCache<AgentState>(1000);
    private readonly metadataCache = new BoundedCache<Metadata>(1000);
    private readonly messageCache = new BoundedCache<DecryptedMessage>(1000);
    private readonly machineMetadataCache = new BoundedCache<MachineMetadata>(500);
    private readonly daemonStateCache = new BoundedCache<unknown>(500);

    getCachedAgentState(sessionId: string, version: number): AgentState | null {
        return this.agentStateCache.get(versionKey(sessionId, version)) ?? null;
    }

    setCachedAgentState(sessionId: string, version: number, agentState: AgentState): void {
        this.agentStateCache.set(versionKey(sessionId, version), agentState);
    }

    getCachedMetadata(sessionId: string, version: number): Metadata | null {
        return this.metadataCache.get(versionKey(sessionId, version)) ?? null;
    }

    setCachedMetadata(sessionId: string, version: number, metadata: Metadata): void {
        this.metadataCache.set(versionKey(sessionId, version), metadata);
    }

    getCachedMessage(messageId: string): DecryptedMessage | null {
        return this.messageCache.get(messageId) ?? null;
    }

    setCachedMessage(messageId: string, message: DecryptedMessage): void {
        this.messageCache.set(messageId, message);
    }

    getCachedMachineMetadata(machineId: string, version: number): MachineMetadata | null {
        return this.machineMetadataCache.get(versionKey(machineId, version)) ?? null;
    }

    setCachedMachineMetadata(machineId: string, version: number, metadata: MachineMetadata): void {
        this.machineMetadataCache.set(versionKey(machineId, version), metadata);
    }

    /** Undefined when nothing is cached. Null is a cached answer: that version does not open. */
    getCachedDaemonState(machineId: string, version: number): unknown {
        return this.daemonStateCache.get(versionKey(machineId, version));
    }

    setCachedDaemonState(machineId: string, version: number, daemonState: unknown): void {
        this.daemonStateCache.set(versionKey(machineId, version), daemonState);
    }

    /** Messages stay: their keys do not name the session. */
    clearSessionCache(sessionId: string): void {
        this.agentStateCache.deleteStartingWith(`${sessionId}:`);
        this.metadataCache.deleteStartingWith(`${sessionId}:`);
    }

    clearMachineCache(machineId: string): void {
        this.machineMetadataCache.deleteStartingWith(`${machineId}:`);
        this.daemonStateCache.deleteStartingWith(`${machineId}:`);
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
