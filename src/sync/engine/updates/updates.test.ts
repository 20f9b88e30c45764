/*
 * Drives a played engine with pushed updates and heartbeats, then checks what the store shows,
 * which requests went to the relay and how often the working copy was looked at. A fresh engine
 * that holds session s1 is made for each test, on fake timers, so time moves only when a test
 * advances it. Values are sealed with the account's own encryption before they are pushed, so the
 * engine has to open them as it would in real use. Several tests slow that opening down or let
 * updates overlap, to show that the outcome does not depend on which one opens first. The message
 * tests also keep a transcript that stands for the relay's copy, and a message put there without a
 * push is one the engine has to fetch.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ApiMessage } from '@/wire/messages';
import { isAsleep } from '../../sessions/sessionState';
import { sampleKezMetadata, sampleMachine, sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { openReview } from '../lifecycle/lifecycle';
import { PlayedEngine } from '../testing/playedEngine';
import { handleEphemeralUpdate } from './ephemeral';
import { turnBoundary } from './turnBoundary';

let played: PlayedEngine;
beforeEach(async () => {
    // The fake clock has to be in place before the engine signs in. Timers set during sign-in
    // would otherwise run on the real clock, and advancing the fake one would not reach them.
    vi.useFakeTimers();
    played = await PlayedEngine.signedIn();
    await played.hold(sampleSession());
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

/**
 * A function, so that each check reads the session as the store holds it at that moment and not an
 * object kept from before an update.
 */
const session = () => played.state.sessions.s1!;
const seal = (value: unknown) => played.encryption.encryptRaw(value);
const request = { r1: { tool: 'Bash', arguments: {}, createdAt: 1 } };

/** Makes each value take longer to decrypt than the next one. */
function openSlowly(): void {
    // The real method is taken and bound before the spy replaces it. Looked up inside the mock, it
    // would be the mock itself and call itself without end.
    const { legacyEncryption } = played.encryption;
    const decrypt = legacyEncryption.decrypt.bind(legacyEncryption);
    // Shared by the calls: the first waits 90 ms, the second 80, the third 70. Of calls that start
    // together, the last therefore finishes first. From the tenth on, the wait is zero or less and
    // the timer fires at once.
    let wait = 100;
    vi.spyOn(legacyEncryption, 'decrypt').mockImplementation(async (envelopes) => {
        wait -= 10;
        await new Promise((resolve) => setTimeout(resolve, wait));
        return decrypt(envelopes);
    });
}

