/*
 * Ends sessions through the app's archive, stop and delete calls, then looks at the disk, the
 * questions asked and the agents still running. Agents start on `local.computer`; `held` gives the
 * session as the phone has it, and `untilHeld` waits until news of a change has got there. A spy
 * on `Modal.confirm` plays the user, and whatever its body does falls between question and answer.
 * Spies on `apiSocket.machineRPC` hold back a request or its reply, which opens the other gaps in
 * time that are tested here.
 */
import { existsSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deleteSession } from '@/hooks/session/deleteSession';
import { archiveSession, stopSession } from '@/hooks/session/endSession';
import { forkSession } from '@/hooks/session/forkSession';
import { resumeSession } from '@/hooks/session/resumeSession';
import { Modal } from '@/modal/Modal';
import { dismissPendingChat, openPendingChat } from '@/sync/newSession/pendingChats';
import { SessionStarter, type StartRequest } from '@/sync/newSession/start/sessionStarter';
import type { Session } from '@/sync/records';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { delay } from '@/utils/async/time';
import {
    beConnectedLong,
    held,
    isMarked,
    local,
    now,
    reviveLate,
    sleepPhone,
    start,
    startInWorktree,
    untilHeld,
} from './actionStage';
import { runShell } from './computer/scratch/shell';
import type { Session as Agent } from './computer/session';

// What becomes of a worktree, and of tasks on their way there, when a session ends.

beforeEach(beConnectedLong);

// The columns are the name, the user's answer, what happens while the question stands, and whether
// the folder must be left. The last row agrees and still expects the folder, so a look at the
// worktree before the question is not enough.
it.each([
    ['goes when the user agrees', true, () => {}, false],
    ['stays when the user wants to keep it', false, () => {}, true],
    [
        'stays when the agent wrote in it while the question stood',
        true,
        (path: string) => writeFileSync(join(path, 'new.txt'), ''),
        true,
    ],
])('a clean worktree %s', async (name, agrees, meanwhile, stays) => {
    // The length of the name tells the worktrees apart: w-25, w-36 and w-57. A new row needs a
    // name of another length to get a worktree name of its own.
    const { id, path } = await startInWorktree(`w-${name.length}`);
    vi.spyOn(Modal, 'confirm').mockImplementation(async () => {
        // Until the user has answered, the session is marked but its agent has not been ended.
        expect([isMarked(id), held(id).active]).toEqual([true, true]);
        meanwhile(path);
        return agrees;
    });
    await archiveSession(held(id));
    expect(existsSync(path)).toBe(stays);
    // The session ends in all three rows, whatever becomes of the folder.
    await untilHeld(id, (session) => !session.active);
});

it('a worktree with changes, or with another agent in it, is not even asked about', async () => {
    const ask = vi.spyOn(Modal, 'confirm');
    const first = await startInWorktree('shared');
    const second = await start(first.path);
    await archiveSession(held(first.id));
    // The file comes only now. Written earlier, it would explain the first silence too, and the
    // other agent's part in it would go untested.
    writeFileSync(join(second.path, 'new.txt'), '');
    await archiveSession(held(second.id));
    expect(ask).not.toHaveBeenCalled();
    expect(existsSync(first.path)).toBe(true);
});

// The same folder is spelled in ways that a plain comparison of strings misses: `/x/app/y` becomes
// `/x/app/y/src`, `/x/linked/y` or `C:\x\app\y`.
it.each([
    ['in a folder inside', (path: string) => join(path, 'src')],
    ['through a link', (path: string) => path.replace('/app/', '/linked/')],
    ['by a path of Windows', (path: string) => `C:${path.replaceAll('/', '\\')}`],
])('a worktree in which another agent works %s stays', async (how, pathOf) => {
    const { scratch } = local.computer;
    // `symlinkSync` throws if the name is taken, so the link is made only where it is missing.
    if (!existsSync(scratch.inside('linked'))) symlinkSync(scratch.inside('app'), scratch.inside('linked'));
    const { id, path } = await startInWorktree(how.replaceAll(' ', '-'));
    const other = await start(path);
    // Only the recorded path changes; the agent itself was started at `path`.
    await other.record.updateMetadata((metadata) => {
        metadata.path = pathOf(path);
    });
    // Without this wait the archiving could still find the old spelling, and the test would pass
    // without trying the new one.
    await untilHeld(other.id, ({ metadata }) => metadata?.path === pathOf(path));
    // The user would agree, so a question asked by mistake would show in the calls and could cost
    // the folder too.
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await archiveSession(held(id));
    expect([ask.mock.calls, existsSync(path)]).toEqual([[], true]);
});

