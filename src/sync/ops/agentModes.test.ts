/*
 * Tests how `sessionSetAgentModes` shows a choice at once and brings it to the relay, against a
 * played relay that keeps a versioned record of session `s1`. The phone's knowledge has two layers
 * that tests move separately: what the session's encryption has read, and what the store holds.
 * `relay.change` is another writer whom the phone has not heard yet, and `hear` delivers the news.
 * Most cases then differ in what happens between a choice, its write and the answer to it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Encryption } from '@/encryption/encryption';
import type { Metadata } from '@/wire/metadata';
import { apiSocket } from '../relay/socket/apiSocket';
import { isAgentModePushPending } from '../storage/pushPending';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { sessionSetAgentModes } from './agentModes';
import { holdSessions, PlayedMetadata, playAccount } from './testing/playedRelay';

let encryption: Encryption;
let relay: PlayedMetadata;
let complaint: ReturnType<typeof vi.spyOn>;

beforeEach(async () => {
    encryption = await playAccount();
    vi.useFakeTimers();
    const metadata = sampleMetadata({ permissionMode: 'default', modelMode: 'opus' });
    holdSessions(sampleSession({ metadata, metadataVersion: 1, permissionMode: 'default', modelMode: 'opus' }));
    storage.setState({ socketStatus: 'connected' });
    relay = new PlayedMetadata(encryption, metadata);
    complaint = vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(async () => {
    // Lets waiting retries run out on the fake clock, so that none reaches into the next test.
    await vi.runAllTimersAsync();
    vi.useRealTimers();
    vi.restoreAllMocks();
});

const held = () => storage.getState().sessions.s1!;
const choose = (permissionMode: string | null) => sessionSetAgentModes('s1', { permissionMode });
/**
 * Lists the modes of writes that the relay took. Attempts that were out of date or were answered
 * by a mock alone do not appear.
 */
const written = () => relay.writes.map(({ permissionMode }) => permissionMode);
/**
 * Runs what is due now, with its promises, but waits out no delay. A test that passes with it
 * alone shows that the write needed no waiting.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
/**
 * Looked up when called, so that a one-time mock can still hand its event to the played relay and
 * then add something before the answer returns.
 */
const write = (...event: Parameters<typeof apiSocket.emitWithAck>) =>
    vi.mocked(apiSocket.emitWithAck).getMockImplementation()!(...event);
/** Plays the relay's update of the session's record. */
const hear = (metadataVersion = relay.version, record: Metadata = relay.value) => {
    // The record passes through the session's encryption before the store. Some tests below call
    // only this first half, to play news that the store does not have yet.
    const metadata = encryption.getSessionEncryption('s1')!.readMetadata(metadataVersion, record);
    storage.getState().applySessions([{ ...held(), metadata, metadataVersion }]);
};
/** Plays an update of the session that leaves its record as it is, such as a heartbeat. */
const beat = () => storage.getState().applySessions([{ ...held(), activeAt: held().activeAt + 1 }]);

it('shows a choice at once and through all news, and writes only what is new', async () => {
    // The session already has mode 'default' and no effort, so there is nothing to send.
    sessionSetAgentModes('s1', { permissionMode: 'default', effortLevel: null });
    expect(apiSocket.emitWithAck).not.toHaveBeenCalled();

    sessionSetAgentModes('s1', { permissionMode: 'plan', modelMode: 'opus' });
    beat();
    // Repeats version 1, whose record still says 'default'. The shown 'plan' must outlast it while
    // its write is pending.
    hear(1);
    expect(held()).toMatchObject({ permissionMode: 'plan', modelMode: 'opus' });
    expect(isAgentModePushPending(held(), 'permissionMode')).toBe(true);
    // 'opus' was chosen along with 'plan' but is what the session had, so it does not count as
    // pending.
    expect(isAgentModePushPending(held(), 'modelMode')).toBe(false);
    await settle();
    expect(relay.writes).toEqual([sampleMetadata({ permissionMode: 'plan', modelMode: 'opus' })]);

    // The store takes the written record at once, without waiting for the relay's update, and then ignores older
    // versions.
    expect(held()).toMatchObject({ metadata: { permissionMode: 'plan' }, metadataVersion: 2 });
    hear(1, sampleMetadata({ permissionMode: 'default' }));
    beat();
    hear();
    // The relay has 'plan' by now, so choosing it again must leave the count of writes at 1.
    choose('plan');
    await settle();
    expect([held().permissionMode, relay.writes.length]).toEqual(['plan', 1]);
});