describe('a pushed message', () => {
    const say = (text: string) => ({ role: 'user', content: { type: 'text', text } });
    // The envelope stands directly in the content, without a type around it. Its time of 1 is what
    // writtenAt reads, so a heartbeat with activeAt 2 is newer than any turn event made here.
    const envelope = (ev: object) => ({
        role: 'session',
        content: { id: JSON.stringify(ev), role: 'agent', time: 1, ev },
    });
    // The store keeps the newest message first, so the list is reversed to read like a transcript.
    // The copy is needed because reverse works in place and would disturb the store. A message
    // without text gives false.
    const texts = () =>
        [...(played.state.sessionMessages.s1?.messages ?? [])]
            .reverse()
            .map((message) => 'text' in message && message.text);
    // What the relay would answer with. Its length also gives the next sequence number, so entries
    // may only be appended.
    let transcript: ApiMessage[];

    // Numbers the records after the end of the transcript and delivers them together, without
    // waiting for one before the next. With two entries present, two new records get 3 and 4.
    async function push(...records: unknown[]): Promise<void> {
        const messages = await Promise.all(
            records.map((record, index) => played.stored(transcript.length + index + 1, record)),
        );
        // Comes before the delivery, so that a fetch set off by one of these messages finds them
        // at the relay.
        transcript.push(...messages);
        const pushed = messages.map((message) => played.push({ t: 'new-message', sid: 's1', message }));
        // Time has to move before the pushes are awaited: a slowed decryption waits on the fake
        // clock and would never end otherwise.
        await vi.advanceTimersByTimeAsync(200);
        await Promise.all(pushed);
    }

    beforeEach(async () => {
        transcript = [];
        // Answers like the relay: only what lies after the given number, in a single page. A path
        // without that number gets the whole transcript.
        played.answers['GET /v3/sessions/s1/messages'] = ({ path }) => {
            const after = Number(/after_seq=(\d+)/.exec(path)?.[1] ?? 0);
            return { messages: transcript.filter(({ seq }) => seq > after), hasMore: false };
        };
        // The first load runs here against an empty transcript, and its requests are forgotten
        // afterwards. The tests can then compare the exact list of requests they cause themselves.
        played.engine.streams.of('s1').loop.invalidate();
        await vi.advanceTimersByTimeAsync(10);
        played.requests.length = 0;
        played.state.setCurrentViewingSession('s1');
    });

    // The turn start between the two texts leaves no message of its own, but it does set the
    // session thinking.
    it('shows without a request, in the order of the transcript, however long each takes to open', async () => {
        openSlowly();
        await push(say('One'), envelope({ t: 'turn-start' }), say('Two'));
        expect(texts()).toEqual(['One', 'Two']);
        expect(session().thinking).toBe(true);
        expect(played.requests).toEqual([]);
        // One refresh afterwards finds whatever was not pushed.
        await vi.advanceTimersByTimeAsync(60_000);
        // The session's seq comes from the stamp of the update and not from the number of the
        // message, which is only 3 here.
        expect(session()).toMatchObject({ updatedAt: 5_000, seq: 103 });
        // Asking for what follows 3 shows that pushed messages count as received and are not
        // fetched a second time.
        expect(played.asked).toEqual(['GET /v3/sessions/s1/messages?after_seq=3&limit=100']);
        expect(played.operations.gitStatus.refresh).not.toHaveBeenCalled();
    });

    // The pushed message is still shown in the background. Only the refresh is put off, and it
    // leaves within 10 ms of the app's return, starting after message 1.
    it('costs no request while nobody looks', async () => {
        played.setAppState('background');
        await push(say('One'));
        await vi.advanceTimersByTimeAsync(60_000);
        expect(texts()).toEqual(['One']);
        expect(played.requests).toEqual([]);
        played.setAppState('active');
        await vi.advanceTimersByTimeAsync(10);
        expect(played.asked).toContain('GET /v3/sessions/s1/messages?after_seq=1&limit=100');
    });

    it('of a session that nobody sees costs one refresh a minute, whatever it leaves out', async () => {
        played.state.setCurrentViewingSession(null);
        // Sixty rounds of 3 seconds: 200 ms pass inside push and 2,800 at the end of the round.
        // That makes three minutes, hence the three requests expected below.
        for (let second = 0; second < 180; second += 3) {
            // True at 0, 30, 60, 90, 120 and 150, so six messages reach the relay without being
            // pushed. Each leaves a gap before the next pushed one, and the gap must not cost a
            // request of its own.
            if (second % 30 === 0) transcript.push(await played.stored(transcript.length + 1, say('Missed')));
            await push(say('Next'));
            await played.push({
                t: 'update-session',
                id: 's1',
                agentState: { version: second + 1, value: await seal({ requests: request }) },
            });
            await vi.advanceTimersByTimeAsync(2_800);
        }
        // Two updates a round make 120 in all, which shows that the cheap path really took them in
        // while requests stayed at one a minute.
        expect(session().seq).toBeGreaterThan(200);
        expect(played.asked).toHaveLength(3);
        expect(played.operations.gitStatus.follow).toHaveBeenCalledTimes(3);
        // One more quiet minute lets the last refresh fill what is still open. The transcript then
        // holds 66 messages, 60 pushed and 6 missed, and each must show.
        await vi.advanceTimersByTimeAsync(60_000);
        expect(texts().filter(Boolean)).toHaveLength(transcript.length);
    });

    it('that fails does not hold up the next', async () => {
        // Throws once only, when the turn start is about to mark the session as thinking. The
        // message behind it must still get through.
        vi.spyOn(played.state, 'applySessions').mockImplementationOnce(() => {
            throw new Error('A view failed');
        });
        await push(envelope({ t: 'turn-start' }), say('Next'));
        expect(texts()).toEqual(['Next']);
    });

    // The missed message has number 1 and the pushed one number 2. Since the session is on the
    // screen, the gap is filled at once and not at the next refresh.
    it('that leaves a gap brings what is missing', async () => {
        transcript.push(await played.stored(1, say('Missed')));
        await push(say('After the gap'));
        expect(texts()).toEqual(['Missed', 'After the gap']);
        // What was missed may have been the end of a tool.
        expect(played.operations.gitStatus.followTool).toHaveBeenCalledWith('s1');
    });

    it('that comes late does not wake an agent that has finished', async () => {
        await push(envelope({ t: 'turn-start' }), envelope({ t: 'turn-end', status: 'completed' }));
        // Delivers the turn start again, number 1, after number 2 has ended the turn. Taken at its
        // word, it would leave the session thinking for good.
        await played.push({ t: 'new-message', sid: 's1', message: transcript[0]! });
        expect(session().thinking).toBe(false);
    });

    // The turn start was written at 1 and the heartbeat speaks for 2, so the heartbeat is the
    // later news although it arrived first.
    it('that was copied does not show an agent as working that has told of itself since', async () => {
        const sign = { type: 'activity', id: 's1', active: true, activeAt: 2, thinking: false };
        handleEphemeralUpdate(played.engine, sign);
        await push(envelope({ t: 'turn-start' }));
        expect(session().thinking).toBe(false);
    });

    it('of an unknown session asks for the list, once, and is no error', async () => {
        const complain = vi.spyOn(console, 'error');
        // The list comes back empty, so the session stays unknown after the first question.
        // Without a memory of having asked, each of the three messages would fetch the list again.
        played.answers['GET /v1/sessions'] = () => ({ sessions: [] });
        for (const text of ['One', 'Two', 'Three']) {
            const message = await played.stored(1, say(text));
            await played.push({ t: 'new-message', sid: 'unknown', message });
            await vi.advanceTimersByTimeAsync(100);
        }
        expect(played.asked).toEqual(['GET /v1/sessions']);
        expect(complain).not.toHaveBeenCalled();
    });

    // A result names only the id of its tool, so the engine has to remember from the earlier use
    // that "edit" may change files and "read" does not.
    it('refreshes the working copy when a tool that may change files has come to its end', async () => {
        const claude = (type: string, content: object[]) => ({
            role: 'agent',
            content: { type: 'output', data: { type, uuid: type, message: { role: type, model: 'm', content } } },
        });
        const use = (id: string, name: string) => ({ type: 'tool_use', id, name, input: {} });
        const result = (id: string) => ({ type: 'tool_result', tool_use_id: id, content: 'done' });
        await push(claude('assistant', [use('read', 'Read'), use('edit', 'Edit')]));
        await push(claude('user', [result('read')]), claude('assistant', [{ type: 'text', text: 'Read' }]));
        expect(played.operations.gitStatus.followTool).not.toHaveBeenCalled();
        // Both results arrive in one message, and the working copy is still looked at only once.
        await push(claude('user', [result('read'), result('edit')]));
        expect(played.operations.gitStatus.followTool).toHaveBeenCalledExactlyOnceWith('s1');

        // The review of the changes may be open without the transcript.
        played.state.setCurrentViewingSession(null);
        const closeReview = openReview(played.engine, 's1');
        await push(claude('user', [result('edit')]));
        expect(played.operations.gitStatus.followTool).toHaveBeenCalledTimes(2);

        // A page may bring the message before its own update comes.
        const message = await played.stored(transcript.length + 1, claude('user', [result('edit')]));
        transcript.push(message);
        // The page delivers the message first and the push repeats it. Together they may add one
        // look, from 2 to 3, neither none nor two.
        await played.engine.streams.of('s1').loop.invalidateAndAwait();
        await played.push({ t: 'new-message', sid: 's1', message });
        expect(played.operations.gitStatus.followTool).toHaveBeenCalledTimes(3);
        // With the review closed and no transcript on the screen, nobody sees the changes, so the
        // same result no longer causes a look.
        closeReview();
        await push(claude('user', [result('edit')]));
        expect(played.operations.gitStatus.followTool).toHaveBeenCalledTimes(3);
    });

    it('refreshes the working copy at the end of a turn, which may be told by a sign of life alone', async () => {
        const { follow } = played.operations.gitStatus;
        const beat = (thinking: boolean) =>
            handleEphemeralUpdate(played.engine, { type: 'activity', id: 's1', active: true, activeAt: 2, thinking });
        await push(envelope({ t: 'turn-start' }), say('Next'), envelope({ t: 'turn-end', status: 'completed' }));
        expect(follow).toHaveBeenCalledExactlyOnceWith('s1');
        // Only the step from true to false, at the fourth beat, ends a turn. The first false
        // follows a turn that the message has already ended, and the last repeats what is known,
        // so the count rises from 1 to 2.
        for (const thinking of [false, true, true, false, false]) {
            beat(thinking);
            await vi.advanceTimersByTimeAsync(5_000);
        }
        expect(follow).toHaveBeenCalledTimes(2);
    });
});

