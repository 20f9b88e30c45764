/*
 * Starts sessions with the app's SessionStarter against a relay and a computer in this process,
 * and checks what the user is told, which session opens and what stays on the computer. The
 * starter takes its input from the new-session draft, and its callbacks write to variables of this
 * module. All tests share one computer on which sessions and worktrees pile up, so tests that
 * count compare with a number or list taken beforehand. The draft and the variables are reset
 * before each test, the faults and the spawn behavior after it.
 */
import { existsSync } from 'node:fs';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { listWorktrees } from '@/sync/newSession/places/worktrees';
import { sessionEntries } from '@/sync/newSession/start/sessionEntry';
import { SessionStarter, type StartRequest } from '@/sync/newSession/start/sessionStarter';
import type { StartPhase } from '@/sync/newSession/start/startProgress';
import { sessionDelete } from '@/sync/ops/sessionRemoval';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { createCleanRepository, Repository } from './computer/scratch/repository';
import type { Session } from './computer/session';
import { type Local, startLocal } from './startLocal';

// The app starts sessions with its own engine, on a computer that runs real git.
let local: Local;
let machineId: string;
let app: string;
let agrees = true;
let opened: string[] = [];
let told: string[] = [];
let onPhase: (phase: StartPhase | null) => void = () => {};

/**
 * One starter serves all tests. Its callbacks look up the variables above at each call, so a test
 * may change `agrees` or `onPhase` between two starts, and beforeEach may replace the arrays.
 */
const starter = new SessionStarter({
    alert: (message) => void told.push(message),
    confirmNewFolder: async (directory) => {
        told.push(`Create ${directory}?`);
        return agrees;
    },
    showPhase: (phase) => onPhase(phase),
});
const form = () => useNewSessionDraft.getState();
/**
 * The request is spread last: a test that passes its own `openSession` must fill `opened` itself,
 * or `openedSession` finds nothing.
 */
const begin = (request: Partial<StartRequest> = {}) =>
    starter.start({ openSession: (id) => void opened.push(id), ...request });

const sessions = () => [...local.computer.sessions.values()];
const running = () => sessions().filter((session) => session.running);
const openedSession = () => local.computer.sessions.get(opened.at(-1)!) as Session;

/**
 * The text must be the first record, not just somewhere in the transcript. While there is no
 * record yet, `transcript[0]` is undefined, the expectation throws and waitFor tries again, for up
 * to 5 seconds.
 */
const expectMessage = ({ record }: Session) =>
    vi.waitFor(async () => {
        const transcript = await record.readTranscript();
        expect(transcript[0]?.record.content).toMatchObject({ type: 'text', text: 'What is this?' });
    }, 5_000);

/** Worktrees and branches, as git on the computer knows them. */
async function workingCopies(folder = app): Promise<string[]> {
    // Paths and branch names end up in one list, so a new worktree with a branch of its own adds
    // two entries.
    const worktrees = await listWorktrees(machineId, folder);
    const branches = await new Repository(local.computer.scratch, folder).git('branch', '--format=%(refname:short)');
    return [...worktrees.map(({ path }) => path), ...branches.trim().split('\n')];
}

beforeAll(async () => {
    local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    await local.command('machine kez');
    machineId = local.computer.machine.id;
    app = `${local.computer.scratch.home}/app`;
    // The app must know the address before `sync.create` signs in with the account of this relay.
    setServerUrl(local.relay.url);
    await sync.create(local.testAccount!.credentials);
    await vi.waitFor(() => expect(Object.keys(storage.getState().machines)).toHaveLength(2));
    await vi.waitFor(() => expect(storage.getState().isDataReady).toBe(true));
});
beforeEach(() => {
    opened = [];
    told = [];
    agrees = true;
    onPhase = () => {};
    // The initial state undoes what the last test chose, such as the agent, the session type or
    // the worktree.
    useNewSessionDraft.setState({
        ...useNewSessionDraft.getInitialState(),
        selectedMachineId: machineId,
        selectedPath: '~/app',
        input: 'What is this?',
    });
});
// The relay and the computer outlive each test, so a fault or a slow spawn left over would hit the
// next one.
afterEach(async () => {
    local.relay.faults.clear();
    await local.command('spawn ok');
});
afterAll(async () => {
    sync.close();
    apiSocket.disconnect();
    await local.close();
});

it.each(['claude', 'codex', 'agy', 'kez'])('%s starts, and has the first message', async (agentType) => {
    form().setAgentType(agentType);
    expect([await begin(), told]).toEqual([true, []]);
    const session = openedSession();
    expect([session.harness, session.path, form().input]).toEqual([agentType, app, '']);
    await expectMessage(session);
});

it('a session that opens early gets its message under the eyes of the user', async () => {
    const isOpen = await begin({
        enterSessionEarly: true,
        openSession: (id) => {
            opened.push(id);
            sync.onSessionVisible(id);
        },
    });
    expect([isOpen, sessionEntries.getState(), form().input]).toEqual([true, {}, '']);
    await expectMessage(openedSession());
});

