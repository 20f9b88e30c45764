import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sampleMachine } from '../../storage/testing/sampleRecords';
import { PlayedEngine } from '../testing/playedEngine';
import { handleEphemeralUpdate } from '../updates/ephemeral';
import { fetchMachines } from './machines';

let played: PlayedEngine;
beforeEach(async () => {
    played = await PlayedEngine.signedIn();
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

const { metadata } = sampleMachine();

async function listed(id: string, fields: object = {}) {
    const { daemonState, ...machine } = sampleMachine({ id });
    return { ...machine, metadata: await played.encryption.encryptRaw(metadata), dataEncryptionKey: null, ...fields };
}

it('replaces the computers, but believes an empty list only when it comes again', async () => {
    played.answers['GET /v1/machines'] = async () => [
        await listed('m1'),
        await listed('m2', { dataEncryptionKey: 'AA' }),
    ];
    played.state.applyMachines([sampleMachine({ id: 'old' })]);
    await fetchMachines(played.engine);
    expect(Object.values(played.state.machines)).toMatchObject([
        { id: 'm1', metadata: { host: 'desk' }, daemonStateVersion: 0 },
        { id: 'm2' },
    ]);
    for (const answer of [[], new Response('', { status: 403 })]) {
        played.answers['GET /v1/machines'] = () => answer;
        await fetchMachines(played.engine);
        expect(Object.keys(played.state.machines)).toEqual(['m1', 'm2']);
    }
    played.answers['GET /v1/machines'] = () => [];
    vi.useFakeTimers({ now: Date.now() + 60_000 });
    await fetchMachines(played.engine);
    expect(played.state.machines).toEqual({});
});

it('what changed while the list was under way is newer than the list', async () => {
    played.state.applyMachines([sampleMachine(), sampleMachine({ id: 'removed' })]);
    const list = [await listed('m1'), await listed('removed')];
    const renamed = { ...metadata!, displayName: 'Desk' };
    played.answers['GET /v1/machines'] = async () => {
        played.state.applyMachines([
            sampleMachine({ metadata: renamed, metadataVersion: 2, active: false }),
            sampleMachine({ id: 'paired' }),
        ]);
        await played.push({ t: 'delete-machine', machineId: 'removed' });
        return list;
    };
    await fetchMachines(played.engine);
    expect(Object.keys(played.state.machines)).toEqual(['m1', 'paired']);
    expect(played.state.machines.m1).toMatchObject({ metadata: renamed, metadataVersion: 2, active: false });
});

it('takes the word of a relay that was restored from a copy', async () => {
    const seal = (value: object) => played.encryption.encryptRaw(value);
    const list = async (version: number, displayName: string, status: string) => {
        const versions = { metadataVersion: version, daemonStateVersion: version, updatedAt: version };
        const sealed = { metadata: await seal({ ...metadata, displayName }), daemonState: await seal({ status }) };
        played.answers['GET /v1/machines'] = async () => [await listed('m1', { ...versions, ...sealed })];
        await fetchMachines(played.engine);
    };
    await list(2, 'Old', 'running');
    await list(3, 'Lost', 'running');
    await list(2, 'Restored', 'shutting-down');
    expect(played.state.machines.m1).toMatchObject({
        metadata: { displayName: 'Restored' },
        daemonState: { status: 'shutting-down' },
        updatedAt: 2,
    });
});

it('an odd entry costs only itself', async () => {
    const list = [null, 7, await listed('odd', { createdAt: {} }), await listed('constructor'), await listed('m1')];
    played.answers['GET /v1/machines'] = () => list;
    await fetchMachines(played.engine);
    expect(Object.keys(played.state.machines)).toEqual(['m1']);
});

it.each([502, 429])('asks again after a %i, and until then does not say that there is no computer', async (status) => {
    vi.useFakeTimers();
    played.answers['GET /v1/machines'] = () => new Response('', { status });
    played.engine.loops.machines.invalidate();
    await vi.advanceTimersByTimeAsync(500);
    expect(played.state.machinesLoaded).toBe(false);
    played.answers['GET /v1/machines'] = () => [];
    await vi.advanceTimersByTimeAsync(1_000);
    expect(played.state.machinesLoaded).toBe(true);
});

it('the heartbeats of a computer that no list brings ask for one list', async () => {
    vi.useFakeTimers();
    played.answers['GET /v1/machines'] = () => [];
    for (let activeAt = 0; activeAt < 5; activeAt++) {
        handleEphemeralUpdate(played.engine, { type: 'machine-activity', id: 'ghost', active: true, activeAt });
        await vi.advanceTimersByTimeAsync(1_000);
    }
    expect(played.asked).toEqual(['GET /v1/machines']);
});