// Covers a bare and a wrapped session event, and the two agent dialects that share one table. The
// "output" row has a known event name but gives null, because the content's type is looked at
// before the event.
it.each([
    ['start', { role: 'session', content: { id: 'e', role: 'agent', ev: { t: 'turn-start' } } }],
    ['end', { role: 'session', content: { type: 'session', data: { ev: { t: 'turn-end' } } } }],
    ['end', { role: 'agent', content: { type: 'acp', data: { type: 'turn_aborted' } } }],
    ['start', { role: 'agent', content: { type: 'codex', data: { type: 'task_started' } } }],
    [null, { role: 'agent', content: { type: 'output', data: { type: 'task_complete' } } }],
    [null, null],
])('boundary of a turn: %s', (boundary, record) => {
    expect(turnBoundary(record)).toBe(boundary);
});

describe('a changed session', () => {
    const change = (fields: object, stamp?: { seq: number }) =>
        played.push({ t: 'update-session', id: 's1', ...fields } as never, stamp);

    // The state takes 90 ms to open and the metadata 80, so the later change lands first. A change
    // merged into a copy of the session taken before opening would wipe out the other one.
    it('two changes in a row both hold, whichever opens first', async () => {
        openSlowly();
        const changes = [
            change({ agentState: { version: 2, value: await seal({ requests: request }) } }),
            change({ metadata: { version: 2, value: await seal(sampleMetadata({ host: 'new' })) } }),
        ];
        await vi.advanceTimersByTimeAsync(200);
        await Promise.all(changes);
        expect(session()).toMatchObject({ agentState: { requests: request }, metadata: { host: 'new' } });
    });

    // Each part is judged by its own version: metadata 2 loses to 3, and state 0 is not newer than
    // what is held. The stamp may not fall back from 9 to 8 either.
    it('an older value that comes late changes nothing', async () => {
        const metadata = { version: 2, value: await seal(sampleMetadata({ host: 'old' })) };
        await change({ metadata: { version: 3, value: await seal(sampleMetadata({ host: 'new' })) } }, { seq: 9 });
        await change({ metadata, agentState: { version: 0, value: await seal({ requests: request }) } }, { seq: 8 });
        expect(session()).toMatchObject({ metadata: { host: 'new' }, metadataVersion: 3, agentState: {}, seq: 9 });
    });

    // The deletion arrives while the change is still being opened. When the opening ends, the
    // engine must see that the session is gone and not write it back, and its keys must be gone as
    // well.
    it('that is deleted while a change is opened does not return', async () => {
        openSlowly();
        const late = change({ metadata: { version: 2, value: await seal(sampleMetadata()) } });
        await played.push({ t: 'delete-session', sid: 's1' });
        await vi.advanceTimersByTimeAsync(200);
        await late;
        expect(played.state.sessions).toEqual({});
        expect(played.encryption.getSessionEncryption('s1')).toBeNull();
    });

    it('moves between projects', async () => {
        const invalidate = vi.spyOn(played.engine.loops.projects, 'invalidate');
        await change({ projectId: 'p1' });
        await change({ projectId: 'p1' });
        expect(session().projectId).toBe('p1');
        // Naming the same project again is no move, so the projects are fetched only once.
        expect(invalidate).toHaveBeenCalledTimes(1);
    });

    it.each([
        ['fetches what the other side wrote when control changes', sampleMetadata(), 1],
        ['but a Kez session has one side only', sampleKezMetadata(), 0],
    ])('%s', async (_what, metadata, refreshes) => {
        played.state.applySessions([{ ...session(), metadata }]);
        await change({ agentState: { version: 2, value: await seal({ controlledByUser: true }) } });
        expect(played.operations.gitStatus.follow).toHaveBeenCalledTimes(refreshes);
    });

    it('a picture of an older revision changes nothing, not even the place in the list', async () => {
        const avatar = (version: number) => ({ ref: `r${version}`, preview: 'p', version });
        await change({ avatar: avatar(7), avatarVersion: 7 });
        const before = session();
        await change({ avatar: avatar(5), avatarVersion: 5 });
        // Compares identity, not content: even an equal new object would mean that the session had
        // been written, and with it perhaps its time of change.
        expect(session()).toBe(before);
        // Null with a higher revision removes the picture, and the revision is kept so that an
        // older picture cannot bring it back.
        await change({ avatar: null, avatarVersion: 8 });
        expect(session()).toMatchObject({ avatarDescriptor: null, avatarRevision: 8 });
    });
});

