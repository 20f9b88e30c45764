/*
 * Plays the phone's part in starting, killing, resuming and copying sessions, and checks the
 * answers together with the session list, the folders and the running agents. The tests share one
 * phone and one computer, so sessions and machines outlive the test that made them. A call may be
 * answered before its effects can be seen, which is why the session list is mostly polled with
 * `eventually` after the answer is checked.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { delay } from '@/utils/async/time';
import { AppPhone, eventually } from './appPhone';

let phone: AppPhone;
let home: string;
beforeAll(async () => {
    phone = await AppPhone.start();
    home = phone.local.computer.scratch.home;
});
afterAll(() => phone.close());
// The plan for starts lives on in the computer, so one test's plan must not decide the next test's
// starts.
beforeEach(() => phone.local.command('spawn ok'));

/**
 * `more` is spread last and can therefore replace a default, as the Kez test does with `agent`.
 */
const start = (directory: string, more: Record<string, unknown> = {}) => ({
    type: 'spawn-in-directory',
    agent: 'claude',
    directory,
    approvedNewDirectoryCreation: false,
    ...more,
});
const spawn = (params: unknown) => phone.callMachine<Record<string, string>>('spawn-jorvi-session', params);
const resumeOf = (sessionId: string) => ({ sessionId, fallbackReason: 'client-has-no-data-key' });
const untilActive = (id: string) => eventually(async () => expect((await phone.session(id)).entry.active).toBe(true));

test('a started session is in the list, readable, active, and has the modes it was started with', async () => {
    const { type, sessionId } = await spawn(start(join(home, 'app'), { permissionMode: 'plan', isSideChat: true }));
    expect(type).toBe('success');
    // The answer may come before the phone can read the new session, so failed reads are repeated.
    const { metadata } = await eventually(() => phone.session(sessionId!));
    await untilActive(sessionId!);
    expect(metadata).toMatchObject({ flavor: 'claude', permissionMode: 'plan', isSideChat: true });
});

test('a missing folder is made only with leave, and never outside the scratch area', async () => {
    const directory = join(home, 'new', 'place');
    expect(await spawn(start(directory))).toEqual({ type: 'requestToApproveDirectoryCreation', directory });
    expect(existsSync(directory)).toBe(false);
    expect((await spawn(start(directory, { approvedNewDirectoryCreation: true }))).type).toBe('success');
    expect(existsSync(directory)).toBe(true);
    // Leave is given here, so the refusal can only be due to the place and not to a missing
    // approval.
    const outside = join(home, '../../../ombrix-outside');
    expect((await spawn(start(outside, { approvedNewDirectoryCreation: true }))).type).toBe('error');
    expect(existsSync(outside)).toBe(false);
});

test('Kez: equal request ids mean one session, also while it is being made, and "pending" comes before it', async () => {
    await phone.local.command('machine kez');
    const kez = (clientRequestId: string) =>
        spawn(start(join(home, 'app'), { agent: 'kez', clientRequestId, permissionMode: 'auto' }));
    // Both requests leave before either is answered, so the second has to join a start that is
    // still under way. `LaunchPlans.once` makes this possible by storing the promise of a start
    // and not just its result.
    const [first, second] = await Promise.all([kez('one'), kez('one')]);
    expect(first).toMatchObject({ type: 'success', sessionId: second.sessionId });
    expect((await kez('two')).sessionId).not.toBe(first.sessionId);

    // The count of 1 is used up by the first request "three". The second has the same id and gets
    // the session.
    await phone.local.command('spawn pending 1');
    expect((await kez('three')).type).toBe('pending');
    expect((await kez('three')).type).toBe('success');
    await phone.local.command('machine remove');
    await phone.local.command('machine add');
});

test('a killed session goes into the archive, leaves it when resumed, and answers what was written meanwhile', async () => {
    const { id } = await phone.local.computer.startSession({ metadata: { permissionMode: 'acceptEdits' } });
    expect(await phone.callSession(id, 'killSession', {})).toEqual({ success: true });
    await eventually(async () => {
        const killed = await phone.session(id);
        expect(killed.entry.active).toBe(false);
        expect(killed.metadata?.lifecycleState).toBe('archived');
    });
    await expect(phone.callSession(id, 'abort', {})).rejects.toThrow('not connected');

    // Written while no agent runs. The reply awaited at the end shows that the resumed agent also
    // takes up messages from before its return.
    await phone.send(id, 'Are you there?');
    expect(await phone.callMachine('resume-jorvi-session', resumeOf(id))).toEqual({ type: 'success', sessionId: id });
    await untilActive(id);
    expect((await phone.session(id)).metadata).not.toHaveProperty('lifecycleState');
    await eventually(async () => expect(JSON.stringify(await phone.transcript(id))).toContain('That is done'));
});