it('lays its change over what somebody else wrote meanwhile', async () => {
    // The phone does not hear of this, so it chooses on the basis of an outdated record. The write
    // must keep the new host and model, and change the permission mode alone.
    relay.change({ host: 'renamed', modelMode: 'haiku' });
    choose('plan');
    await settle();
    expect(relay.writes).toEqual([sampleMetadata({ host: 'renamed', modelMode: 'haiku', permissionMode: 'plan' })]);
    expect(held()).toMatchObject({ modelMode: 'haiku', permissionMode: 'plan' });
});

it('lays its change over what has been told already and is not in the store yet', async () => {
    const cipher = encryption.getSessionEncryption('s1')!;
    // Five newer records reach the encryption but not the store, which stays at version 1. The one
    // write must build on the last of them, with host 'e'.
    for (const name of ['a', 'b', 'c', 'd', 'e']) {
        relay.change({ host: name });
        cipher.readMetadata(relay.version, relay.value);
    }
    choose('plan');
    await settle();
    expect([relay.writes, relay.value]).toMatchObject([{ length: 1 }, { host: 'e', permissionMode: 'plan' }]);
    expect(complaint).not.toHaveBeenCalled();
});

it('late news of older versions takes no choice back', async () => {
    const cipher = encryption.getSessionEncryption('s1')!;
    const old = ['auto', 'plan', 'auto', 'plan'].map((permissionMode) => {
        relay.change({ permissionMode });
        return [relay.version, relay.value] as const;
    });
    relay.change({ permissionMode: 'default' });
    hear();
    // The older records, with 'auto' and 'plan' in turn, are read after the newest one. They must
    // not pass for choices that others made later.
    for (const [version, value] of old) cipher.readMetadata(version, value);
    choose('acceptEdits');
    await settle();
    expect([held().permissionMode, written()]).toEqual(['acceptEdits', ['acceptEdits']]);
});

describe('the choice is written until the relay has it', () => {
    it('however often others write something else first', async () => {
        // Somebody else writes just before each attempt below 9, so those attempts are out of date
        // when they arrive. The minute of fake time leaves room for the retries, and only the
        // attempt that succeeds is listed.
        relay.beforeWrite = (attempt) => attempt < 9 && relay.change({ host: `${attempt}` });
        choose('plan');
        await vi.advanceTimersByTimeAsync(60_000);
        expect([written(), held().permissionMode]).toEqual([['plan'], 'plan']);
    });

    it('only the last one, as soon as there is a line', async () => {
        storage.getState().setSocketStatus('disconnected');
        for (const mode of ['bypassPermissions', 'plan', 'acceptEdits']) choose(mode);
        await vi.advanceTimersByTimeAsync(60_000);
        expect(apiSocket.emitWithAck).not.toHaveBeenCalled();
        // The return of the connection must itself set off the write, since `settle` lets no
        // further time pass.
        storage.getState().setSocketStatus('connected');
        await settle();
        expect(written()).toEqual(['acceptEdits']);
    });

    it('not one that was taken back before anybody could know of it', async () => {
        storage.getState().setSocketStatus('disconnected');
        choose('bypassPermissions');
        // This is the mode that the relay still has, and no write was tried in between, so the two
        // choices cancel out.
        choose('default');
        storage.getState().setSocketStatus('connected');
        await settle();
        expect(apiSocket.emitWithAck).not.toHaveBeenCalled();
    });

    it.each([
        ['has arrived', true, ['bypassPermissions', 'default']],
        ['was lost as well', false, ['default']],
    ])('a choice that is taken back when the line breaks over it, and that %s', async (_, arrives, writes) => {
        // The sender sees the same error in both rows and cannot know whether its write arrived.
        // The relay has 'bypassPermissions' in the first row and still 'default' in the second.
        vi.mocked(apiSocket.emitWithAck).mockImplementationOnce(async (...event) => {
            if (arrives) await write(...event);
            storage.getState().setSocketStatus('disconnected');
            throw new Error('socket has been disconnected');
        });
        choose('bypassPermissions');
        await settle();
        choose('default');
        await vi.advanceTimersByTimeAsync(5_000);
        // The update of the lost write arrives before the next write. It must not pass for another device's choice.
        if (arrives) hear();
        expect(held().permissionMode).toBe('default');
        storage.getState().setSocketStatus('connected');
        await settle();
        // 'default' is written in both rows. In the second the relay had it all along, but the
        // phone could not be sure of that.
        expect([written(), relay.value.permissionMode, held().permissionMode]).toEqual([writes, 'default', 'default']);
    });

    it('an older one never follows a newer one', async () => {
        // During the first attempt the record changes, which makes 'plan' out of date, and a newer
        // choice is made. The retry must carry 'acceptEdits' and not repeat 'plan'.
        relay.beforeWrite = (attempt) => {
            if (attempt !== 1) return;
            relay.change({ host: 'renamed' });
            choose('acceptEdits');
        };
        choose('plan');
        await settle();
        expect(written()).toEqual(['acceptEdits']);
    });
});