it.each([
    ['while its question stands', 0, 0],
    ['while the phone sleeps behind its question', 3_600_000, 0],
    ['while the phone sleeps, which finds its line late,', 3_600_000, 5_000],
])('an agent that goes back to work %s is not ended without a word', async (_, sleeps, lineMs) => {
    const agent = await startInWorktree(`back-${sleeps}-${lineMs}`);
    const { id, path } = agent;
    const work = () => agent.record.setActivity(true, true);
    // Only the question about the worktree gets a yes. The later one, whether to archive a session
    // that is at work again, gets a no, so everything must stay as it was.
    const ask = vi.spyOn(Modal, 'confirm').mockImplementation(async (title) => {
        if (title !== 'Delete Worktree?') return false;
        if (sleeps) {
            // A phone that slept hears of the agent only a moment after the user's answer. What an agent says once may
            // be lost with the line that the phone renews then.
            const beginsAt = now() + lineMs;
            const heartbeat = setInterval(() => now() > beginsAt && work(), 500);
            onTestFinished(() => clearInterval(heartbeat));
        } else work();
        if (lineMs) {
            apiSocket.disconnect();
            // While the line is down the list of sessions is refused as well, so the phone cannot
            // learn of the agent that way. The fault is cleared before the line is renewed, or the
            // first request after it could still fail.
            local.relay.faults.set({ kind: 'status', at: '/v1/sessions', status: 'refused' });
            setTimeout(() => {
                local.relay.faults.clear();
                apiSocket.connect();
            }, lineMs);
        }
        if (sleeps) sleepPhone();
        // With no sleep, the phone must know that the agent works before the answer arrives. In
        // the other rows the answer comes first and the news after it.
        if (!sleeps) await untilHeld(id, ({ thinking }) => thinking);
        return true;
    });
    const onAfterArchive = vi.fn();
    await archiveSession(held(id), { onAfterArchive });
    // The refusal of the second question leaves the folder, the running agent and an unmarked
    // session, and `onAfterArchive` is not called.
    expect(ask.mock.calls.map(([title]) => title)).toEqual(['Delete Worktree?', 'Archive Session']);
    expect([existsSync(path), agent.running, isMarked(id), onAfterArchive.mock.calls]).toEqual([true, true, false, []]);
});

const startTask = (place: Partial<StartRequest>) => {
    const starter = new SessionStarter({ alert: vi.fn(), confirmNewFolder: vi.fn(), showPhase: vi.fn() });
    const task = { selectedMachineId: local.computer.machine.id, agentType: 'claude', input: 'Go on' };
    // `place` is spread after the defaults, so a caller can replace any of them. The promise tells
    // whether the task went on: true if so, false if it was called off.
    return starter.start({ ...task, ...place, openSession: vi.fn() });
};

it.each<[string, (agent: Agent) => unknown]>([
    [
        'chat',
        ({ id }) => {
            const chat = openPendingChat(id, []);
            onTestFinished(() => dismissPendingChat(chat.id));
        },
    ],
    ['task', ({ path }) => startTask({ selectedPath: path })],
    [
        'task of its repository',
        ({ path }) => startTask({ selectedPath: '~/app', sessionType: 'worktree', worktreeKey: path }),
    ],
    ['copy', ({ id }) => forkSession(held(id))],
])('a worktree in which a new %s is starting stays', async (name, begin) => {
    const agent = await startInWorktree(`new-${name.replaceAll(' ', '-')}`);
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    // The method is bound before the spy replaces it; a call through `apiSocket.machineRPC` inside
    // the spy would reach the spy again.
    const call = apiSocket.machineRPC.bind(apiSocket);
    let answer = () => {};
    const isAnswered = new Promise<void>((resolve) => {
        answer = resolve;
    });
    vi.spyOn(apiSocket, 'machineRPC').mockImplementation(async (...asked) => {
        // The request itself is held back, so no new agent runs on the computer during the
        // archiving. Only what the phone knows of its own start can keep the worktree.
        if (asked[1] === 'spawn-jorvi-session') await isAnswered;
        return call(...asked);
    });
    // Not awaited here: a start that needs the held request would not finish before `answer()`,
    // which comes after the archiving.
    const begun = begin(agent);
    await archiveSession(held(agent.id));
    answer();
    await begun;
    expect([ask.mock.calls, existsSync(agent.path)]).toEqual([[], true]);
});

