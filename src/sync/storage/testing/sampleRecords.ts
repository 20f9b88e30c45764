import type { Machine, Metadata, Session } from '@/wire/storageTypes';

/** Records for tests and measurements: complete, plain, and changed where the caller says so. */
export function sampleSession(fields: Partial<Session> = {}): Session {
    return {
        id: 's1',
        seq: 1,
        createdAt: 1000,
        updatedAt: 1000,
        active: true,
        activeAt: 1000,
        metadata: sampleMetadata(),
        metadataVersion: 1,
        agentState: {},
        agentStateVersion: 1,
        thinking: false,
        thinkingAt: 0,
        presence: 'online',
        ...fields,
    };
}

export function sampleMetadata(fields: Partial<Metadata> = {}): Metadata {
    return { path: '/home/ada/app', host: 'desk', homeDir: '/home/ada', machineId: 'm1', flavor: 'claude', ...fields };
}

export function sampleKezMetadata(fields: Partial<Metadata> = {}): Metadata {
    const client = { id: 'kez', name: 'Kez', version: '1.0.0' };
    return sampleMetadata({ flavor: null, client, kezMetadataVersion: 1, ...fields });
}

export function sampleMachine(fields: Partial<Machine> = {}): Machine {
    return {
        id: 'm1',
        seq: 1,
        createdAt: 1000,
        updatedAt: 1000,
        active: true,
        activeAt: 1000,
        metadata: {
            host: 'desk',
            platform: 'linux',
            jorviCliVersion: '1.0.0',
            jorviHomeDir: '/j',
            homeDir: '/home/ada',
        },
        metadataVersion: 1,
        daemonState: null,
        daemonStateVersion: 0,
        ...fields,
    };
}