describe('another device has chosen', () => {
    it.each([
        ['before this one had a line', () => hear()],
        ['before this one knew', () => {}],
    ])('%s: its mode counts, and a choice of another kind stays', async (_, news) => {
        storage.getState().setSocketStatus('disconnected');
        sessionSetAgentModes('s1', { permissionMode: 'bypassPermissions', effortLevel: 'low' });
        // Only the permission mode is changed elsewhere. It overrules the waiting
        // 'bypassPermissions', while the waiting effort 'low' is still written, in one write that
        // keeps 'plan'.
        relay.change({ permissionMode: 'plan' });
        news();
        storage.getState().setSocketStatus('connected');
        await settle();
        expect(held()).toMatchObject({ permissionMode: 'plan', effortLevel: 'low' });
        expect(relay.writes).toEqual([
            sampleMetadata({ permissionMode: 'plan', modelMode: 'opus', effortLevel: 'low' }),
        ]);
    });

    it('the same as this one, and then the earlier mode again', async () => {
        storage.getState().setSocketStatus('disconnected');
        choose('bypassPermissions');
        // The first change equals the waiting choice, and the second returns to the mode from
        // before it. The phone must take the second as a later choice and not write its own again.
        for (const permissionMode of ['bypassPermissions', 'default']) {
            relay.change({ permissionMode });
            hear();
        }
        storage.getState().setSocketStatus('connected');
        await settle();
        expect([held().permissionMode, written()]).toEqual(['default', []]);
    });

    it('after this one, and is heard first', async () => {
        // The relay takes 'plan', but news of the later 'default' comes in before the answer to
        // that write. The late answer must not bring 'plan' back.
        vi.mocked(apiSocket.emitWithAck).mockImplementationOnce(async (...event) => {
            const answer = await write(...event);
            relay.change({ permissionMode: 'default' });
            hear();
            return answer;
        });
        choose('plan');
        await settle();
        expect([held().permissionMode, written()]).toEqual(['default', ['plan']]);
    });

    it('after this one, which chose once more before it heard that its own had arrived', async () => {
        vi.mocked(apiSocket.emitWithAck).mockImplementationOnce(async (...event) => {
            const answer = await write(...event);
            relay.change({ permissionMode: 'auto' });
            hear();
            // This choice is made after 'auto' was heard, so it is the latest and must be written,
            // although the answer for 'plan' is still to come.
            choose('acceptEdits');
            return answer;
        });
        choose('plan');
        await settle();
        expect([held().permissionMode, written()]).toEqual(['acceptEdits', ['plan', 'acceptEdits']]);
    });
});

it.each([
    ['and the same mode chosen anew', { permissionMode: 'default' }, 'default', []],
    ['and nothing of its mode', undefined, 'plan', ['plan']],
    ['but not to the title that the agent writes', { summary: { text: 'Tea' } }, 'plan', ['plan']],
])('a mode that only follows yields to what was written since, %s', async (_, change, mode, writes) => {
    // The phone is not told of the change, so it goes on showing 'plan' until its write meets the
    // newer record. The first row sets the mode that the record had already, and the following
    // mode must yield even so.
    if (change) relay.change(change);
    sessionSetAgentModes('s1', { permissionMode: 'plan' }, 'following');
    beat();
    expect(held().permissionMode).toBe('plan');
    await settle();
    expect([held().permissionMode, written()]).toEqual([mode, writes]);
});