describe('a computer', () => {
    const { metadata } = sampleMachine();
    const machine = () => played.state.machines.m1;
    // Turns a stored machine into the update that announces it: the id becomes machineId, the
    // daemon state is left out and the metadata is sealed. The given fields come last, so a test
    // can replace any of these.
    const registration = async (fields = {}) => {
        const { daemonState: _, id: machineId, ...record } = sampleMachine();
        const sealed = { metadata: await seal(metadata), dataEncryptionKey: null };
        return { t: 'new-machine', machineId, ...record, ...sealed, ...fields } as const;
    };
    const register = async (fields = {}) => played.push(await registration(fields));

    it('registers, changes and goes', async () => {
        await register();
        expect(machine()).toMatchObject({ metadata: { host: 'desk' }, seq: 1 });
        const value = await seal({ ...metadata, displayName: 'Desk' });
        await played.push({ t: 'update-machine', machineId: 'm1', metadata: { version: 2, value } });
        expect(machine()).toMatchObject({ metadata: { displayName: 'Desk' }, active: true, activeAt: 5_000 });
        // The old version holds back only the metadata. The active flag in the same update still
        // counts.
        const stale = { version: 1, value: await seal(metadata) };
        await played.push({ t: 'update-machine', machineId: 'm1', metadata: stale, active: false });
        expect(machine()).toMatchObject({ metadata: { displayName: 'Desk' }, active: false });
        await played.push({ t: 'delete-machine', machineId: 'm1' });
        expect(machine()).toBeUndefined();
        // A change to a machine that was deleted must not create it anew.
        await played.push({ t: 'update-machine', machineId: 'm1', active: true });
        expect(machine()).toBeUndefined();
    });

    it('shows the latest news, whichever opens first', async () => {
        // Registered before decryption is slowed, because this await would otherwise wait on a
        // clock that nobody advances.
        await register();
        openSlowly();
        const again = await registration({ metadataVersion: 2, updatedAt: 4_000, activeAt: 4_000 });
        const goodbye = { version: 1, value: await seal({ status: 'shutting-down' }) };
        const name = { version: 3, value: await seal({ ...metadata, displayName: 'Desk' }) };
        // Three updates are opened at the same time, and the first takes longest. Its metadata
        // version 2 must not replace version 3, which was opened before it.
        const news = [
            played.push(again),
            played.push({ t: 'update-machine', machineId: 'm1', daemonState: goodbye, active: true, activeAt: 4_000 }),
            played.push({ t: 'update-machine', machineId: 'm1', metadata: name, active: true, activeAt: 4_000 }),
        ];
        // Handled while the three are still being opened. They speak of 4,000 and this sign of
        // 4,500, so the machine stays offline although two of them call it active.
        handleEphemeralUpdate(played.engine, { type: 'machine-activity', id: 'm1', active: false, activeAt: 4_500 });
        await vi.advanceTimersByTimeAsync(500);
        await Promise.all(news);
        const latest = { metadata: { displayName: 'Desk' }, daemonState: { status: 'shutting-down' }, active: false };
        expect(machine()).toMatchObject(latest);
        // A recovered connection delivers an update that is older than the list.
        const old = { t: 'update-machine', machineId: 'm1', active: true, activeAt: 3_000 } as const;
        await played.push(old, { createdAt: 3_000 });
        expect(machine()).toMatchObject(latest);
    });

    // The machine is listed with null metadata, so one that cannot be read does not vanish from
    // the list.
    it('whose key does not open is there all the same', async () => {
        await register({ dataEncryptionKey: 'AAAA', metadata: 'AAAA' });
        expect(machine()).toMatchObject({ id: 'm1', metadata: null });
    });
});

