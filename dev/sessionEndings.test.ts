/*
 * Ends, archives and deletes sessions from the phone while the agent, the computer, the relay or
 * the phone itself fails, sleeps or comes back at an awkward moment. A typical test brings agent
 * and phone into a state, waits with `untilHeld` until the phone knows it, sets faults and spies,
 * and then calls the action. Mocked answers of `Modal.confirm` steer the flow. The outcome is read
 * on several sides: `agent.running` on the computer, `record.exists` for the session's record,
 * `held` and `isMarked` for the phone.
 */
import { existsSync } from 'node:fs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deleteSession } from '@/hooks/session/deleteSession';
import { archiveSession, stopSession } from '@/hooks/session/endSession';
import { resumeSession } from '@/hooks/session/resumeSession';
import { Modal } from '@/modal/Modal';
import type { Session } from '@/sync/records';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { NoAnswerError } from '@/sync/relay/socket/socketClient';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { delay } from '@/utils/async/time';
import {
    beConnectedLong,
    beSilent,
    held,
    isMarked,
    local,
    reviveLate,
    sleepAndWake,
    sleepPhone,
    start,
    startInWorktree,
    untilHeld,
} from './actionStage';
import type { Session as Agent } from './computer/session';
import type { Fault } from './relay/relayTypes';

// A fresh connection is a case of its own when sessions are ended, so each test starts as if
// connected for long; the tests about a fresh connection undo this themselves.
beforeEach(beConnectedLong);

it('without an answer of the agent the relay does it, but not for a Kez session that runs', async () => {
    const [plain, kez] = [await start(), await start('app', 'kez')];
    // Without `times` the fault stays for both sessions. The plain one ends all the same, while
    // for Kez the error reaches the caller, nothing is marked and `onAfterArchive` is not called,
    // even though the user has agreed.
    local.relay.faults.set({ kind: 'callAnswer', at: 'killSession', answer: 'notOk', text: 'No answer' });
    await archiveSession(held(plain.id));
    const onAfterArchive = vi.fn();
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await expect(archiveSession(held(kez.id), { onAfterArchive })).rejects.toThrow('could not be stopped');
    expect([isMarked(kez.id), onAfterArchive.mock.calls]).toEqual([false, []]);
    await untilHeld(plain.id, (session) => !session.active);
    expect(held(kez.id).active).toBe(true);
});

it.each([
    ['a Kez session', {}],
    ['a bot', { bot: { id: 'b', name: 'Bo', username: 'bo', workspaceId: 'w', orderKey: '1' } }],
])('%s that has ended stays away, though its agent cannot say so any more', async (_, metadata) => {
    const agent = await local.computer.startSession({ harness: 'kez', metadata });
    await untilHeld(agent.id, (session) => session.active);
    // A dead agent writes nothing more, so the archived state checked below has to come from the
    // archiving. The check of `client` makes sure that the rest of the metadata survives that
    // write.
    agent.die();
    await untilHeld(agent.id, (session) => !session.active);
    await archiveSession(held(agent.id));
    await untilHeld(agent.id, (session) => session.metadata?.lifecycleState === 'archived');
    expect(await agent.record.metadata()).toMatchObject({ lifecycleState: 'archived', client: { id: 'kez' } });
});

// The last value says whether a question is due. Resting alone does not spare it: a Kez session
// that waits is asked about too.
it.each([
    ['rests and can be resumed', 'waiting', false],
    ['is at work', 'thinking', true],
    ['waits for leave', 'permission', true],
    ['cannot go on afterwards', 'waiting kez', true],
])('asks whether to end a session that %s (%s): %s', async (_, state, asks) => {
    const id = (await local.command(`session ${state}`)).replace('Session ', '');
    // Each state needs its own sign: `thinking` for work, an active session with requests for a
    // permission, and plain activity for the two that wait. Pressing earlier would test a state
    // the phone has not heard of.
    await untilHeld(id, ({ active, thinking, agentState }) =>
        state === 'thinking' ? thinking : active && (state !== 'permission' || agentState?.requests),
    );
    const ask = vi.spyOn(Modal, 'confirm').mockImplementation(async () => {
        // No mark may be set before the user has answered, as a refusal would have to take it
        // back.
        expect(isMarked(id)).toBe(false);
        return false;
    });
    const onBeforeArchive = vi.fn();
    await archiveSession(held(id), { onBeforeArchive });
    // `onBeforeArchive` runs only once the ending is settled: a refused question gives [1, 0], an
    // unasked ending [0, 1].
    expect([ask.mock.calls.length, onBeforeArchive.mock.calls.length]).toEqual(asks ? [1, 0] : [0, 1]);
    await vi.waitFor(() => expect(local.computer.sessions.get(id)!.running).toBe(asks));
});