it('the same mode chosen anew is written alone, where another phone can tell it from a new model', async () => {
    storage.setState({ socketStatus: 'disconnected' });
    // Unlike a plain choice of the current mode, this one is written although the value stays
    // 'default'.
    sessionSetAgentModes('s1', { permissionMode: 'default' }, 'against an answer');
    sessionSetAgentModes('s1', { modelMode: 'sonnet' });
    storage.getState().setSocketStatus('connected');
    sessionSetAgentModes('s1', { effortLevel: 'low' });
    await settle();
    const modes = relay.writes.map(({ permissionMode, modelMode, effortLevel }) => [
        permissionMode,
        modelMode,
        effortLevel,
    ]);
    // The mode goes out by itself, with the model still 'opus'. The model and the effort, chosen
    // before and after the line returned, share the second write.
    expect(modes).toEqual([
        ['default', 'opus', undefined],
        ['default', 'sonnet', 'low'],
    ]);
});

it('a mode chosen anew against an answer is written also where the agent was quicker, several times', async () => {
    // Two title changes put the relay ahead of the phone. The mode must still be written, though
    // the record says 'default' already, and nothing may stay behind in `unwrittenModes`.
    for (const text of ['Tea', 'Cake']) relay.change({ summary: { text, updatedAt: 1 } });
    sessionSetAgentModes('s1', { permissionMode: 'default' }, 'against an answer');
    await settle();
    expect([written(), held().unwrittenModes]).toEqual([['default'], undefined]);
});

it('a choice holds against the mode that was followed before it, and was on its way', async () => {
    vi.mocked(apiSocket.emitWithAck).mockImplementationOnce(async (...event) => {
        const answer = await write(...event);
        // The store's record still says 'default' at this point, since the answer for 'plan' is
        // not back. The choice must be written all the same, because the relay has 'plan' by now.
        choose('default');
        return answer;
    });
    sessionSetAgentModes('s1', { permissionMode: 'plan' }, 'following');
    await settle();
    expect([held().permissionMode, written()]).toEqual(['default', ['plan', 'default']]);
});

it('a mode that follows holds against the choice before it, which was on its way', async () => {
    vi.mocked(apiSocket.emitWithAck).mockImplementationOnce(async (...event) => {
        const answer = await write(...event);
        sessionSetAgentModes('s1', { permissionMode: 'acceptEdits' }, 'following');
        // Brings the phone its own 'plan' as news, after the following mode was set. It must not
        // displace 'acceptEdits'.
        hear();
        return answer;
    });
    choose('plan');
    await settle();
    expect([held().permissionMode, written()]).toEqual(['acceptEdits', ['plan', 'acceptEdits']]);
});

it('a refusal costs only the choice that was refused', async () => {
    // The mock answers by itself, so 'plan' never reaches the relay. The choice made meanwhile
    // must survive the refusal and be written by the next call.
    vi.mocked(apiSocket.emitWithAck).mockImplementationOnce(async () => {
        choose('acceptEdits');
        return { result: 'forbidden' };
    });
    choose('plan');
    await settle();
    expect([held().permissionMode, written()]).toEqual(['acceptEdits', ['acceptEdits']]);
});

it.each([
    ['a refusal', { result: 'forbidden' }],
    ['rubbish', null],
])('after %s the choice stays until the next news, and is not written again', async (_, answer) => {
    vi.mocked(apiSocket.emitWithAck).mockResolvedValue(answer);
    choose('plan');
    await vi.advanceTimersByTimeAsync(60_000);
    // One call in a whole minute shows that such an answer ends the attempts, whereas a lost
    // connection or an outdated version leads to another.
    expect([held().permissionMode, vi.mocked(apiSocket.emitWithAck).mock.calls.length]).toEqual(['plan', 1]);
    expect(complaint).toHaveBeenCalledWith(
        'Failed to sync agent modes for session s1',
        expect.objectContaining({ message: 'Failed to update session metadata' }),
    );
    // The choice was given up, so it no longer holds against news: even a heartbeat brings back
    // 'default' from the record.
    beat();
    expect(held().permissionMode).toBe('default');
});
