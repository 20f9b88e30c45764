import { existsSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { deleteSession } from '@/hooks/session/deleteSession';
import { archiveSession, stopSession } from '@/hooks/session/endSession';
import { canForkSession, copySession, forkSession } from '@/hooks/session/forkSession';
import { resumeSession } from '@/hooks/session/resumeSession';
import { Modal } from '@/modal/Modal';
import { dismissPendingChat, openPendingChat } from '@/sync/newSession/pendingChats';
import { createWorktree as askForWorktree } from '@/sync/newSession/places/worktrees';
import { SessionStarter, type StartRequest } from '@/sync/newSession/start/sessionStarter';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { cutAfter, listRewindPoints } from '@/sync/ops/rewindPoints';
import { getSessionForkSource } from '@/sync/ops/sessionForkSource';
import type { Session } from '@/sync/records';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { NoAnswerError } from '@/sync/relay/socket/socketClient';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { delay } from '@/utils/async/time';
import { runShell } from './computer/scratch/shell';
import { createWorktree } from './computer/scratch/worktree';
import type { Session as Agent } from './computer/session';
import type { Fault } from './relay/relayTypes';
import { type Local, startLocal } from './startLocal';

// The actions of a session's menu, with a simulated computer that runs real git.
let local: Local;

const held = (id: string) => storage.getState().sessions[id] as Session;
const untilHeld = (id: string, test: (session: Session) => unknown = () => true) =>
    vi.waitFor(() => expect(held(id) && test(held(id))).toBeTruthy(), 5_000);

async function start(path = 'app', harness?: 'codex' | 'kez'): Promise<Agent> {
    const agent = await local.computer.startSession({ path, harness });
    await untilHeld(agent.id, (session) => session.active);
    return agent;
}

/** The agent's next return takes a second. */
function reviveLate(agent: Agent) {
    const revive = agent.revive.bind(agent);
    return vi.spyOn(agent, 'revive').mockImplementationOnce(() => delay(1_000).then(revive));
}

/** Resolves while the agent is still coming back with its computer. `isBack` resolves once it is there. */
async function sleepAndWake(agent: Agent): Promise<{ isBack: Promise<unknown> }> {
    await local.command('machine offline');
    await untilHeld(agent.id, ({ active }) => !active);
    reviveLate(agent);
    const isBack = local.command('machine online');
    await untilHeld(agent.id, ({ expectedSince }) => expectedSince);
    return { isBack };
}

const { now } = Date;
let sleptMs = 0;
/** From now on it is an hour later. The clock does not go back, or an old connection would look alive. */
const sleepPhone = () => {
    sleptMs += 3_600_000;
};

beforeAll(async () => {
    Date.now = () => now() + sleptMs;
    local = await startLocal({ testAccount: true, tempo: 0, seed: 2 });
    setServerUrl(local.relay.url);
    await sync.create(local.testAccount!.credentials);
    await vi.waitFor(() => expect(storage.getState().isDataReady).toBe(true));
    await vi.waitFor(() => expect(storage.getState().machines[local.computer.machine.id]?.active).toBe(true));
});
afterEach(() => {
    local.relay.faults.clear();
    vi.restoreAllMocks();
});
afterAll(async () => {
    sync.close();
    apiSocket.disconnect();
    await local.close();
    Date.now = now;
});

describe('resume', () => {
    const end = async (how: string) => {
        const { id } = await start();
        await local.command(`resume ${how}`);
        await untilHeld(id, (session) => !session.active);
        sessionSetAgentModes(id, { permissionMode: 'plan' });
        return held(id);
    };

    it.each(['same', 'new'])('under the %s id, in the mode that was chosen and with what was typed', async (how) => {
        const session = await end(how);
        storage.getState().updateSessionDraft(session.id, 'And then');
        const resuming = resumeSession(session);
        sessionSetAgentModes(session.id, { permissionMode: 'acceptEdits', effortLevel: 'low' });
        const resumedId = await resuming;
        expect(resumedId === session.id).toBe(how === 'same');
        const modes = { permissionMode: 'acceptEdits', effortLevel: 'low' };
        expect(held(resumedId!)).toMatchObject({ active: true, ...modes, draft: 'And then' });
        await vi.waitFor(async () =>
            expect(await local.computer.sessions.get(resumedId!)!.record.metadata()).toMatchObject(modes),
        );
        if (how === 'new') expect(held(session.id).draft).toBeNull();
    });

    describe('starts no second agent', () => {
        /** The agent starts at once, but its record and its first sign of life reach the relay late. */
        const tellLate = ({ record }: Agent) => {
            const [write, tell] = [record.updateMetadata.bind(record), record.setActivity.bind(record)];
            vi.spyOn(record, 'updateMetadata').mockImplementationOnce((change) => delay(500).then(() => write(change)));
            vi.spyOn(record, 'setActivity').mockImplementation((...told) => {
                setTimeout(() => tell(...told), 1_000);
            });
        };
        /** The next call reaches the computer, but fails here. */
        const askInVain = (error: Error) => {
            const ask = apiSocket.machineRPC.bind(apiSocket);
            vi.spyOn(apiSocket, 'machineRPC').mockImplementationOnce(async (...call) => {
                void ask(...call);
                throw error;
            });
        };
        const wake = async (agent: Agent) => {
            await local.command('machine offline');
            await untilHeld(agent.id, (session) => !session.active);
            tellLate(agent);
            void local.command('machine online');
            await vi.waitFor(() => expect(storage.getState().machines[local.computer.machine.id]?.active).toBe(true));
        };

        it.each<[string, number, (agent: Agent) => Promise<unknown>]>([
            [
                'after a hasty second press',
                1,
                async (agent) => {
                    tellLate(agent);
                    await resumeSession(held(agent.id));
                },
            ],
            [
                'after an answer that was lost, which is no failure',
                1,
                async (agent) => {
                    tellLate(agent);
                    askInVain(new NoAnswerError('The computer did not respond'));
                    expect(await resumeSession(held(agent.id))).toBe(agent.id);
                },
            ],
            [
                'after an answer that could not be read',
                1,
                async (agent) => {
                    tellLate(agent);
                    askInVain(new Error('Unreadable'));
                    await expect(resumeSession(held(agent.id))).rejects.toThrow('Unreadable');
                },
            ],
            [
                'where the computer has resumed it while the phone slept',
                0,
                async (agent) => {
                    apiSocket.disconnect();
                    await agent.revive();
                    apiSocket.connect();
                },
            ],
            [
                'where another phone asks for it at the same moment',
                0,
                async (agent) => {
                    await untilHeld(agent.id, ({ metadata }) => metadata?.permissionMode === 'plan');
                    const write = apiSocket.emitWithAck.bind(apiSocket);
                    vi.spyOn(apiSocket, 'emitWithAck').mockImplementationOnce(async (...event) => {
                        await agent.record.updateMetadata(() => {});
                        tellLate(agent);
                        void agent.revive();
                        return write(...event);
                    });
                },
            ],
            [
                'on a laptop that has just woken',
                0,
                async (agent) => {
                    await agent.revive();
                    await untilHeld(agent.id, (session) => session.active);
                    await wake(agent);
                },
            ],
        ])('%s', async (_, expected, prepare) => {
            const { id } = await end('same');
            const call = vi.spyOn(apiSocket, 'rpcCall');
            await prepare(local.computer.sessions.get(id)!);
            expect(await resumeSession(held(id))).toBe(id);
            expect(held(id).active).toBe(true);
            const resumes = call.mock.calls.filter(([method]) => method.endsWith(':resume-jorvi-session'));
            expect(resumes).toHaveLength(expected);
        });

        it.each([
            ['', false],
            [', also while that is still coming back with its laptop', true],
        ])('where a terminal has resumed it under a new id, and takes the draft there%s', async (_, isComing) => {
            const session = await end('same');
            storage.getState().updateSessionDraft(session.id, 'And then');
            const copy = await local.computer.startSession({ conversationId: session.metadata!.claudeSessionId });
            await untilHeld(copy.id, ({ active }) => active);
            const coming = isComing ? await sleepAndWake(copy) : null;
            expect(await resumeSession(session)).toBe(copy.id);
            expect([held(session.id).draft, held(copy.id).draft]).toEqual([null, 'And then']);
            expect(held(session.id).active).toBe(false);
            await coming?.isBack;
        });
    });

    it('tells what the computer or the phone has against it', async () => {
        const session = await end('error');
        await expect(resumeSession(session)).rejects.toThrow('could not find its conversation');
        const tooOld = { ...session, permissionMode: 'auto', metadata: { ...session.metadata!, version: '0.9.0' } };
        await expect(resumeSession(tooOld)).rejects.toMatchObject({ name: 'RetryableError', message: /v0\.9\.0/ });
    });
});

it('a worktree that is long in the making has the line looked at, which may be dead', async () => {
    const { machine, scratch } = local.computer;
    const look = vi.spyOn(apiSocket, 'heardAllWithin');
    local.relay.faults.set({ kind: 'delay', at: `${machine.id}:bash`, ms: 3_500, times: 1 });
    expect(await askForWorktree(machine.id, scratch.inside('app'))).toMatchObject({ success: true });
    expect(look).toHaveBeenCalled();
});

describe('copies', () => {
    const textsOf = async (id: string) => {
        const transcript = await local.computer.sessions.get(id)!.record.readTranscript();
        return transcript.flatMap(({ record }) =>
            record.role === 'user' ? [(record.content as { text: string }).text] : [],
        );
    };

    it.each(['claude', 'codex'] as const)('of a %s session, whole and up to a turn', async (harness) => {
        const agent = await start('app', harness === 'codex' ? harness : undefined);
        for (const text of ['One', 'Two', 'Three']) {
            await agent.record.append([{ role: 'user', content: { type: 'text', text }, meta: {} }]);
        }
        const source = getSessionForkSource(held(agent.id))!;
        const { points } = await listRewindPoints(source);
        expect(points.map(({ text }) => text)).toEqual(['Three', 'Two', 'One']);
        const cut = await copySession(source, cutAfter(source, points[1]!.id));
        await vi.waitFor(async () => expect(await textsOf(cut)).toEqual(['One', 'Two']));
        const whole = await forkSession(held(agent.id));
        await vi.waitFor(async () => expect(await textsOf(whole)).toEqual(['One', 'Two', 'Three']));
    });

    it('work in what is chosen in their source, from the first message on', async () => {
        const { id } = await start('app', 'codex');
        const modes = { permissionMode: 'read-only', modelMode: 'gpt-5.6-luna', effortLevel: 'low' };
        sessionSetAgentModes(id, modes);
        const copyId = await forkSession(held(id));
        expect(held(copyId)).toMatchObject({ ...modes, metadata: modes });
    });

    it('are on offer only where the computer can make them', async () => {
        const { id } = await start();
        const state = storage.getState();
        const offline = { ...state, machines: {} };
        const switchedOff = { ...state, settings: { ...state.settings, expResumeSession: false } };
        expect([state, offline, switchedOff].map((seen) => canForkSession(seen, held(id)))).toEqual([
            true,
            false,
            false,
        ]);
        expect(canForkSession(state, held((await start('app', 'kez')).id))).toBe(false);
    });
});

describe('archive', () => {
    // The phone has been connected for a while.
    beforeEach(async () => {
        await apiSocket.connectedWithin(5_000);
        storage.setState({ socketLastConnectedAt: 0 });
    });

    /** Nobody has heard of the agent for a while. */
    const beSilent = async (agent: Agent) => {
        await untilHeld(agent.id, ({ active }) => !active);
        const { sessions } = storage.getState();
        storage.setState({
            sessions: { ...sessions, [agent.id]: { ...held(agent.id), silentSince: Date.now() - 12_000 } },
        });
    };

    const isMarked = (id: string) => storage.getState().archivingSessionIds.has(id);
    const startInWorktree = async (name: string) => {
        const { scratch } = local.computer;
        return start(await createWorktree(scratch, scratch.inside('app'), name));
    };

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
        const { id, path } = await startInWorktree(`w-${name.length}`);
        vi.spyOn(Modal, 'confirm').mockImplementation(async () => {
            expect([isMarked(id), held(id).active]).toEqual([true, true]);
            meanwhile(path);
            return agrees;
        });
        await archiveSession(held(id));
        expect(existsSync(path)).toBe(stays);
        await untilHeld(id, (session) => !session.active);
    });

    it('a worktree with changes, or with another agent in it, is not even asked about', async () => {
        const ask = vi.spyOn(Modal, 'confirm');
        const first = await startInWorktree('shared');
        const second = await start(first.path);
        await archiveSession(held(first.id));
        writeFileSync(join(second.path, 'new.txt'), '');
        await archiveSession(held(second.id));
        expect(ask).not.toHaveBeenCalled();
        expect(existsSync(first.path)).toBe(true);
    });

    it.each([
        ['in a folder inside', (path: string) => join(path, 'src')],
        ['through a link', (path: string) => path.replace('/app/', '/linked/')],
        ['by a path of Windows', (path: string) => `C:${path.replaceAll('/', '\\')}`],
    ])('a worktree in which another agent works %s stays', async (how, pathOf) => {
        const { scratch } = local.computer;
        if (!existsSync(scratch.inside('linked'))) symlinkSync(scratch.inside('app'), scratch.inside('linked'));
        const { id, path } = await startInWorktree(how.replaceAll(' ', '-'));
        const other = await start(path);
        await other.record.updateMetadata((metadata) => {
            metadata.path = pathOf(path);
        });
        await untilHeld(other.id, ({ metadata }) => metadata?.path === pathOf(path));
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
                local.relay.faults.set({ kind: 'status', at: '/v1/sessions', status: 'refused' });
                setTimeout(() => {
                    local.relay.faults.clear();
                    apiSocket.connect();
                }, lineMs);
            }
            if (sleeps) sleepPhone();
            if (!sleeps) await untilHeld(id, ({ thinking }) => thinking);
            return true;
        });
        const onAfterArchive = vi.fn();
        await archiveSession(held(id), { onAfterArchive });
        expect(ask.mock.calls.map(([title]) => title)).toEqual(['Delete Worktree?', 'Archive Session']);
        expect([existsSync(path), agent.running, isMarked(id), onAfterArchive.mock.calls]).toEqual([
            true,
            true,
            false,
            [],
        ]);
    });

    const startTask = (place: Partial<StartRequest>) => {
        const starter = new SessionStarter({ alert: vi.fn(), confirmNewFolder: vi.fn(), showPhase: vi.fn() });
        const task = { selectedMachineId: local.computer.machine.id, agentType: 'claude', input: 'Go on' };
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
        const call = apiSocket.machineRPC.bind(apiSocket);
        let answer = () => {};
        const isAnswered = new Promise<void>((resolve) => {
            answer = resolve;
        });
        vi.spyOn(apiSocket, 'machineRPC').mockImplementation(async (...asked) => {
            if (asked[1] === 'spawn-jorvi-session') await isAnswered;
            return call(...asked);
        });
        const begun = begin(agent);
        await archiveSession(held(agent.id));
        answer();
        await begun;
        expect([ask.mock.calls, existsSync(agent.path)]).toEqual([[], true]);
    });

    /** The next agent that the computer starts runs before it has told of it. */
    const holdAnswer = () => {
        const before = new Set(local.computer.sessions.keys());
        const made = () => [...local.computer.sessions.values()].filter(({ id }) => !before.has(id));
        const call = apiSocket.machineRPC.bind(apiSocket);
        let tell = () => {};
        const isTold = new Promise<void>((resolve) => {
            tell = resolve;
        });
        vi.spyOn(apiSocket, 'machineRPC').mockImplementation(async (...asked) => {
            const answer = await call(...asked);
            if (asked[1] === 'spawn-jorvi-session') await isTold;
            return answer;
        });
        const find = async () => {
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
        expect([await task, answer.made().filter((other) => other !== agent)]).toEqual([false, []]);
        await vi.waitFor(() => expect(agent.running).toBe(false));
    });

    it('a task goes on whose session is not ended after all', async () => {
        const answer = holdAnswer();
        const task = startTask({ selectedPath: '~/app' });
        const agent = await answer.agent;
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
        await expect(Promise.race([archived, delay(3_000).then(() => 'waits')])).resolves.toBeUndefined();
    });

    it('a worktree goes as a whole with the agent that worked in a folder inside', async () => {
        const { path } = await startInWorktree('whole');
        const inside = await start(join(path, 'src'));
        for (const { id } of [...local.computer.sessions.values()].filter((agent) => agent.path === path)) {
            await archiveSession(held(id));
            await untilHeld(id, ({ metadata }) => metadata?.lifecycleState === 'archived');
        }
        vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
        await archiveSession(held(inside.id));
        expect(existsSync(path)).toBe(false);
    });

    const COMMIT = 'git commit -q --allow-empty -m work';
    it.each([
        ['commits on no branch', `git checkout -q --detach && ${COMMIT}`],
        ['new files that the status hides', 'git config status.showUntrackedFiles no && touch new.txt'],
        ['a submodule', `git -c protocol.file.allow=always submodule -q add "$HOME/app" inner && ${COMMIT}`],
        ['a worktree of its own', `echo in/ >> .gitignore && git add . && ${COMMIT} && git worktree add in/other`],
    ])('a worktree with %s is not offered either', async (name, work) => {
        const ask = vi.spyOn(Modal, 'confirm');
        const { id, path } = await startInWorktree(name.replaceAll(' ', '-'));
        const done = await runShell(local.computer.scratch, `{ ${work}; } >&2 && git status --porcelain`, path);
        expect(done).toMatchObject({ success: true, stdout: '' });
        await archiveSession(held(id));
        expect(ask).not.toHaveBeenCalled();
    });

    it('without an answer of the agent the relay does it, but not for a Kez session that runs', async () => {
        const [plain, kez] = [await start(), await start('app', 'kez')];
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
        agent.die();
        await untilHeld(agent.id, (session) => !session.active);
        await archiveSession(held(agent.id));
        await untilHeld(agent.id, (session) => session.metadata?.lifecycleState === 'archived');
        expect(await agent.record.metadata()).toMatchObject({ lifecycleState: 'archived', client: { id: 'kez' } });
    });

    it.each([
        ['rests and can be resumed', 'waiting', false],
        ['is at work', 'thinking', true],
        ['waits for leave', 'permission', true],
        ['cannot go on afterwards', 'waiting kez', true],
    ])('asks whether to end a session that %s (%s): %s', async (_, state, asks) => {
        const id = (await local.command(`session ${state}`)).replace('Session ', '');
        await untilHeld(id, ({ active, thinking, agentState }) =>
            state === 'thinking' ? thinking : active && (state !== 'permission' || agentState?.requests),
        );
        const ask = vi.spyOn(Modal, 'confirm').mockImplementation(async () => {
            expect(isMarked(id)).toBe(false);
            return false;
        });
        const onBeforeArchive = vi.fn();
        await archiveSession(held(id), { onBeforeArchive });
        expect([ask.mock.calls.length, onBeforeArchive.mock.calls.length]).toEqual(asks ? [1, 0] : [0, 1]);
        await vi.waitFor(() => expect(local.computer.sessions.get(id)!.running).toBe(asks));
    });

    /** The phone wakes without a connection, and gets one half a second later. */
    const wakePhone = async () => {
        local.relay.faults.set({ kind: 'connection', at: '*', action: 'refuse' });
        local.relay.faults.set({ kind: 'connection', at: '*', action: 'dropWithoutRecovery' });
        await vi.waitFor(() => expect(storage.getState().socketStatus).not.toBe('connected'));
        setTimeout(() => local.relay.faults.clear(), 500);
    };
    const wakeWhileAtWork = async (agent: Agent) => {
        await wakePhone();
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
            const agent = await startInWorktree(`looked-at-${questions.length}-${outcome.length}`);
            const ask = vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
            const look = apiSocket.machineRPC.bind(apiSocket);
            vi.spyOn(apiSocket, 'machineRPC').mockImplementationOnce(async (...call) => {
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
        await untilHeld(agent.id, ({ active }) => active === agent.running);
        vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
        const ended = end(held(agent.id));
        expect(await Promise.race([ended, delay(3_000).then(() => 'waits')])).not.toBe('waits');
    });

    it.each([
        ['"Archive"', archiveSession],
        ['"Stop"', stopSession],
    ])('%s also ends an agent that is only coming back with its computer', async (_, end) => {
        const agent = await start();
        const { isBack } = await sleepAndWake(agent);
        await end(held(agent.id));
        await isBack;
        await vi.waitFor(() => expect(agent.running).toBe(false));
    });

    it.each([
        ['"Archive"', archiveSession],
        ['"Stop"', stopSession],
    ])('%s asks first where the agent that comes back with its computer is at work', async (_, end) => {
        const agent = await startInWorktree(`coming-${end.name}`);
        const tell = agent.record.setActivity.bind(agent.record);
        vi.spyOn(agent.record, 'setActivity').mockImplementation((active) => tell(active, active));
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
        vi.spyOn(apiSocket, 'heardAllWithin').mockImplementation((ms) =>
            delay(Math.min(ms, answers)).then(() => ms > answers),
        );
        await archiveSession(held(id));
        await untilHeld(id, ({ active }) => !active);
    });

    it('also ends a Kez agent that has just started and does not take calls yet', async () => {
        const agent = await start('app', 'kez');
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
            const answer = await ask(...call);
            if (isUnreadable) throw new Error('Unreadable');
            return answer;
        });
        const resumed = resumeSession(held(agent.id));
        if (isUnreadable) await expect(resumed).rejects.toThrow('Unreadable');
        await archiveSession(held(agent.id));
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

        storage.getState().deleteMachine(machine.id);
        await archiveSession(held(id), { onAfterArchive });
        expect(onAfterArchive).toHaveBeenCalledOnce();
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
            if (title !== 'Delete Worktree?') return ask.mock.calls.length === 1;
            agent.record.setActivity(true, true);
            await agent.record.append([{ role: 'user', content: { type: 'text', text: 'Go on' }, meta: {} }]);
            agent.record.setActivity(true, false);
            sleepPhone();
            return false;
        });
        await deleteSession(held(agent.id), () => {});
        expect(ask.mock.calls.map(([title]) => title)).toEqual([
            'Delete Session',
            'Delete Worktree?',
            'Delete Session',
        ]);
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
        expect(await call.mock.results.at(-1)!.value).toEqual({ success: true });
        expect([agent.running, held(agent.id)]).toEqual([false, undefined]);
    });

    it('"Delete" asks once more where an agent turns out to be at work whose first sign of life was still to come', async () => {
        const agent = await start();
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
        local.relay.faults.set({ kind: 'updates', at: 'delete-session', change: 'missing' });
        before(id);
        vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
        await deleteSession(held(id), () => {});
        expect(held(id)).toBeUndefined();
    });

    it('"Delete" also ends and deletes all side chats of the session, but no copy of it', async () => {
        const parent = await start();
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
            if (id !== open.id || asked.indexOf(id) < asked.length - 1) return call(id, ...rest);
            sleptMs += 4_000;
            return Promise.reject(new NoAnswerError('Lost'));
        });
        vi.spyOn(Modal, 'confirm').mockResolvedValue(true);
        await deleteSession(held(parent.id), () => {});
        // An agent may go on without its record, so it is asked to end until it has heard that.
        expect(asked).toEqual([parent.id, open.id, open.id, nested.id]);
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
        await look.mock.results[1]!.value;
        if (stay) expect([chat.running, chat.record.exists]).toEqual([true, true]);
        else await vi.waitFor(() => expect(chat.record.exists).toBe(false), 5_000);
    });

    it('one that somebody else has deleted needs nothing more', async () => {
        const { id } = await start();
        await archiveSession({ ...held(id), id: 'deleted' });
    });
});