/** The phone wakes without a connection, and gets one half a second later. */
const wakePhone = async () => {
    // New connections are refused before the present one is dropped; the other way round the phone
    // could be back at once. The faults go after 500 ms and the function returns before that, so
    // callers act while the line is down.
    local.relay.faults.set({ kind: 'connection', at: '*', action: 'refuse' });
    local.relay.faults.set({ kind: 'connection', at: '*', action: 'dropWithoutRecovery' });
    await vi.waitFor(() => expect(storage.getState().socketStatus).not.toBe('connected'));
    setTimeout(() => local.relay.faults.clear(), 500);
};
const wakeWhileAtWork = async (agent: Agent) => {
    await wakePhone();
    // Repeated, because a sign of life sent while the line is down does not reach the phone.
    // Without the cleanup the interval would run on into later tests.
    const work = setInterval(() => agent.record.setActivity(true, true), 500);
    onTestFinished(() => clearInterval(work));
};

it.each([
    ['has just woken', false],
    ['has a connection again, but has not heard of the agent yet', true],
])('an agent that works again is not ended unasked by a phone that %s', async (_, isConnected) => {
    const agent = await start();
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(false);
    await wakeWhileAtWork(agent);
    if (isConnected) await vi.waitFor(() => expect(storage.getState().socketStatus).toBe('connected'), 5_000);
    // The phone may still hold the state from before its sleep, in which the agent rests and would
    // be ended unasked. A fresh connection alone does not make that state current, so the question
    // is due in both rows.
    await archiveSession(held(agent.id));
    expect([ask.mock.calls.length, agent.running, isMarked(agent.id)]).toEqual([1, true, false]);
});

it.each<[string, string, (session: Session) => Promise<unknown>, string[]]>([
    ['"Archive"', 'in vain', archiveSession, []],
    ['"Delete"', 'in vain', (session) => deleteSession(session, () => {}), ['Delete Session']],
    ['"Delete"', 'with success', (session) => deleteSession(session, () => {}), ['Delete Session']],
])(
    '%s is not done hours later where the phone slept while the worktree was looked at %s',
    async (_, outcome, end, questions) => {
        // The lengths give each row a worktree of its own: `looked-at-0-7`, `looked-at-1-7` and
        // `looked-at-1-12`.
        const agent = await startInWorktree(`looked-at-${questions.length}-${outcome.length}`);
        const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
        const look = apiSocket.machineRPC.bind(apiSocket);
        vi.spyOn(apiSocket, 'machineRPC').mockImplementationOnce(async (...call) => {
            // The look is finished first, and the phone sleeps before the answer is handed over,
            // so whatever follows rests on an outdated press. A good answer must stop the action
            // just as a lost one does.
            const answer = await look(...call);
            sleepPhone();
            if (outcome === 'in vain') throw new NoAnswerError('The computer did not respond');
            return answer;
        });
        await expect(end(held(agent.id))).rejects.toThrow("Can't connect");
        expect(ask.mock.calls.map(([title]) => title)).toEqual(questions);
        expect([agent.running, agent.record.exists, isMarked(agent.id)]).toEqual([true, true, false]);
    },
);

it('is not done hours later by a phone that fell asleep right after the press', async () => {
    const { id } = await start();
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementationOnce(async () => {
        sleepPhone();
        throw new Error('The computer did not respond');
    });
    // This spy only watches. Elsewhere the relay ends a session whose agent gives no answer, but
    // after the sleep no `/archive` request may go out.
    const ask = vi.spyOn(apiSocket, 'request');
    await expect(archiveSession(held(id))).rejects.toThrow('Failed to archive');
    expect([ask.mock.calls.filter(([path]) => path.endsWith('/archive')), isMarked(id)]).toEqual([[], false]);
});

it.each([
    ['without a connection', false],
    ['with a new connection', true],
])('is not done hours later by a phone that was only taken out for a moment, %s', async (_, isConnected) => {
    const agent = await start();
    await wakePhone();
    const untilConnected = () => vi.waitFor(() => expect(storage.getState().socketStatus).toBe('connected'), 5_000);
    if (isConnected) await untilConnected();
    // Not awaited, since the phone has to fall asleep while the archive is under way. In the first
    // row the press comes before the line is back, in the second after.
    const archived = archiveSession(held(agent.id));
    await untilConnected();
    sleepPhone();
    await expect(archived).rejects.toThrow("Can't connect");
    expect([agent.running, isMarked(agent.id)]).toEqual([true, false]);
});