// The first way returns with the daemon's answer, before the agent runs. The second calls `revive`
// directly and drops its promise, so the end or the switching off falls into the middle of coming
// up.
test.each([
    ['before its process has begun', (id: string) => phone.callMachine('resume-jorvi-session', resumeOf(id))],
    ['while that comes up', async (id: string) => void phone.local.computer.sessions.get(id)!.revive()],
])(
    'an agent that is being resumed does not come up if it is archived, or its computer switched off, %s',
    async (_, resume) => {
        const { computer } = phone.local;
        const [archived, switchedOff] = [await computer.startSession(), await computer.startSession()];
        // The archived agent has to come first: once the computer is offline, the phone's resume
        // call could no longer reach it.
        for (const agent of [archived, switchedOff]) {
            await agent.end('user');
            await resume(agent.id);
            if (agent === archived) await agent.end('app');
            else computer.goOffline();
        }
        // That something does not happen cannot be polled, because the check would pass at once.
        // So the test waits well beyond the two pauses of 40 ms in `manners.ts`, after which a
        // late start would have shown.
        await delay(200);
        expect([archived.running, switchedOff.running]).toEqual([false, false]);
        expect(await archived.record.metadata()).toMatchObject({ lifecycleState: 'archived' });
        await computer.goOnline();
        // Coming back online revives the agent that was only interrupted, while the archived one
        // stays down.
        expect([archived.running, switchedOff.running]).toEqual([false, true]);
    },
);

test('a restarted daemon takes up a session again only with what the phone tells it', async () => {
    const { id, record } = await phone.local.computer.startSession();
    await phone.local.command('computer restart');
    // Holds just the session's id, which is not enough for a daemon that has lost its memory of
    // the session.
    const forgotten = resumeOf(id);
    expect((await phone.callMachine('resume-jorvi-session', forgotten)).type).toBe('error');

    const { metadata, entry } = await phone.session(id);
    // What the restarted daemon lacks: the opened metadata, the versions and sequence number the
    // relay has reached, and the session's own data key.
    const fallback = {
        metadata,
        metadataVersion: entry.metadataVersion,
        agentStateVersion: entry.agentStateVersion,
        seq: entry.seq,
        encryptionKey: encodeBase64(phone.dataKeyOf(record.id)),
        encryptionVariant: 'dataKey',
    };
    const resumed = await phone.callMachine('resume-jorvi-session', { ...forgotten, fallback, fallbackReason: 'ok' });
    expect(resumed).toEqual({ type: 'success', sessionId: id });
    await untilActive(id);
    expect(await phone.callSession(id, 'bash', { command: 'echo back' })).toMatchObject({ stdout: 'back\n' });
});

test('a copy that is cut after a turn keeps this turn whole, and the new session begins with it', async () => {
    await phone.local.command('rewind 3');
    const parent = await phone.local.computer.session();
    const { claudeSessionId } = (await phone.session(parent.id)).metadata!;
    const source = { directory: parent.path, claudeSessionId };
    const { points } = await phone.callMachine<{ points: { uuid: string; text: string }[] }>(
        'claude-list-rewind-points',
        source,
    );
    // Thirteen characters are just enough for "Wish number 1" and its number, and they cut the
    // long second wish to its first sentence and a space.
    expect(points.map(({ text }) => text.slice(0, 13))).toEqual(['Wish number 1', 'A long wish. ', 'Wish number 3']);
    const { newClaudeSessionId } = await phone.callMachine('claude-duplicate-session', {
        ...source,
        cutAfterUuid: points[1]!.uuid,
    });
    const copy = { resumeClaudeSessionId: newClaudeSessionId, parentSessionId: parent.id };
    const { sessionId } = await spawn(start(parent.path, copy));
    await untilActive(sessionId!);
    const text = JSON.stringify(await phone.transcript(sessionId!));
    // The cut names the second wish, but its answer comes later in the transcript. Finding answer
    // 2 and not wish 3 shows that the cut falls at the end of the turn, not right behind the wish.
    expect(text).toContain('Answer number 2');
    expect(text).not.toContain('Wish number 3');
});