it('a session that a failed start left, and that was deleted since, costs the next start nothing', async () => {
    // Only the first message is refused. After that the spy calls the real method, so the second
    // start can send.
    vi.spyOn(sync, 'sendMessage').mockResolvedValueOnce(false);
    const known = new Set(local.computer.sessions.keys());
    expect(await begin()).toBe(false);
    const left = [...local.computer.sessions.keys()].find((id) => !known.has(id))!;
    expect(await sessionDelete(left)).toMatchObject({ success: true });
    await vi.waitFor(() => expect(storage.getState().sessions[left]).toBeUndefined());
    const pressedAt = Date.now();
    expect([await begin(), told]).toEqual([true, []]);
    // A start that waited in vain for the deleted session would show here as lost time.
    expect(Date.now() - pressedAt).toBeLessThan(5_000);
    await expectMessage(openedSession());
});

describe('places', () => {
    it.each(['claude', 'kez'])('a missing folder, when the user agrees, for %s', async (agentType) => {
        const folder = `${local.computer.scratch.home}/new/${agentType}`;
        form().setAgentType(agentType);
        form().setPath(`~/new/${agentType}`);
        agrees = false;
        expect([await begin(), existsSync(folder)]).toEqual([false, false]);
        agrees = true;
        expect([await begin(), existsSync(folder)]).toEqual([true, true]);
        expect(told).toEqual([`Create ${folder}?`, `Create ${folder}?`]);
    });

    it.each(['codex', 'kez'])('a new worktree for %s, and again the same one', async (agentType) => {
        form().setAgentType(agentType);
        form().setSessionType('worktree');
        const before = await workingCopies();
        expect([await begin(), told]).toEqual([true, []]);
        const { path } = openedSession();
        expect(before).not.toContain(path);
        expect(await workingCopies()).toContain(path);
        // The key of an existing worktree is its path. Two openings with one path show that the
        // second start made no other worktree.
        form().setWorktreeKey(path);
        expect(await begin()).toBe(true);
        expect([openedSession().path, opened.length]).toEqual([path, 2]);
    });

    it('no worktree in a folder that is no repository', async () => {
        const count = sessions().length;
        form().setSessionType('worktree');
        form().setPath('~/notes');
        expect([await begin(), told, sessions().length]).toEqual([false, ['Not a Git repository'], count]);
    });
});

describe('answers of the computer', () => {
    it('"pending" again and again is one session', async () => {
        const count = sessions().length;
        await local.command('spawn pending 5');
        form().setAgentType('kez');
        expect([await begin(), told, sessions().length]).toEqual([true, [], count + 1]);
    });

    it.each(['claude', 'kez'])(
        'a lost answer of %s costs nobody a word, nor makes a second session',
        async (agentType) => {
            const count = sessions().length;
            const copies = (await workingCopies()).length;
            form().setAgentType(agentType);
            form().setSessionType('worktree');
            // One answer is lost, so the starter has to cope with not knowing whether the session
            // exists. Blindly asking for another one would give `count + 2`.
            local.relay.faults.set({ kind: 'lostAnswer', at: 'spawn-jorvi-session', times: 1 });
            expect([await begin(), told, sessions().length]).toEqual([true, [], count + 1]);
            await expectMessage(openedSession());
            // There is one more worktree and one more branch.
            expect(await workingCopies()).toHaveLength(copies + 2);
        },
    );
});

describe('canceled', () => {
    /** Waits for the calls to the computer that a canceled start still makes. */
    async function untilQuiet(calls: MockInstance<typeof apiSocket.machineRPC>): Promise<void> {
        // Each round waits for the calls made so far, then 50 ms for new ones. With three calls,
        // `seen` becomes 3; a fourth one during the wait starts another round, otherwise the loop
        // ends. Without any call it ends at once.
        for (let seen = 0; seen < calls.mock.results.length; ) {
            seen = calls.mock.results.length;
            await Promise.allSettled(calls.mock.results.map(({ value }) => value));
            await new Promise((resolve) => setTimeout(resolve, 50));
        }
    }

    // A folder that is no project of Kez: in a project, Kez would create the worktree itself and keep it.
    let plain: string;
    beforeAll(async () => {
        plain = (await createCleanRepository(local.computer.scratch, 'plain')).path;
    });

    const phases = ['worktree', 'spawning', 'opening'];
    it.each(['claude', 'kez'].flatMap((agentType) => phases.map((phase) => [phase, agentType])))(
        'in the phase "%s", %s leaves nothing behind',
        async (phase, agentType) => {
            // Counts only running sessions: one that was started and then ended may stay in the
            // computer's map.
            const before = { running: running().length, copies: await workingCopies(plain) };
            const calls = vi.spyOn(apiSocket, 'machineRPC');
            form().setAgentType(agentType!);
            form().setPath(plain);
            form().setSessionType('worktree');
            onPhase = (reached) => {
                // The timer lets the starter finish its phase callback before the cancel arrives.
                if (reached === phase) setTimeout(starter.cancel);
            };
            await local.command('spawn slow 0.05');
            expect([await begin(), opened, told]).toEqual([false, [], []]);
            // A late call could still create something after a check that already passed, so the
            // comparison waits until the calls stop.
            await untilQuiet(calls);
            await vi.waitFor(async () => {
                expect({ running: running().length, copies: await workingCopies(plain) }).toEqual(before);
            }, 9_000);
            // The user keeps the text, unlike after a successful start, which empties it.
            expect(form().input).toBe('What is this?');
        },
    );
});