/** The next agent that the computer starts runs before it has told of it. */
const holdAnswer = () => {
    // The agents that run already are noted first, so `made` lists only those that come later.
    const before = new Set(local.computer.sessions.keys());
    const made = () => [...local.computer.sessions.values()].filter(({ id }) => !before.has(id));
    const call = apiSocket.machineRPC.bind(apiSocket);
    let tell = () => {};
    const isTold = new Promise<void>((resolve) => {
        tell = resolve;
    });
    vi.spyOn(apiSocket, 'machineRPC').mockImplementation(async (...asked) => {
        // The call goes through at once and only its reply waits for `tell`, so the agent exists
        // while the starter still knows nothing of it.
        const answer = await call(...asked);
        if (asked[1] === 'spawn-jorvi-session') await isTold;
        return answer;
    });
    const find = async () => {
        // While no agent has been made, `made()[0]!.id` throws, and `waitFor` tries again for up
        // to five seconds. The search begins with `holdAnswer()` itself, so the task must be
        // started soon after.
        await vi.waitFor(() => expect(held(made()[0]!.id).active).toBe(true), 5_000);
        return made()[0]!;
    };
    return { made, tell, agent: find() };
};

it.each<[string, (session: Session) => Promise<unknown>]>([
    ['"Archive"', archiveSession],
    ['"Stop"', stopSession],
    ['"Delete"', (session) => deleteSession(session, () => {})],
])('%s calls a task off whose agent runs before the computer has told of it', async (_, end) => {
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    const answer = holdAnswer();
    const task = startTask({ selectedPath: '~/app' });
    const agent = await answer.agent;
    await end(held(agent.id));
    answer.tell();
    // The late reply must not bring the task back: it resolves to false, and no second agent has
    // been started in place of the first.
    expect([await task, answer.made().filter((other) => other !== agent)]).toEqual([false, []]);
    await vi.waitFor(() => expect(agent.running).toBe(false));
});

it('a task goes on whose session is not ended after all', async () => {
    const answer = holdAnswer();
    const task = startTask({ selectedPath: '~/app' });
    const agent = await answer.agent;
    // The first question is agreed to, but the agent begins to work meanwhile; the second, queued
    // below, is refused. The deletion is then off, and the task whose reply was still held must
    // end with true.
    const ask = vi.spyOn(Modal, 'confirm').mockImplementationOnce(async () => {
        agent.record.setActivity(true, true);
        await untilHeld(agent.id, ({ thinking }) => thinking);
        return true;
    });
    ask.mockResolvedValueOnce(false);
    await deleteSession(held(agent.id), () => {});
    answer.tell();
    expect([await task, ask.mock.calls.length, agent.running]).toEqual([true, 2, true]);
});

it('a worktree whose other agent is being resumed stays', async () => {
    await local.command('resume same');
    const { id, path } = await startInWorktree('resumed');
    const other = await start(path);
    await other.end('user');
    await untilHeld(other.id, ({ metadata }) => metadata?.lifecycleState === 'archived');
    const revived = reviveLate(other);
    const resumed = resumeSession(held(other.id));
    // The archiving starts only once the revival has been called for, so it falls into the time in
    // which the other agent is on its way back.
    await vi.waitFor(() => expect(revived).toHaveBeenCalled());
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await archiveSession(held(id));
    await resumed;
    expect([ask.mock.calls, existsSync(path)]).toEqual([[], true]);
});

it('a worktree whose other agent wakes with its computer stays', async () => {
    const { id, path } = await startInWorktree('waking');
    const other = await start(path);
    other.record.setActivity(false, false);
    await untilHeld(other.id, ({ active }) => !active);
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    // Not awaited yet, so that the other agent becomes active while the archiving is under way.
    const archived = archiveSession(held(id));
    other.record.setActivity(true, false);
    await archived;
    expect([ask.mock.calls, existsSync(path)]).toEqual([[], true]);
});

