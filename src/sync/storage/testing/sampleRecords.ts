/*
 * Builds plain objects with fixed values, so that results can be compared exactly. The defaults
 * fit together: a sample session carries sample metadata whose `machineId` is `m1`, the id of the
 * sample machine, with the same host and home folder. A row goes through the real row builder.
 */
import type { Metadata } from '@/wire/metadata';
import type { UserProfile } from '@/wire/users';
import type { Machine, Session } from '../../records';
import { buildSessionRowData, type SessionRowData } from '../sessionList/sessionRowData';

/** Complete records for tests and measurements, with any fields replaced by the caller. */
export function sampleSession(fields: Partial<Session> = {}): Session {
    // The caller's fields come last and win, even when one is given as undefined. The merge is one
    // level deep, so a given `metadata` replaces the whole object.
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

/**
 * Differs from the default metadata in having a `client` and a null `flavor`.
 */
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

/** A row as the store makes it. */
export function sampleRow(id: string, fields: Partial<SessionRowData> = {}): SessionRowData {
    // The session is the only input with content. `fields` overwrite the finished row, so values
    // derived from them are not worked out again.
    return { ...buildSessionRowData(sampleSession({ id }), new Set(), new Set(), {}), ...fields };
}

export function sampleUser(id: string, status: UserProfile['status'] = 'friend'): UserProfile {
    return { id, firstName: id, lastName: null, avatar: null, username: id, bio: null, status };
}
