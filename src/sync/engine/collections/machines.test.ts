/*
 * Checks how `fetchMachines` reconciles the relay's list with what the store holds and with what
 * arrives by push meanwhile. `PlayedEngine` stands in for the relay: a test sets the answer for a
 * route, runs a fetch and looks at the resulting state. An answer may be a function, and what that
 * function does happens while the request is under way. Several tests depend on this to place a
 * push between request and answer.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { sealText } from '@/encryption/sealedText';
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
    // Some tests install fake timers, which would otherwise stay in place for the next test.
    vi.useRealTimers();
});

const { metadata } = sampleMachine();

/**
 * Builds an entry as the relay lists it, with encrypted metadata and no data key of its own. The
 * sample's daemon state is left out because it is plaintext. `fields` comes last, so a test can
 * replace anything, including the metadata.
 */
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
    // Matching against an array also checks its length, so this fails if `old` is still there.
    expect(Object.values(played.state.machines)).toMatchObject([
        { id: 'm1', metadata: { host: 'desk' }, daemonStateVersion: 0 },
        { id: 'm2' },
    ]);
    // Neither a first empty list nor a refusal may clear the computers that are held.
    for (const answer of [[], new Response('', { status: 403 })]) {
        played.answers['GET /v1/machines'] = () => answer;
        await fetchMachines(played.engine);
        expect(Object.keys(played.state.machines)).toEqual(['m1', 'm2']);
    }
    played.answers['GET /v1/machines'] = () => [];
    // The clock is moved on by a minute before the empty list comes again, and this time it is
    // believed.
    vi.useFakeTimers({ now: Date.now() + 60_000 });
    await fetchMachines(played.engine);
    expect(played.state.machines).toEqual({});
});

it('what changed while the list was under way is newer than the list', async () => {
    played.state.applyMachines([sampleMachine(), sampleMachine({ id: 'removed' })]);
    // The entries are made before the fetch, so they show the state from before the changes that
    // the answer function applies.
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
    // `paired` is missing from the list but arrived after the request, so it stays. `removed` is
    // in the list but was deleted meanwhile, so it must not return.
    expect(Object.keys(played.state.machines)).toEqual(['m1', 'paired']);
    expect(played.state.machines.m1).toMatchObject({ metadata: renamed, metadataVersion: 2, active: false });
});

it('believes a list, though news is dated later than its record, and no news from before the list', async () => {
    // The record's `updatedAt` stays at 1,990 throughout. Only `active` and `activeAt` vary, so
    // the outcome cannot come from a newer record.
    const isOnline = async (active: boolean, activeAt: number) => {
        played.answers['GET /v1/machines'] = async () => [await listed('m1', { updatedAt: 1_990, active, activeAt })];
        await fetchMachines(played.engine);
        return played.state.machines.m1?.active;
    };
    const push = async (active: boolean, createdAt: number) => {
        await played.push({ t: 'update-machine', machineId: 'm1', active, activeAt: 1_990 }, { createdAt });
        return played.state.machines.m1?.active;
    };
    expect(await isOnline(true, 1_990)).toBe(true);
    expect(await push(true, 2_000)).toBe(true);
    // The push was dated 2,000, later than the record's 1,990, yet the list has the last word with
    // its activity at 3,000. That is also the mark for the pushes that follow: 2,500 lies before
    // it and is ignored, 3,500 lies after it and counts.
    expect(await isOnline(false, 3_000)).toBe(false);
    // A recovered connection delivers this older update only now.
    expect(await push(true, 2_500)).toBe(false);
    expect(await push(true, 3_500)).toBe(true);
});