it('a worktree is not asked about if another agent has just come back there, and its record still says that it ended', async () => {
    const { id, path } = await startInWorktree('quick');
    const other = await start(path);
    await other.end('user');
    await untilHeld(other.id, ({ metadata }) => metadata?.lifecycleState === 'archived');
    const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    const call = apiSocket.machineRPC.bind(apiSocket);
    // The other agent comes back just before the first call to the computer is passed on. Only its
    // activity is set, so its `lifecycleState` still says archived, and the activity must count
    // for more.
    vi.spyOn(apiSocket, 'machineRPC').mockImplementationOnce(async (...looks) => {
        other.record.setActivity(true, false);
        await untilHeld(other.id, ({ active }) => active);
        return call(...looks);
    });
    await archiveSession(held(id));
    expect([ask.mock.calls, existsSync(path)]).toEqual([[], true]);
});

it.each([0, 6_000])(
    'a worktree stays in which a session begins on the laptop while the phone sleeps behind its question, also if the list then takes %d ms',
    async (ms) => {
        const { id, path } = await startInWorktree(`begun-${ms}`);
        const ask = vi.spyOn(Modal, 'confirm').mockImplementationOnce(async () => {
            // The line is cut before the session begins, so the phone cannot hear of it while the
            // question stands. It can learn of it only after `connect`, and in the second row the
            // list comes six seconds late.
            apiSocket.disconnect();
            await local.computer.startSession({ path });
            sleepPhone();
            if (ms) local.relay.faults.set({ kind: 'delay', at: 'GET /v1/sessions', ms });
            apiSocket.connect();
            return true;
        });
        await archiveSession(held(id));
        expect([ask.mock.calls.length, existsSync(path)]).toEqual([1, true]);
    },
);

it('a worktree with changes stays, without a wait for another agent that may be coming back to it', async () => {
    const { id, path } = await startInWorktree('crashed');
    const other = await start(path);
    other.die();
    await untilHeld(other.id, ({ active }) => !active);
    writeFileSync(join(path, 'new.txt'), '');
    const archived = archiveSession(held(id));
    // `archiveSession` resolves to undefined. If it took longer than three seconds, the race would
    // give 'waits' instead.
    await expect(Promise.race([archived, delay(3_000).then(() => 'waits')])).resolves.toBeUndefined();
});

it('a worktree goes as a whole with the agent that worked in a folder inside', async () => {
    const { path } = await startInWorktree('whole');
    const inside = await start(join(path, 'src'));
    // The filter takes the agents at exactly `path` and leaves out the one in `src`, which is then
    // the last. Its own folder is only a part, yet the whole worktree must go with it.
    for (const { id } of [...local.computer.sessions.values()].filter((agent) => agent.path === path)) {
        await archiveSession(held(id));
        await untilHeld(id, ({ metadata }) => metadata?.lifecycleState === 'archived');
    }
    vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
    await archiveSession(held(inside.id));
    expect(existsSync(path)).toBe(false);
});

const COMMIT = 'git commit -q --allow-empty -m work';
// In these rows `git status --porcelain` prints nothing, although deleting the folder would lose
// work or break something. A commit made on a detached HEAD, for instance, belongs to no branch
// that would keep it.
it.each([
    ['commits on no branch', `git checkout -q --detach && ${COMMIT}`],
    ['new files that the status hides', 'git config status.showUntrackedFiles no && touch new.txt'],
    ['a submodule', `git -c protocol.file.allow=always submodule -q add "$HOME/app" inner && ${COMMIT}`],
    ['a worktree of its own', `echo in/ >> .gitignore && git add . && ${COMMIT} && git worktree add in/other`],
])('a worktree with %s is not offered either', async (name, work) => {
    const ask = vi.spyOn(Modal, 'confirm');
    const { id, path } = await startInWorktree(name.replaceAll(' ', '-'));
    // The output of the work goes to stderr, so stdout holds the status alone. That it is empty
    // proves that the status by itself would call this worktree unchanged.
    const done = await runShell(local.computer.scratch, `{ ${work}; } >&2 && git status --porcelain`, path);
    expect(done).toMatchObject({ success: true, stdout: '' });
    await archiveSession(held(id));
    expect(ask).not.toHaveBeenCalled();
});