/** The agent is gone without a word, so the session's record does not say that it has ended. */
const dieLongAgo = async (agent: Agent) => {
    agent.die();
    await beSilent(agent);
};

it.each<[string, 'kez' | undefined, (agent: Agent) => unknown, (session: Session) => Promise<unknown>]>([
    ['"Archive" of a Kez session that rests', 'kez', dieLongAgo, archiveSession],
    [
        '"Delete" of a session that ended when its laptop was restarted',
        undefined,
        dieLongAgo,
        (session) => deleteSession(session, () => {}),
    ],
    ['"Resume Session" after its laptop was restarted', undefined, dieLongAgo, resumeSession],
    [
        '"Archive" on a phone that was connected some seconds ago',
        undefined,
        () => storage.setState({ socketLastConnectedAt: Date.now() - 3_500 }),
        archiveSession,
    ],
    [
        '"Delete" of a session whose computer is off',
        undefined,
        async (agent) => {
            agent.die();
            await local.command('machine offline');
            onTestFinished(async () => void (await local.command('machine online')));
            const { id } = local.computer.machine;
            await vi.waitFor(() => expect(storage.getState().machines[id]?.active).toBe(false));
        },
        (session) => deleteSession(session, () => {}),
    ],
])('%s does not wait for an agent', async (_, harness, prepare, end) => {
    const agent = await start('app', harness);
    await prepare(agent);
    // Waits for agreement and not for rest, since one row keeps its agent alive: there both sides
    // are true, in the others both are false.
    await untilHeld(agent.id, ({ active }) => active === agent.running);
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    const ended = end(held(agent.id));
    // The action gets 3 seconds; after that the delay wins with `waits`. A rejection of the action
    // fails the test too.
    expect(await Promise.race([ended, delay(3_000).then(() => 'waits')])).not.toBe('waits');
});

it.each([
    ['"Archive"', archiveSession],
    ['"Stop"', stopSession],
])('%s also ends an agent that is only coming back with its computer', async (_, end) => {
    const agent = await start();
    const { isBack } = await sleepAndWake(agent);
    await end(held(agent.id));
    // The return has to be over first: before it, a check of `running` could pass without the
    // action having ended anything.
    await isBack;
    await vi.waitFor(() => expect(agent.running).toBe(false));
});

it.each([
    ['"Archive"', archiveSession],
    ['"Stop"', stopSession],
])('%s asks first where the agent that comes back with its computer is at work', async (_, end) => {
    const agent = await startInWorktree(`coming-${end.name}`);
    const tell = agent.record.setActivity.bind(agent.record);
    // Turns each sign of life into one of work, so the returning agent reports that it is thinking
    // from the start.
    vi.spyOn(agent.record, 'setActivity').mockImplementation((active) => tell(active, active));
    // Says no to the ending but yes to deleting the worktree, so an action that went on regardless
    // would remove the folder and be noticed by `existsSync`.
    const ask = vi.spyOn(Modal, 'confirm').mockImplementation(async (title) => title === 'Delete Worktree?');
    const { isBack } = await sleepAndWake(agent);
    await end(held(agent.id));
    await isBack;
    expect(ask.mock.calls.map(([title]) => title)).toEqual(['Archive Session']);
    expect([agent.running, existsSync(agent.path), isMarked(agent.id)]).toEqual([true, true, false]);
});

it('needs no list of all sessions, which takes long on a slow line', async () => {
    const { id } = await start();
    await sync.refreshSessions();
    local.relay.faults.set({ kind: 'status', at: 'GET /v1/sessions', status: 'refused' });
    const answers = 1_500;
    // Acts as a line that needs 1,500 ms to answer: asked with 1,000 ms it gives false after
    // 1,000, asked with 3,000 ms it gives true after 1,500.
    vi.spyOn(apiSocket, 'heardAllWithin').mockImplementation((ms) =>
        delay(Math.min(ms, answers)).then(() => ms > answers),
    );
    await archiveSession(held(id));
    await untilHeld(id, ({ active }) => !active);
});