// A field that is absent keeps its value, as the first name does, while an explicit null removes
// it.
it('the profile takes what an update carries, and null clears', async () => {
    played.state.applyProfile({ ...played.state.profile, firstName: 'Ada', lastName: 'Byron' });
    await played.push({ t: 'update-account', id: 'ada', lastName: null });
    expect(played.state.profile).toMatchObject({ firstName: 'Ada', lastName: null, timestamp: 5_000 });
});

describe('a heartbeat', () => {
    const beat = (activeAt: number, active = true, id = 's1', thinking = false) =>
        handleEphemeralUpdate(played.engine, { type: 'activity', id, active, activeAt, thinking });

    // The beats at 3,000 and 3,500 lie before the stored 9,000 and 9,500 but come from another
    // clock, so they still bring the session online. The end at 3,900 counts as well, although the
    // last beat said 4,000.
    it('of a computer whose clock is slow counts, and so does the end that the relay tells by its own clock', async () => {
        played.state.applySessions([{ ...session(), active: false, activeAt: 9_000 }]);
        beat(3_000, true, 's1', true);
        expect(session()).toMatchObject({ active: true, thinking: true });
        played.state.applySessions([{ ...session(), active: false, activeAt: 9_500 }]);
        beat(3_500, true, 's1', true);
        expect(session().active).toBe(true);
        beat(4_000, true, 's1', true);
        beat(3_900, false);
        await vi.advanceTimersByTimeAsync(5_000);
        expect(session()).toMatchObject({ active: false, thinking: false });
    });

    // The second beat is held back for a while. By the time its turn comes, the store knows of an
    // end at 4,000, which is later than its 3,000, so it must be dropped.
    it('that waited does not turn a session online that has ended since', async () => {
        beat(2_000);
        beat(3_000);
        played.state.applySessions([{ ...session(), active: false, activeAt: 4_000 }]);
        await vi.advanceTimersByTimeAsync(5_000);
        expect(session().active).toBe(false);
    });

    // The session's end is stamped 10,800,000 ms before or after that of its computer. Comparing
    // the two times directly would go wrong in one of the directions.
    it.each([-3, 3])('by a clock that is %i hours off leaves the session beside its computer', async (hours) => {
        played.state.applyMachines([sampleMachine()]);
        const off = { active: false, activeAt: Date.now() };
        handleEphemeralUpdate(played.engine, { type: 'machine-activity', id: 'm1', ...off });
        beat(off.activeAt + hours * 3_600_000, false);
        await vi.advanceTimersByTimeAsync(500);
        expect(isAsleep(session(), played.state.machines.m1)).toBe(true);
    });

    it('that was overtaken does not take the place of one that waits', async () => {
        beat(2_000, false);
        beat(4_000, false);
        // Older than the beat at 4,000 that is waiting, so it may not replace it. Otherwise the
        // session would show as online after its end.
        beat(3_000);
        await vi.advanceTimersByTimeAsync(5_000);
        expect(session().active).toBe(false);
    });

    it.each([
        ['session', () => played.state.setCurrentViewingSession('s1')],
        ['review', () => void played.engine.openReviews.add({ sessionId: 's1' })],
    ])('that brings back the %s on the screen has the working copy looked at', async (_, show) => {
        show();
        const looks = async (activeAt: number, active: boolean) => {
            beat(activeAt, active);
            await vi.advanceTimersByTimeAsync(5_000);
            return played.operations.gitStatus.refresh.mock.calls.length;
        };
        // The count goes from 0 while offline to 1 on the return, and stays there, because a
        // further beat of a session that is already online brings nothing back. The calls run one
        // after the other, as each awaits the last.
        expect([await looks(2_000, false), await looks(3_000, true), await looks(4_000, true)]).toEqual([0, 1, 1]);
    });

    // A plain object answers to "constructor" through its prototype. A lookup that does not ask
    // for own keys would take that for a session and store it.
    it('of "constructor" makes no session', () => {
        beat(2_000, true, 'constructor');
        expect(Object.keys(played.state.sessions)).toEqual(['s1']);
    });
});