describe('a computer that is paired anew makes another key', () => {
    // Each call makes a fresh random key and seals the name with it. The name can therefore be
    // read only if the key that came with it is in use.
    async function sealedAnew(displayName: string) {
        const { encryption } = played;
        const dataKey = crypto.getRandomValues(new Uint8Array(32));
        const encryptor = await encryption.openEncryption(dataKey);
        return {
            metadata: await sealText(encryptor, { ...metadata, displayName }),
            dataEncryptionKey: encodeBase64(await encryption.encryptEncryptionKey(dataKey)),
        };
    }
    // The push date and the record's `updatedAt` are the same, so `createdAt` alone sets the order
    // of two registrations.
    const register = async (fields: object, createdAt: number) => {
        const { id: machineId, daemonState, ...machine } = sampleMachine({ updatedAt: createdAt });
        const body = { t: 'new-machine', machineId, ...machine, metadata: '', ...fields } as const;
        await played.push(body, { createdAt });
    };
    const list = async (fields: object) => {
        played.answers['GET /v1/machines'] = async () => [await listed('m1', fields)];
        await fetchMachines(played.engine);
    };
    const name = () => played.state.machines.m1?.metadata?.displayName;

    it('which a list or its registration brings', async () => {
        await list(await sealedAnew('First'));
        const second = await sealedAnew('Second');
        // Version 7 is now held under the second key. The third registration names no version in
        // its fields and still has to win, because a new key starts the versions over.
        await list({ ...second, metadataVersion: 7 });
        expect(name()).toBe('Second');
        await register(await sealedAnew('Third'), 4_000);
        expect(name()).toBe('Third');
        // A recovered connection delivers the earlier registration late.
        await register(second, 3_000);
        expect(name()).toBe('Third');
    });

    it('which stays where its registration leaves the key out', async () => {
        const { metadata, dataEncryptionKey } = await sealedAnew('First');
        await list({ metadata, dataEncryptionKey });
        // A registration without a key says nothing about the key. The held one has to stay, or
        // the name could no longer be read.
        await register({ metadata, metadataVersion: 7 }, 4_000);
        expect(name()).toBe('First');
    });

    it('which an older list does not take away', async () => {
        const first = await sealedAnew('First');
        await list(first);
        // The registration with the second key arrives while the list is under way. The list still
        // carries the first key, and its higher version 7 must not bring that key back.
        played.answers['GET /v1/machines'] = async () => {
            await register(await sealedAnew('Second'), 4_000);
            return [await listed('m1', { ...first, metadataVersion: 7 })];
        };
        await fetchMachines(played.engine);
        expect(name()).toBe('Second');
    });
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
    // The version falls from 3 to 2 with other contents than version 2 had before. Keeping the
    // higher version would leave `Lost` in place.
    await list(2, 'Restored', 'shutting-down');
    expect(played.state.machines.m1).toMatchObject({
        metadata: { displayName: 'Restored' },
        daemonState: { status: 'shutting-down' },
        updatedAt: 2,
    });
});

it('a computer that comes back while a restored relay lists it as away is there', async () => {
    const list = (version: number, active: boolean) => listed('m1', { metadataVersion: version, active });
    played.answers['GET /v1/machines'] = () => list(3, false).then((entry) => [entry]);
    await fetchMachines(played.engine);
    let isFirst = true;
    played.answers['GET /v1/machines'] = async () => {
        // The entry is built before the heartbeat, so the first answer says that the computer is
        // away. Only a further request is told that it is active.
        const entry = await list(2, !isFirst);
        if (isFirst) {
            handleEphemeralUpdate(played.engine, { type: 'machine-activity', id: 'm1', active: true, activeAt: 5 });
        }
        isFirst = false;
        return [entry];
    };
    await fetchMachines(played.engine);
    // Waits for a fetch that the machines' loop may still have to run, since the expected state
    // can depend on its answer.
    await played.engine.loops.machines.awaitQueue();
    expect(played.state.machines.m1?.active).toBe(true);
});

it('an odd entry costs only itself', async () => {
    // Two values are no objects, one has a date of the wrong type, and `constructor` is refused as
    // an id because every plain object already has something of that name.
    const list = [null, 7, await listed('odd', { createdAt: {} }), await listed('constructor'), await listed('m1')];
    played.answers['GET /v1/machines'] = () => list;
    await fetchMachines(played.engine);
    expect(Object.keys(played.state.machines)).toEqual(['m1']);
});

it.each([502, 429])('asks again after a %i, and until then does not say that there is no computer', async (status) => {
    vi.useFakeTimers();
    played.answers['GET /v1/machines'] = () => new Response('', { status });
    // The fetch is started through the loop, since asking again after a failure is part of what is
    // tested. After 500 ms nothing may count as loaded; the next attempt has to come within the
    // following second.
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
    // Five heartbeats arrive one second apart, and the empty list never brings the computer.
    // Without a limit, each of them could cause another request.
    expect(played.asked).toEqual(['GET /v1/machines']);
});