it('also ends a Kez agent that has just started and does not take calls yet', async () => {
    const agent = await start('app', 'kez');
    // Only one call is refused, so a second one reaches the agent. Where the refusals go on, a Kez
    // session is left running, as the first test expects.
    local.relay.faults.set({ kind: 'callAnswer', at: 'killSession', answer: 'notOk', times: 1 });
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await archiveSession(held(agent.id));
    await vi.waitFor(() => expect(agent.running).toBe(false));
});

it.each([
    ['is being resumed', false],
    ['was resumed by a call whose answer could not be read', true],
])('also ends an agent that %s', async (_, isUnreadable) => {
    await local.command('resume same');
    const agent = await start();
    await agent.end('user');
    await untilHeld(agent.id, ({ metadata }) => metadata?.lifecycleState === 'archived');
    const revived = reviveLate(agent);
    const ask = apiSocket.machineRPC.bind(apiSocket);
    vi.spyOn(apiSocket, 'machineRPC').mockImplementationOnce(async (...call) => {
        // The call is made in both rows, so the computer has been asked to resume even where the
        // phone is told of an error.
        const answer = await ask(...call);
        if (isUnreadable) throw new Error('Unreadable');
        return answer;
    });
    const resumed = resumeSession(held(agent.id));
    if (isUnreadable) await expect(resumed).rejects.toThrow('Unreadable');
    await archiveSession(held(agent.id));
    // The agent was already at rest before the resume, so `running` proves something only after
    // the late revival was called and has finished.
    await vi.waitFor(() => expect(revived).toHaveBeenCalled());
    await revived.mock.results[0]!.value;
    await vi.waitFor(() => expect(agent.running).toBe(false));
});

it('needs the computer, which wakes with its agents, unless that was removed', async () => {
    const { id } = await start();
    const onAfterArchive = vi.fn();
    await local.command('machine offline');
    const { machine } = local.computer;
    await vi.waitFor(() => expect(storage.getState().machines[machine.id]?.active).toBe(false));
    await expect(archiveSession(held(id), { onAfterArchive })).rejects.toThrow('This machine is offline');
    expect([isMarked(id), onAfterArchive.mock.calls]).toEqual([false, []]);

    // Once the machine is gone from the store there is no computer left to wait for, and the same
    // call that was just refused has to succeed.
    storage.getState().deleteMachine(machine.id);
    await archiveSession(held(id), { onAfterArchive });
    expect(onAfterArchive).toHaveBeenCalledOnce();
    // Later tests use the same computer, so it comes online again and the store, from which it was
    // deleted, is filled anew.
    await local.command('machine online');
    await sync.refreshMachines();
});

it.each<[string, 'kez' | undefined, (session: Session) => Promise<unknown>]>([
    ['"Archive" of a session', undefined, archiveSession],
    ['"Archive" of a Kez session', 'kez', archiveSession],
    ['"Stop" of a session', undefined, stopSession],
    ['"Stop" of a Kez session', 'kez', stopSession],
])('%s that ended as it should, but answered late, tells of no failure', async (_, harness, end) => {
    const { id } = await start('app', harness);
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    vi.spyOn(apiSocket, 'request').mockRejectedValue(new Error('No line'));
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementationOnce(async () => {
        // The agent really ends and the phone hears of it before the call fails. As requests to
        // the relay fail as well, the held state is what can tell the action that its goal is
        // reached.
        await local.computer.sessions.get(id)!.end('user');
        await untilHeld(id, ({ active, metadata }) => !active && metadata?.lifecycleState === 'archived');
        throw new Error('The computer did not respond');
    });
    await end(held(id));
    expect(isMarked(id)).toBe(false);
});

it.each<[string, boolean, number]>([
    ['goes back to work', true, 0],
    ['goes back to work while the phone sleeps', true, 3_600_000],
    ['is resumed elsewhere', false, 0],
])('"Delete" asks once more where the agent %s behind the question', async (_, runs, sleeps) => {
    const agent = await start();
    if (!runs) await agent.end('user');
    await untilHeld(agent.id, ({ active }) => active === runs);
    const goOn = () => (runs ? agent.record.setActivity(true, true) : agent.revive());
    const ask = vi.spyOn(Modal, 'confirm').mockImplementationOnce(async () => {
        // A phone that slept hears of the agent only a moment after the user's answer. Its connection may be a new
        // one by then, which does not bring what was missed, but the agent says again and again that it is at work.
        if (sleeps) {
            const heartbeat = setInterval(goOn, 500);
            onTestFinished(() => clearInterval(heartbeat));
        } else await goOn();
        if (sleeps) sleepPhone();
        // `thinking === runs` fits both rows: back at work means active and thinking, resumed
        // elsewhere means active and at rest.
        if (!sleeps) await untilHeld(agent.id, ({ active, thinking }) => active && thinking === runs);
        return true;
    });
    ask.mockResolvedValueOnce(false);
    await deleteSession(held(agent.id), () => {});
    expect(ask.mock.calls.map(([title]) => title)).toEqual(['Delete Session', 'Delete Session']);
    expect([agent.running, agent.record.exists]).toEqual([true, true]);
});

