import { afterEach, beforeEach, expect, it } from 'vitest';
import { sampleMachine } from '../../storage/testing/sampleRecords';
import { PlayedEngine } from '../testing/playedEngine';
import { fetchMachines } from './machines';

let played: PlayedEngine;
beforeEach(async () => {
    played = await PlayedEngine.signedIn();
});
afterEach(() => played.close());

const { metadata } = sampleMachine();

async function listed(id: string, fields: object = {}) {
    const { daemonState, ...machine } = sampleMachine({ id });
    return { ...machine, metadata: await played.encryption.encryptRaw(metadata), dataEncryptionKey: null, ...fields };
}

it('replaces the computers, but does not believe an empty list', async () => {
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
    for (const answer of [[], new Response('', { status: 500 })]) {
        played.answers['GET /v1/machines'] = () => answer;
        await fetchMachines(played.engine);
        expect(Object.keys(played.state.machines)).toEqual(['m1', 'm2']);
    }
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