it('"Delete" asks once more where the agent has worked, and rests again, behind "Delete Worktree?"', async () => {
    const agent = await startInWorktree('continued');
    const ask = vi.spyOn(Modal, 'confirm').mockImplementation(async (title) => {
        // The spy already counts the call that is running, so the length is 1 in the first
        // question, which gets a yes, and 3 in the last, which gets a no.
        if (title !== 'Delete Worktree?') return ask.mock.calls.length === 1;
        agent.record.setActivity(true, true);
        await agent.record.append([{ role: 'user', content: { type: 'text', text: 'Go on' }, meta: {} }]);
        // The agent ends up resting as before, so its activity alone would not reveal that it has
        // worked in between.
        agent.record.setActivity(true, false);
        sleepPhone();
        return false;
    });
    await deleteSession(held(agent.id), () => {});
    expect(ask.mock.calls.map(([title]) => title)).toEqual(['Delete Session', 'Delete Worktree?', 'Delete Session']);
    expect([agent.running, agent.record.exists]).toEqual([true, true]);
});

it.each<[string, (agent: Agent) => unknown, (agent: Agent) => unknown]>([
    [
        'whose first sign of life is still to come',
        ({ record }) => record.setActivity(false, false),
        ({ record }) => record.setActivity(true, false),
    ],
    [
        'that another phone has just resumed',
        async (agent) => {
            await agent.end('user');
            await untilHeld(agent.id, ({ metadata }) => metadata?.lifecycleState);
            await beSilent(agent);
            // Clearing the state without a sign of life gives the first moment of a resume: the
            // session is no longer archived, but not active yet either.
            await agent.record.updateMetadata((metadata) => delete metadata.lifecycleState);
            await untilHeld(agent.id, ({ metadata }) => !metadata?.lifecycleState);
        },
        (agent) => agent.revive(),
    ],
])('"Delete" also ends an agent %s', async (_, prepare, arrive) => {
    const agent = await start();
    await prepare(agent);
    await untilHeld(agent.id, (session) => !session.active);
    setTimeout(() => arrive(agent), 500);
    // The agent takes calls only a moment after its first sign of life.
    local.relay.faults.set({ kind: 'callAnswer', at: 'killSession', answer: 'notOk', times: 1 });
    const call = vi.spyOn(apiSocket, 'sessionRPC');
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await deleteSession(held(agent.id), () => {});
    expect(call).toHaveBeenCalledWith(agent.id, 'killSession', {}, expect.anything());
    // The first call met the fault, so it is the last one that has to have ended the agent.
    expect(await call.mock.results.at(-1)!.value).toEqual({ success: true });
    expect([agent.running, held(agent.id)]).toEqual([false, undefined]);
});

it('"Delete" asks once more where an agent turns out to be at work whose first sign of life was still to come', async () => {
    const agent = await start();
    // The agent goes on running and only reports itself inactive, so the phone holds a session at
    // rest whose agent is alive.
    agent.record.setActivity(false, false);
    await untilHeld(agent.id, (session) => !session.active);
    setTimeout(() => agent.record.setActivity(true, true), 500);
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(false).mockResolvedValueOnce(true);
    await deleteSession(held(agent.id), () => {});
    expect([ask.mock.calls.length, agent.running, agent.record.exists]).toEqual([2, true, true]);
});

it('"Delete" does not end an agent that has come back while the phone slept', async () => {
    const agent = await start();
    agent.record.setActivity(false, false);
    await untilHeld(agent.id, (session) => !session.active);
    // The agent reports back only after the phone has fallen asleep, in the middle of the
    // deletion; from then on no call may be sent to end it.
    setTimeout(() => {
        sleepPhone();
        agent.record.setActivity(true, false);
    }, 500);
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    const call = vi.spyOn(apiSocket, 'sessionRPC');
    await expect(deleteSession(held(agent.id), () => {})).rejects.toThrow("Can't connect");
    expect([call.mock.calls, agent.record.exists]).toEqual([[], true]);
});

it.each<[string, (id: string) => unknown]>([
    ['', () => {}],
    [', also one that another device has deleted', (id) => local.testAccount!.account.sessions.remove(id)],
])('"Delete" takes a session off this phone where the news of it is lost%s', async (_, before) => {
    const { id } = await start();
    await local.computer.sessions.get(id)!.end('user');
    await untilHeld(id, (session) => !session.active);
    // `UpdateStream` does not send such an update, though its number is used up. The fault is set
    // ahead of `before`, so that the deletion by the other device is not announced either.
    local.relay.faults.set({ kind: 'updates', at: 'delete-session', change: 'missing' });
    before(id);
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await deleteSession(held(id), () => {});
    expect(held(id)).toBeUndefined();
});

it('"Delete" also ends and deletes all side chats of the session, but no copy of it', async () => {
    const parent = await start();
    // `isSideChat` is what makes a session go with its parent; a copy names its parent too, but
    // stays.
    const beside = (parentSessionId: string, isSideChat?: true) =>
        local.computer.startSession({ path: 'app', metadata: { parentSessionId, isSideChat } });
    const [open, closed, copy] = [
        await beside(parent.id, true),
        await beside(parent.id, true),
        await beside(parent.id),
    ];
    const nested = await beside(open.id, true);
    for (const { id } of [open, copy, nested]) await untilHeld(id, ({ active }) => active);
    open.record.setActivity(true, true);
    await closed.end('user');
    await untilHeld(closed.id, ({ metadata }) => metadata?.lifecycleState === 'archived');
    // The line fails both calls about one chat, for longer than an agent stays deaf.
    local.relay.faults.set({ kind: 'status', at: `DELETE /v1/sessions/${open.id}`, status: 503, times: 1 });
    const call = apiSocket.sessionRPC.bind(apiSocket);
    const asked: string[] = [];
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation((id, ...rest) => {
        asked.push(id);
        // Only the first call about `open` is lost: its first index is then also the last one, 1
        // and 1. On the second call the last index is 2, so it goes through, as do calls about
        // other sessions.
        if (id !== open.id || asked.indexOf(id) < asked.length - 1) return call(id, ...rest);
        sleepPhone(4_000);
        return Promise.reject(new NoAnswerError('Lost'));
    });
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await deleteSession(held(parent.id), () => {});
    // An agent may go on without its record, so it is asked to end until it has heard that.
    expect(asked).toEqual([parent.id, open.id, open.id, nested.id]);
    // `closed` had ended before and got no call, yet its record goes too. `nested` hangs on `open`
    // and goes with it, while `copy` is left alone on all sides.
    const all = [parent, open, closed, nested, copy];
    expect(all.map(({ running }) => running)).toEqual([false, false, false, false, true]);
    expect(all.map(({ record }) => record.exists)).toEqual([false, false, false, false, true]);
    expect(all.filter(({ id }) => held(id))).toEqual([copy]);
});

it.each<[string, (at: string) => Fault, boolean]>([
    [
        'go once it turns out to be gone, where the answer was lost with the line',
        (at) => ({ kind: 'lostAnswer', at, times: 1 }),
        false,
    ],
    ['stay with it where the relay refuses', (at) => ({ kind: 'status', status: 503, at, times: 1 }), true],
])('the side chats of a session that could not be deleted %s', async (_, faultAt, stay) => {
    const parent = await start();
    const chat = await local.computer.startSession({ metadata: { parentSessionId: parent.id, isSideChat: true } });
    await untilHeld(chat.id, ({ active }) => active);
    local.relay.faults.set(faultAt(`DELETE /v1/sessions/${parent.id}`));
    local.relay.faults.set({ kind: 'updates', at: 'delete-session', change: 'missing', times: 1 });
    const look = vi.spyOn(sync, 'bringUpToDate').mockResolvedValueOnce(false);
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await expect(deleteSession(held(parent.id), () => {})).rejects.toThrow();
    // The second look has to be over before anything is checked; otherwise the row in which the
    // chats stay could pass just because nothing had happened yet.
    await look.mock.results[1]!.value;
    if (stay) expect([chat.running, chat.record.exists]).toEqual([true, true]);
    else await vi.waitFor(() => expect(chat.record.exists).toBe(false), 5_000);
});

it('one that somebody else has deleted needs nothing more', async () => {
    const { id } = await start();
    // The id is one that no session bears. The test has no check of its own: it passes if the
    // archive does not reject.
    await archiveSession({ ...held(id), id: 'deleted' });
});
