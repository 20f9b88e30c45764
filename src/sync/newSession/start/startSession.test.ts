/*
 * Runs `SessionStarter` from the form to an opened session against a played computer and a played
 * engine, and checks what was sent, what the user was told and what is left in the form. Spawn,
 * stop and git calls go through `answerCall`, and the played message and mode calls write to the
 * same `calls` list, so one array holds the order of everything. Tests steer a start by changing
 * module variables or engine mocks before or while it runs. Requests for a session outlive a
 * single starter, which is why many tests make a second starter and expect it to go on from the
 * first, and why every test has to end with `completeSpawnRequest`.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { delay } from '@/utils/async/time';
import { type EngineAccess, provideEngine } from '../../engineAccess';
import { sessionSetAgentModes } from '../../ops/agentModes';
import { completeSpawnRequest, releaseSpawnedSession } from '../../ops/spawnRequestId';
import type { Session } from '../../records';
import { apiSocket } from '../../relay/socket/apiSocket';
import { NoAnswerError, NoLineError } from '../../relay/socket/socketClient';
import { loadNewSessionDraft } from '../../storage/persistence';
import { storage } from '../../storage/storage';
import { sampleMachine, sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { useNewSessionDraft } from '../newSessionDraft';
import { retrySessionEntry, sessionEntries } from './sessionEntry';
import { callOffStartOf, SessionStarter, type StartRequest } from './sessionStarter';

// Vitest hoists this call above the imports, so the modules under test get the mock as well. It
// gets its behaviour in `beforeEach`, where it writes to `calls`.
vi.mock('../../ops/agentModes', () => ({ sessionSetAgentModes: vi.fn() }));

// A computer with the command-line daemon and Kez, and the phone around the start, both played.

interface Call {
    /**
     * The name of the remote call, such as "bash" or "stop-session". The names "message" and
     * "modes" are no remote calls; the played engine and the mocked `sessionSetAgentModes` log
     * under them.
     */
    name: string;
    params: object;
}
/**
 * A promise lets a test hold the answer back and act while the computer is still busy.
 * `answerCall` is async, so returning the promise makes the caller wait for it.
 */
type Answer = object | Promise<object>;

/**
 * Entries stand in the order in which the calls were made, and a call is logged even if its answer
 * never comes.
 */
let calls: Call[];
/** The computer's answers to requests for a session, in order. After these it answers with sessions "s1", "s2" … */
let spawnAnswers: (Answer | Error)[];
/**
 * The mocks are shared with the provided engine, so a test that gives one of them another
 * implementation changes what the running start meets.
 */
let engine: {
    ensureSessionReady: ReturnType<typeof vi.fn<(id: string) => Promise<void>>>;
    refreshSessions: ReturnType<typeof vi.fn<() => Promise<void>>>;
};
/**
 * While false, the played `sendMessage` turns messages down: the session exists, but its first
 * message is not out. Many tests use this to leave an attempt half done.
 */
let accepts: boolean;
/** Sessions that a screen of the phone has shown. */
let seen: Set<string>;
/** Whether the relay answers when it is asked for the latest state. */
let hasLine: boolean;
/** Whether the computer answers calls that stop a session. */
let isReachable: boolean;
/**
 * Ids in the order in which `openSession` was called. A test that expects `['s1']` thus also
 * checks that no session opened twice.
 */
let opened: string[];
/**
 * Holds alerts and questions about new folders alike, so an empty list means that the user saw
 * neither.
 */
let told: string[];
let phases: (string | null)[];
let agrees: boolean;
/**
 * Counts only the sessions of unscripted answers. If a test scripts "s9" as the first answer, the
 * next request still gets "s1".
 */
let spawned: number;

/**
 * Tests spread this object to replace a single method, such as the question for a new folder.
 */
const view = {
    alert: (message: string) => void told.push(message),
    confirmNewFolder: async (directory: string) => {
        told.push(`Create ${directory}?`);
        return agrees;
    },
    showPhase: (phase: string | null) => void phases.push(phase),
};

/**
 * Fetches the state anew on each call. A state kept in a variable would not show what a start or a
 * test has changed since.
 */
const form = () => useNewSessionDraft.getState();
// biome-ignore lint/suspicious/noExplicitAny: tests read what was sent as it comes
const requestsOf = (name: string): any[] => calls.filter((call) => call.name === name).map(({ params }) => params);
const sentTexts = () => requestsOf('message').map(({ text }) => text);
/**
 * `request` is spread last, so a test can replace `openSession` too. What a request leaves out,
 * such as the input, comes from the form.
 */
const begin = (starter: SessionStarter, request: Partial<StartRequest> = {}) =>
    starter.start({ openSession: (id) => void opened.push(id), ...request });
/** The user taps the session in a list. */
function look(sessionId: string): void {
    seen.add(sessionId);
    // The played `sendMessage` releases the session in the same way. A start that is still under
    // way has to get its message out despite this release.
    releaseSpawnedSession(sessionId);
}
/**
 * A timer callback runs after the promise callbacks that are already queued, so a start gets as
 * far as it can without further answers. It needs a real `setTimeout`: tests that fake all timers
 * advance the clock instead, and tests that combine a leap in time with this helper fake only
 * `Date`.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** A promise that the test resolves whenever it wants. */
function later<Value>() {
    // The assertion holds because a promise runs its executor at once, so `resolve` is set before
    // the function returns.
    let resolve!: (value: Value) => void;
    const promise = new Promise<Value>((take) => {
        resolve = take;
    });
    return { promise, resolve };
}

/**
 * Logs first and answers afterwards, so that calls that fail or hang are counted too. Scripted
 * answers apply to requests for a session alone.
 */
async function answerCall(name: string, params: object): Promise<object> {
    calls.push({ name, params });
    // Git commands succeed whatever `isReachable` says. If a worktree is not removed in a test,
    // the starter has decided so and no failed call has prevented it.
    if (name === 'bash') return { success: true, stdout: '', stderr: '', exitCode: 0 };
    if (name !== 'spawn-jorvi-session') {
        if (!isReachable) throw new Error('No answer');
        return { success: true };
    }
    // The default is built only when the queue is empty, so `spawned` does not move for scripted
    // answers.
    const answer = spawnAnswers.shift() ?? { type: 'success', sessionId: `s${++spawned}` };
    // Errors are thrown rather than returned, as a call that failed on the way would do. A test
    // that wants a late failure queues a promise that rejects.
    if (answer instanceof Error) throw answer;
    return answer;
}

/** The phone hears of a session that the computer has made. */
const comeUp = async (id: string) => {
    // Adds to the sessions that are there, since several tests have others in storage that must
    // stay visible.
    storage.setState(({ sessions }) => ({ sessions: { ...sessions, [id]: sampleSession({ id }) } }));
};

beforeEach(() => {
    calls = [];
    spawnAnswers = [];
    opened = [];
    told = [];
    phases = [];
    accepts = true;
    isReachable = true;
    hasLine = true;
    seen = new Set();
    agrees = true;
    spawned = 0;
    // By default a session is in storage as soon as it is reported ready. A test that replaces
    // `comeUp` has to put the session there itself if it needs it.
    engine = { ensureSessionReady: vi.fn(comeUp), refreshSessions: vi.fn(async () => {}) };
    // Only what these starts use is played, and the cast hides the rest from the type checker. A
    // start that calls another engine method would find it undefined here.
    provideEngine({
        ...engine,
        // Reads `hasLine` at the time of the call, so a test can cut the line between two presses
        // and restore it.
        bringUpToDate: async () => hasLine,
        wasOpened: (id) => seen.has(id),
        sendMessage: async (sessionId, text, { signal, isCurrent, onAccepted } = {}) => {
            // A start that was canceled or replaced must not write any more, and it says so
            // through `signal` or `isCurrent`. A caller that passes no `isCurrent` is not turned
            // down for it.
            if (!accepts || signal?.aborted || isCurrent?.() === false) return false;
            // Logged only after the checks, so `sentTexts` lists the messages that were accepted
            // and not the attempts.
            calls.push({ name: 'message', params: { sessionId, text } });
            releaseSpawnedSession(sessionId);
            onAccepted?.();
            return true;
        },
    } as Partial<EngineAccess> as EngineAccess);
    vi.mocked(sessionSetAgentModes).mockImplementation((sessionId, modes) => {
        calls.push({ name: 'modes', params: { sessionId, ...modes } });
    });
    // The id of the machine is dropped, so `calls` does not tell m1 from k1. Tests tell the
    // harnesses apart by `agent` in the request.
    vi.spyOn(apiSocket, 'machineRPC').mockImplementation(
        (_id, name, params) => answerCall(name, params as object) as never,
    );
    // Only the session's id is logged, which gives stops by session and by machine the same shape
    // in the expectations.
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation((id, name) => answerCall(name, { sessionId: id }) as never);
    // The second machine is made from the first one's metadata and points to m1 as its sibling, so
    // a form that has m1 selected can start Kez as well. It has one model, one thinking level and
    // one operating mode, so the modes of a Kez request can only be "m", "low" and "ask". Without
    // a model, `planStart` would refuse.
    const metadata = sampleMachine().metadata!;
    const kez = {
        ...metadata,
        machineKind: 'kez',
        siblingMachineId: 'm1',
        capabilities: { newSession: true },
        models: [{ code: 'm', value: 'M', providerId: 'acme', thinkingLevels: ['low'] }],
        operatingModes: [{ code: 'ask', value: 'Auto' }],
    };
    // The stores are shared by all tests of the file, so sessions, messages and the ids of deleted
    // sessions have to be emptied here.
    storage.setState({
        isDataReady: true,
        socketStatus: 'connected',
        sessions: {},
        sessionMessages: {},
        goneSessionIds: new Set(),
        machines: { m1: sampleMachine(), k1: sampleMachine({ id: 'k1', metadata: kez }) },
    });
    // Starts from the initial state so that no choice of an earlier test remains. The spaces
    // around the input are on purpose: `planStart` trims what is sent, so "Mend the login" is the
    // message, while " Mend the login " shows that the form's own text was not touched.
    useNewSessionDraft.setState({
        ...useNewSessionDraft.getInitialState(),
        selectedMachineId: 'm1',
        input: ' Mend the login ',
        permissionMode: 'default',
    });
});
afterEach(() => {
    // Forgets the request that a test has left unfinished. The next test makes the same choices,
    // hence the same signature, and would otherwise go on in a session of the test before.
    completeSpawnRequest();
    vi.useRealTimers();
    vi.restoreAllMocks();
});

describe('from the form to a session', () => {
    it('the computer is asked, the first message goes out, the session opens', async () => {
        expect(await begin(new SessionStarter(view))).toBe(true);
        // The draft names no folder, so `planStart` takes "~" and resolves it against the
        // computer's home folder. The request for Claude carries neither a permission mode nor a
        // request id; the mode follows in a call of its own.
        expect(requestsOf('spawn-jorvi-session')).toEqual([
            {
                type: 'spawn-in-directory',
                directory: '/home/ada',
                approvedNewDirectoryCreation: false,
                agent: 'claude',
                modelMode: 'claude-opus-5',
                effortLevel: 'medium',
            },
        ]);
        // The modes have to arrive before the message, or the agent would begin its first task
        // with others. Comparing the whole rest of the list also shows that nothing else was
        // called, such as git.
        expect(calls.slice(1)).toEqual([
            {
                name: 'modes',
                params: {
                    sessionId: 's1',
                    permissionMode: 'default',
                    modelMode: 'claude-opus-5',
                    effortLevel: 'medium',
                },
            },
            { name: 'message', params: { sessionId: 's1', text: 'Mend the login' } },
        ]);
        expect([opened, told, form().input]).toEqual([['s1'], [], '']);
        // The closing null tells the view that no step is under way, which frees the button again.
        expect(phases).toEqual(['spawning', 'opening', null]);
    });

    it('Codex is told the mode "default", and Kez all modes with the request alone', async () => {
        form().setAgentType('codex');
        await begin(new SessionStarter(view));
        expect(requestsOf('spawn-jorvi-session')[0]).toMatchObject({ agent: 'codex', permissionMode: 'default' });
        form().setAgentType('kez');
        await begin(new SessionStarter(view));
        const modes = { permissionMode: 'ask', providerId: 'acme', modelId: 'm', effort: 'low' };
        expect(requestsOf('spawn-jorvi-session')[1]).toMatchObject({ agent: 'kez', ...modes });
        // The one call is from the Codex start. Kez has its modes in the request already, so a
        // second call would only repeat them.
        expect(requestsOf('modes')).toHaveLength(1);
    });

    it('words given in place of the form leave the form alone, and so do words typed meanwhile', async () => {
        // An empty text counts as given, so it replaces the form's words instead of falling back
        // to them. With no words there is no message to send.
        await begin(new SessionStarter(view), { input: '' });
        expect([sentTexts(), form().input]).toEqual([[], ' Mend the login ']);
        // Typed after the press, while the session comes up. The start has to send the words it
        // took at the press and must clear only those, so "Next" stays.
        engine.ensureSessionReady.mockImplementation(async () => form().setInput('Next'));
        await begin(new SessionStarter(view));
        expect([sentTexts(), form().input]).toEqual([['Mend the login'], 'Next']);
    });

    it('a second start waits for nobody', async () => {
        const starter = new SessionStarter(view);
        // Not awaited, so that the next call meets a start under way. The same starter turns a
        // second start down at once, whereas a second starter with the same words joins the first,
        // as tests further down show.
        const first = begin(starter);
        expect(await begin(starter)).toBe(false);
        expect(await first).toBe(true);
        expect(opened).toEqual(['s1']);
    });

    // The last column lists `approvedNewDirectoryCreation` for each request in turn. Consent leads
    // to a second request with true; a refusal ends the start after the first, without an alert.
    it.each([
        ['agrees', true, [false, true]],
        ['declines', false, [false]],
    ])('a user who %s to a new folder', async (_, isAgreed, approvals) => {
        agrees = isAgreed;
        spawnAnswers = [{ type: 'requestToApproveDirectoryCreation', directory: '/new' }];
        expect(await begin(new SessionStarter(view))).toBe(isAgreed);
        expect(told).toEqual(['Create /new?']);
        expect(requestsOf('spawn-jorvi-session').map((request) => request.approvedNewDirectoryCreation)).toEqual(
            approvals,
        );
    });
});

describe('a computer that is still making the session', () => {
    // Twelve times "pending" still ends well, because the thirteenth request gets the default
    // answer. With thirteen the start gives up and tells the user.
    it.each([
        [12, true, []],
        [13, false, ['The session is not ready yet. “Send” tries again.']],
    ])('answers "pending" %s times', async (times, hasOpened, alerts) => {
        vi.useFakeTimers();
        form().setAgentType('kez');
        // The computer asks for a minute between requests, but the starter waits less. With full
        // minutes only two requests would be out after 119,999 ms, at 0 and 60,000; the test
        // expects twelve, and the thirteenth at 120,000.
        spawnAnswers = Array.from({ length: times }, () => ({ type: 'pending', retryAfterMs: 60_000 }));
        const start = begin(new SessionStarter(view));
        await vi.advanceTimersByTimeAsync(119_999);
        expect(requestsOf('spawn-jorvi-session')).toHaveLength(12);
        await vi.advanceTimersByTimeAsync(1);
        expect(await start).toBe(hasOpened);
        const ids = requestsOf('spawn-jorvi-session').map(({ clientRequestId }) => clientRequestId);
        // Thirteen requests, one distinct id. The id is what lets Kez see that they all mean the
        // same session; new ids could make thirteen.
        expect([ids.length, new Set(ids).size]).toEqual([13, 1]);
        expect(told).toEqual(alerts);
        if (hasOpened) return;
        // Another starter with unchanged choices has to use the old id even after the first gave
        // up, because Kez may have finished that session in the meantime.
        expect(await begin(new SessionStarter(view))).toBe(true);
        expect(requestsOf('spawn-jorvi-session').at(-1)?.clientRequestId).toBe(ids[0]);
    });
});

describe('trying again', () => {
    it('the same choices go on in the same session, others stop it', async () => {
        accepts = false;
        const starter = new SessionStarter(view);
        expect(await begin(starter)).toBe(false);
        expect(await begin(starter)).toBe(false);
        // Two presses, one request: the second goes on in s1, which only lacks its message. The
        // words stay in the form, spaces included, until a message is accepted.
        expect([requestsOf('spawn-jorvi-session').length, form().input]).toEqual([1, ' Mend the login ']);

        accepts = true;
        // The model is part of the signature that `planStart` builds, so this press is a different
        // start and the session of the first is no longer wanted.
        form().setModelMode('claude-sonnet-5');
        expect(await begin(starter)).toBe(true);
        // The start does not wait for the old session to be stopped, so the stop may still be on
        // its way when `begin` resolves.
        await settled();
        expect([requestsOf('stop-session'), opened]).toEqual([[{ sessionId: 's1' }], ['s2']]);
    });

    // An archived or deleted session is noticed before anybody waits for it, so the next press
    // makes s2 at once. One that never shows up costs that press, and the press after it makes
    // another.
    it.each([
        ['archived', ['s2']],
        ['deleted', ['s2']],
        ['never listed', []],
    ])('a session that was %s since is not waited for again and again', async (fate, openedNext) => {
        accepts = false;
        const starter = new SessionStarter(view);
        await begin(starter);
        accepts = true;
        if (fate === 'archived') {
            const metadata = sampleMetadata({ lifecycleState: 'archived' });
            storage.setState({ sessions: { s1: sampleSession({ metadata }) } });
        } else if (fate === 'deleted') {
            storage.getState().removeSession('s1');
            // Waiting for s1 would fail here, so the test passes only if the starter leaves the
            // deleted session alone.
            engine.ensureSessionReady.mockImplementation(async (id) => {
                if (id === 's1') throw new Error('Not there');
                await comeUp(id);
            });
        } else {
            // Rejects once, for the second attempt. No second session has been made by then, so
            // the third attempt gets "s2".
            engine.ensureSessionReady.mockRejectedValueOnce(new Error('Not there'));
        }
        const next = begin(starter);
        // Whoever clears away what the first attempt has left does not mean the second.
        callOffStartOf('s1');
        await next;
        expect(opened).toEqual(openedNext);
        await begin(starter);
        // The other two fates have already used up "s2" for the second attempt, so their third
        // opens "s3".
        expect(opened.at(-1)).toBe(openedNext.length === 0 ? 's2' : 's3');
    });

    it.each([
        ['the computer makes the session', 'claude'],
        ['the computer makes the session', 'kez'],
        ['the session comes up', 'claude'],
    ])('somebody who leaves while %s (%s) and sends the same again finds it begun once', async (moment, agentType) => {
        form().setAgentType(agentType);
        const [answer, ready] = [later<object>(), later<void>()];
        // Only one of the two gates is used in each case. Resolving both further down does no
        // harm, since nobody waits for the other.
        if (moment === 'the session comes up') engine.ensureSessionReady.mockImplementationOnce(() => ready.promise);
        else spawnAnswers = [answer.promise];
        // The screen that was left must not navigate any more. "left" is missing from the expected
        // list because the second start takes over the opening.
        const first = begin(new SessionStarter(view), { openSession: () => void opened.push('left') });
        await settled();
        // The form is emptied and the words typed again without their spaces. The trimmed text and
        // the choices are the same, so this counts as the same task.
        for (const typed of ['', 'Mend the login']) form().setInput(typed);
        const second = begin(new SessionStarter(view));
        answer.resolve({ type: 'success', sessionId: 's1' });
        ready.resolve();
        expect([await first, await second]).toEqual([true, true]);
        expect([sentTexts(), opened, told, form().input]).toEqual([['Mend the login'], ['s1'], [], '']);
        expect(requestsOf('spawn-jorvi-session')).toHaveLength(1);
    });

    it('with other choices the same words take the place of the first', async () => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        form().setPath('~/other');
        // The second start is awaited first, and the first resolves with false although the
        // computer has not answered it yet. A replaced start must not wait for an answer that
        // nobody needs.
        expect([await begin(new SessionStarter(view)), await first]).toEqual([true, false]);
        answer.resolve({ type: 'success', sessionId: 's9' });
        await settled();
        // s9 arrives for a start that has been replaced, so it is stopped, or it would stay behind
        // without a task.
        expect([opened, requestsOf('stop-session')]).toEqual([['s1'], [{ sessionId: 's9' }]]);
        expect(requestsOf('message')).toEqual([{ sessionId: 's1', text: 'Mend the login' }]);
    });

    it.each<[string, string, object | Error]>([
        ['a new folder was agreed to', 'claude', { type: 'requestToApproveDirectoryCreation', directory: '/new' }],
        ['Kez refused', 'kez', { type: 'error', errorMessage: 'Full' }],
        ['no answer came', 'claude', new Error('Too late')],
    ])('after %s, one session is made, however late its agent shows', async (_, agentType, answer) => {
        vi.useFakeTimers();
        form().setAgentType(agentType);
        spawnAnswers = [answer, { type: 'success', sessionId: 's1' }];
        // The relay lists the session by the time that the app looks for it.
        storage.getState().applySessions([sampleSession({ id: 's1', active: false })]);
        const starter = new SessionStarter(view);
        // Agreement to the folder needs one press, since the start itself asks again. The refusal
        // and the failed call end the first press, so a second one follows. Either way two
        // requests go out and one session opens.
        const start = begin(starter).then((hasOpened) => hasOpened || begin(starter));
        await vi.advanceTimersByTimeAsync(20_000);
        expect([await start, opened, requestsOf('spawn-jorvi-session').length]).toEqual([true, ['s1'], 2]);
    });

    it('the session waits for the phone to be online again', async () => {
        storage.setState({ socketStatus: 'disconnected' });
        // Both failures hit while the phone is offline. They say nothing against the session, so
        // all three presses use s1 and none of them stops it.
        engine.ensureSessionReady.mockRejectedValueOnce(new Error('Offline')).mockRejectedValueOnce(new Error('Still'));
        const starter = new SessionStarter(view);
        expect([await begin(starter), await begin(starter), await begin(starter)]).toEqual([false, false, true]);
        expect([opened, requestsOf('stop-session'), told]).toEqual([['s1'], [], ['Offline', 'Still']]);
    });

    it('goes on in the same new worktree where Kez may have begun, and leaves none where nothing began', async () => {
        form().setAgentType('kez');
        form().setSessionType('worktree');
        const added = () => requestsOf('bash').filter(({ command }) => String(command).includes('worktree add'));
        const removed = () => requestsOf('bash').filter(({ command }) => String(command).includes('worktree remove'));
        // The first failure leaves open whether Kez has begun, so the worktree and the request are
        // kept. The second is a clear refusal, after which nothing can be running in the worktree
        // and it is removed.
        spawnAnswers = [new Error('The computer did not respond'), { type: 'error', errorMessage: 'Full' }];
        const starter = new SessionStarter(view);
        await begin(starter);
        await begin(starter);
        await settled();
        expect([added().length, removed().length, told]).toEqual([1, 1, ['The computer did not respond', 'Full']]);
        const [first, second] = requestsOf('spawn-jorvi-session');
        // The whole request is the same, folder and id included. Another folder under the old id
        // would ask Kez for something else than what it may have begun.
        expect(second).toEqual(first);
        await begin(starter);
        // The worktree was removed after the refusal, so the third press has to make a second one.
        expect([added().length, opened]).toEqual([2, ['s1']]);
        expect(phases.slice(-4)).toEqual(['worktree', 'spawning', 'opening', null]);
    });
});

it('a new worktree whose line went before its agent could be asked for gets that agent with the next press', async () => {
    form().setSessionType('worktree');
    // Without a line the request never reached the computer, so no agent can be running. The
    // worktree is there all the same and is worth keeping for the next press.
    spawnAnswers = [new NoLineError('No line')];
    const starter = new SessionStarter(view);
    expect([await begin(starter), await begin(starter), told]).toEqual([false, true, ['No line']]);
    // Gives "add" or "remove", and undefined for other git commands, which the filter drops. The
    // single "add" shows that the worktree was neither removed nor made twice.
    const git = requestsOf('bash').map(({ command }) => /worktree (add|remove)/.exec(command)?.[1]);
    expect(git.filter(Boolean)).toEqual(['add']);
    const [first, second] = requestsOf('spawn-jorvi-session');
    expect(second).toEqual(first);
});

describe('an answer that was lost on the way', () => {
    const lost = () => new NoAnswerError('The computer did not respond');
    // The clock is fixed so that the creation times of the listed sessions can be compared with
    // the moment of the press.
    const press = Date.parse('2026-01-02T08:00:00Z');
    const listed = (id: string, fields: Partial<Session> = {}) =>
        sampleSession({ id, createdAt: press + 500, ...fields });
    // Plays what the relay lists at the next refresh. Called without sessions, it leaves the phone
    // with nothing new to find.
    const list = (...sessions: Session[]) =>
        engine.refreshSessions.mockImplementation(async () => storage.getState().applySessions(sessions));
    beforeEach(() => {
        vi.useFakeTimers();
        vi.setSystemTime(press);
        // The phone knew this session before the press, so it can never be the one that the lost
        // answer was about.
        storage.getState().applySessions([sampleSession({ id: 'earlier' })]);
        form().setPath('~/app');
    });

    const pending = { type: 'pending', retryAfterMs: 500 };
    // Kez can be asked again after a lost answer, since the same id leads to the same session.
    // Each case takes three requests: two scripted answers and then the default success.
    it.each([
        ['', [lost(), pending]],
        [', also where the line went while it made the session', [pending, new NoLineError('No line')]],
    ])('Kez is asked again under the same id%s', async (_, answers) => {
        form().setAgentType('kez');
        spawnAnswers = answers;
        const start = begin(new SessionStarter(view));
        await vi.advanceTimersByTimeAsync(1_000);
        expect([await start, told, sentTexts()]).toEqual([true, [], ['Mend the login']]);
        const ids = requestsOf('spawn-jorvi-session').map(({ clientRequestId }) => clientRequestId);
        expect([ids.length, new Set(ids).size]).toEqual([3, 1]);
    });

    const elsewhere = sampleMetadata({ path: '/home/ada/other' });
    // A session is taken for the lost one only if it is the sole candidate. Each row that fails
    // breaks one condition: a second candidate, another folder, another agent, creation ten
    // minutes before the press, or an agent already at work. A wrong guess would send the task
    // into somebody else's session.
    it.each<[string, Session[], boolean]>([
        ['the new one', [listed('s7')], true],
        ['the new one beside others', [listed('s7'), listed('s8', { metadata: elsewhere })], true],
        ['two that may be it', [listed('s7'), listed('s8')], false],
        ['one in another folder', [listed('s7', { metadata: elsewhere })], false],
        ['one of another agent', [listed('s7', { metadata: sampleMetadata({ flavor: 'codex' }) })], false],
        ['one that was made long before', [listed('s7', { createdAt: press - 600_000 })], false],
        ['one that is at work', [listed('s7', { thinking: true })], false],
    ])('among the sessions there is %s', async (_, sessions, isFound) => {
        spawnAnswers = [lost()];
        list();
        const start = begin(new SessionStarter(view));
        // Nothing is listed for the first 20 seconds, so the start has to go on looking beyond the
        // first refresh.
        await vi.advanceTimersByTimeAsync(20_000);
        list(...sessions);
        await vi.advanceTimersByTimeAsync(12_000);
        expect([await start, opened]).toEqual(isFound ? [true, ['s7']] : [false, []]);
        // If no session fits, the user reads the error of the lost call itself, and no message
        // goes out.
        expect([told, sentTexts()]).toEqual(
            isFound ? [[], ['Mend the login']] : [['The computer did not respond'], []],
        );
        // The request for Claude has no id to recognise it by, so asking again could make a second
        // session. One request is all that may go out.
        expect([requestsOf('spawn-jorvi-session').length, form().input]).toEqual([
            1,
            isFound ? '' : ' Mend the login ',
        ]);
    });

    it('finds an agent that comes up only after the computer was given up', async () => {
        spawnAnswers = [delay(50_000).then(() => Promise.reject(lost()))];
        list();
        const start = begin(new SessionStarter(view));
        await vi.advanceTimersByTimeAsync(55_000);
        // Created 55 seconds after the press, but only 5 after the call failed at 50. The search
        // must therefore not measure from the press alone.
        list(listed('s7', { createdAt: press + 55_000 }));
        await vi.advanceTimersByTimeAsync(10_000);
        expect([await start, opened, sentTexts(), told]).toEqual([true, ['s7'], ['Mend the login'], []]);
    });

    it('that of a chat is not taken for it', async () => {
        spawnAnswers = [lost(), { type: 'success', sessionId: 's2' }];
        list();
        const first = begin(new SessionStarter(view));
        await vi.advanceTimersByTimeAsync(100);
        list(listed('s2'));
        // Holds the chat back after its answer, so that s2 is listed and looks like a match for
        // the task while it already belongs to the chat.
        const ready = later<void>();
        engine.ensureSessionReady.mockImplementation(() => ready.promise);
        const chat = begin(new SessionStarter(view, 'chat'), { input: '' });
        await vi.advanceTimersByTimeAsync(5_000);
        ready.resolve();
        expect(await chat).toBe(true);
        await vi.advanceTimersByTimeAsync(40_000);
        // The task fails rather than write into the chat's session, and it does not stop that
        // session either.
        expect([await first, opened, requestsOf('stop-session')]).toEqual([false, ['s2'], []]);
        expect([sentTexts(), told.length]).toEqual([[], 1]);
    });

    it.each([0, 12_000])(
        'is looked for once more when somebody uses a phone that has slept, and finds its line after %s ms',
        async (ms) => {
            spawnAnswers = [lost()];
            list();
            const { setAppState } = (globalThis as unknown as { ombrixTest: { setAppState(state: string): void } })
                .ombrixTest;
            setAppState('background');
            const start = begin(new SessionStarter(view));
            await vi.advanceTimersByTimeAsync(1_000);
            // Moves the clock by three hours without running any timers, as on a phone that was
            // suspended.
            vi.setSystemTime(press + 3 * 3_600_000);
            await vi.advanceTimersByTimeAsync(60_000);
            // Nobody looks at the phone yet, so the search must not be given up on account of the
            // time that was slept through.
            expect(told).toEqual([]);
            // The refresh itself takes 0 or 12,000 ms, like a line that has to be set up again
            // first. The last look has to wait for it.
            engine.refreshSessions.mockImplementation(async () => {
                await delay(ms);
                storage.getState().applySessions([listed('s7')]);
            });
            setAppState('active');
            await vi.advanceTimersByTimeAsync(ms);
            expect([await start, opened, told]).toEqual([true, ['s7'], []]);
        },
    );
});

describe('a session of an earlier attempt that somebody has used since', () => {
    // Each entry does to s1 what another person could have done. The functions refer to `hold`,
    // which is declared below; that works because they run only inside the tests.
    const use: Record<string, () => void> = {
        'was archived': () => hold({ metadata: sampleMetadata({ lifecycleState: 'archived' }) }),
        works: () => hold({ thinking: true }),
        'was written to': () => {
            hold({});
            // The user's text is what marks the session as used. The session is stored first,
            // since messages alone do not make it known.
            const messages = [{ kind: 'agent-event' }, { kind: 'user-text' }];
            storage.setState({ sessionMessages: { s1: { messages } } } as never);
        },
    };
    const hold = (fields: Partial<Session>) =>
        storage.getState().applySessions([sampleSession({ id: 's1', ...fields })]);

    it.each(Object.keys(use))('it %s: neither the same choices go on in it, nor do others stop it', async (fate) => {
        // Round one repeats the same choices, round two changes the effort. Reusing the session
        // would add a task to somebody's work, and stopping it would end that work, so both rounds
        // must leave s1 alone.
        for (const choose of [() => {}, () => form().setEffortLevel('high')]) {
            // `beforeEach` does not run between the rounds, so the request, the counters and the
            // stored sessions are reset by hand.
            completeSpawnRequest();
            [spawned, accepts, opened, calls] = [0, false, [], []];
            storage.setState({ sessions: {} });
            const starter = new SessionStarter(view);
            await begin(starter);
            accepts = true;
            use[fate]!();
            choose();
            expect(await begin(starter)).toBe(true);
            await settled();
            expect([opened, requestsOf('stop-session')]).toEqual([['s2'], []]);
            expect(requestsOf('message')).toEqual([{ sessionId: 's2', text: 'Mend the login' }]);
            // The successful start has emptied the form, and the second round needs words to send.
            form().setInput('Mend the login');
        }
    });

    it('Kez gives it under the old id, and is asked once more under another one', async () => {
        form().setAgentType('kez');
        // The failed call keeps the id. Kez therefore returns s1 for it, which somebody has used
        // by then, and only a new id can lead to another session.
        spawnAnswers = [
            new Error('Too late'),
            { type: 'success', sessionId: 's1' },
            { type: 'success', sessionId: 's2' },
        ];
        const starter = new SessionStarter(view);
        await begin(starter);
        use['was written to']!();
        expect([await begin(starter), opened]).toEqual([true, ['s2']]);
        const [first, second, third] = requestsOf('spawn-jorvi-session').map(({ clientRequestId }) => clientRequestId);
        expect([second === first, third === first]).toEqual([true, false]);
        // The session of a new request belongs to this start, even if its agent is at work by then.
        hold({ id: 's3', thinking: true });
        spawnAnswers = [{ type: 'success', sessionId: 's3' }];
        expect([await begin(starter), opened.at(-1)]).toEqual([true, 's3']);
    });

    it('while the phone slept in the middle of the start, it gets no message, and the next press another session', async () => {
        // Only the date is faked, so promises and `settled` go on as usual while the clock can
        // leap.
        vi.useFakeTimers({ toFake: ['Date'] });
        // Readiness comes after a leap of three hours, in which the session was written to. The
        // start has to look at the session again before it sends, not just trust that it made it.
        engine.ensureSessionReady.mockImplementationOnce(async () => {
            vi.setSystemTime(Date.now() + 3 * 3_600_000);
            use['was written to']!();
        });
        const starter = new SessionStarter(view);
        expect([await begin(starter), sentTexts(), form().input]).toEqual([false, [], ' Mend the login ']);
        expect(told).toEqual(['The session is not ready yet. “Send” tries again.']);
        // The used session is given up without being stopped, and the same words go to a new one.
        expect([await begin(starter), opened, requestsOf('stop-session')]).toEqual([true, ['s2'], []]);
    });

    it('while the phone slept in the middle of the start, no other start stops it', async () => {
        vi.useFakeTimers({ toFake: ['Date'] });
        // Never resolves, so the first start is stuck in its session until another start takes its
        // place.
        engine.ensureSessionReady.mockImplementationOnce(() => new Promise(() => {}));
        const left = begin(new SessionStarter(view));
        await settled();
        vi.setSystemTime(Date.now() + 3 * 3_600_000);
        use['was written to']!();
        form().setEffortLevel('high');
        expect([await begin(new SessionStarter(view)), await left]).toEqual([true, false]);
        await settled();
        expect([opened, requestsOf('stop-session')]).toEqual([['s2'], []]);
    });

    it('nothing is written where nobody can tell', async () => {
        const starter = new SessionStarter(view);
        accepts = false;
        await begin(starter);
        accepts = true;
        // Without an answer from the relay the phone cannot know whether somebody has used s1
        // since. The start holds its message back instead of risking it.
        hasLine = false;
        expect([await begin(starter), sentTexts(), told.length, form().input]).toEqual([
            false,
            [],
            1,
            ' Mend the login ',
        ]);
        hasLine = true;
        // The session was not given up in the meantime: with the line back, s1 turns out unused
        // and gets its message.
        expect([await begin(starter), opened]).toEqual([true, ['s1']]);
    });
});

it('the start of a chat whose session others have used makes another, and stops none of a task', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const [answer, ready] = [later<object>(), later<void>()];
    spawnAnswers = [answer.promise];
    const chat = begin(new SessionStarter(view, 'chat'), { input: '', selectedPath: '/other' });
    await settled();
    vi.setSystemTime(Date.now() + 3 * 3_600_000);
    // Applies to the first session that comes up, which is the task's s1, since the chat still
    // waits for its answer. The task is thereby held open while the chat looks for another
    // session.
    engine.ensureSessionReady.mockImplementationOnce(async (id) => {
        await ready.promise;
        await comeUp(id);
    });
    const task = begin(new SessionStarter(view));
    await settled();
    storage.getState().applySessions([sampleSession({ id: 'used', thinking: true })]);
    answer.resolve({ type: 'success', sessionId: 'used' });
    expect(await chat).toBe(true);
    ready.resolve();
    // The chat discards "used" and opens s2 first, then the task opens s1. No stop at all means
    // that the chat mistook neither session for a leftover of its own.
    expect([await task, opened, requestsOf('stop-session')]).toEqual([true, ['s2', 's1'], []]);
});

it('the start of a chat gives way to no other', async () => {
    const answer = later<object>();
    spawnAnswers = [answer.promise];
    const chat = begin(new SessionStarter(view, 'chat'), { input: '' });
    await settled();
    // Unlike two tasks with the same words, the task neither waits for the chat nor replaces it.
    // It finishes although the chat's answer is still out.
    expect(await begin(new SessionStarter(view))).toBe(true);
    answer.resolve({ type: 'success', sessionId: 'chat' });
    expect(await chat).toBe(true);
    await settled();
    expect([opened, requestsOf('stop-session')]).toEqual([['s1', 'chat'], []]);
});

describe('a session that is no longer wanted', () => {
    beforeEach(() => {
        // Replaces the whole list instead of adding to it, so storage holds just the session that
        // came up last.
        engine.ensureSessionReady.mockImplementation(async (id) => {
            storage.setState({ sessions: { [id]: sampleSession({ id }) } });
        });
    });

    // The last column counts the removals of the old worktree. The folder itself, a folder inside
    // it and the longer path under "/disk" all mean the same place, and removing it would pull the
    // ground from under the next start. A name that merely begins alike, with "-2" added, is
    // another worktree.
    it.each([
        ['the worktree', (path: string) => form().setWorktreeKey(path), 0],
        ['a folder in it', (path: string) => form().setPath(`${path}/src`), 0],
        ['as git names it', (path: string) => form().setWorktreeKey(path.replace('/home', '/disk/home')), 0],
        ['another one', (path: string) => form().setWorktreeKey(`${path}-2`), 1],
    ])('takes its worktree along unless the next start has chosen it: %s', async (_, choose, removals) => {
        form().setSessionType('worktree');
        const starter = new SessionStarter(view);
        accepts = false;
        await begin(starter);
        accepts = true;
        // For a new worktree the request's directory is the folder of that worktree, which the
        // test could not know beforehand.
        choose(String(requestsOf('spawn-jorvi-session')[0]?.directory));
        expect(await begin(starter)).toBe(true);
        await settled();
        expect(requestsOf('stop-session')).toHaveLength(1);
        expect(requestsOf('bash').filter(({ command }) => String(command).includes('remove'))).toHaveLength(removals);
    });

    it.each(['claude', 'kez'])('keeps its worktree where %s could only be archived', async (agentType) => {
        form().setAgentType(agentType);
        form().setSessionType('worktree');
        vi.spyOn(apiSocket, 'request').mockResolvedValue({ ok: true } as never);
        vi.spyOn(console, 'error').mockReturnValue();
        const starter = new SessionStarter(view);
        accepts = false;
        await begin(starter);
        // Calls that stop a session now fail, so the old session can only be archived through the
        // relay, which the mocked request accepts.
        isReachable = false;
        form().setPath('/other');
        await begin(starter);
        isReachable = true;
        await settled();
        expect(requestsOf('killSession')).toHaveLength(1);
        // An archived session may still have an agent running on the computer. Removing the
        // worktree could destroy its files, so it stays even though git would answer.
        expect(requestsOf('bash').filter(({ command }) => String(command).includes('remove'))).toEqual([]);
    });

    // A session of Claude is stopped through "stop-session", one of Kez through "killSession".
    it.each([
        ['claude', 'stop-session'],
        ['kez', 'killSession'],
    ])('canceled while %s starts, it is stopped when it comes', async (agentType, stop) => {
        form().setAgentType(agentType);
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const starter = new SessionStarter(view);
        const start = begin(starter);
        await settled();
        starter.cancel();
        // Resolves before the computer answers: the user is free at once, and the clearing up goes
        // on behind.
        expect(await start).toBe(false);
        expect(phases.at(-1)).toBeNull();
        answer.resolve({ type: 'success', sessionId: 's9' });
        await settled();
        expect([requestsOf(stop), opened, told]).toEqual([[{ sessionId: 's9' }], [], []]);
    });

    it('canceled after "pending", it is asked for once more, to be stopped', async () => {
        vi.useFakeTimers();
        form().setAgentType('kez');
        // Comes without `retryAfterMs`, so the starter has to use a wait of its own.
        spawnAnswers = [{ type: 'pending' }];
        const starter = new SessionStarter(view);
        const start = begin(starter);
        await vi.advanceTimersByTimeAsync(500);
        starter.cancel();
        expect(await start).toBe(false);
        // After "pending" the phone has no session id yet. Only one more request reveals it, and
        // without that request the session could not be stopped.
        await vi.advanceTimersByTimeAsync(500);
        expect([requestsOf('killSession'), told]).toEqual([[{ sessionId: 's1' }], []]);
    });

    it('a question that was answered after the cancel changes nothing', async () => {
        const answer = later<boolean>();
        spawnAnswers = [{ type: 'requestToApproveDirectoryCreation', directory: '/new' }];
        const starter = new SessionStarter({ ...view, confirmNewFolder: () => answer.promise });
        const start = begin(starter);
        await settled();
        starter.cancel();
        answer.resolve(true);
        await settled();
        // The yes arrives too late. A second request would make a session for a start that the
        // user has canceled.
        expect([await start, requestsOf('spawn-jorvi-session').length]).toEqual([false, 1]);
    });

    it('a canceled start leaves that of another screen alone', async () => {
        const answers = [later<object>(), later<object>()];
        spawnAnswers = answers.map(({ promise }) => promise);
        const [older, newer] = [new SessionStarter(view), new SessionStarter(view)];
        const canceled = begin(older);
        await settled();
        const wanted = begin(newer, { selectedPath: '/other' });
        await settled();
        older.cancel();
        // The second answer belongs to the newer start. The older one's answer never comes, so its
        // cancel must not depend on it.
        answers[1]!.resolve({ type: 'success', sessionId: 'new' });
        expect([await canceled, await wanted, opened]).toEqual([false, true, ['new']]);
        expect(requestsOf('stop-session')).toEqual([]);
    });

    it.each(['before', 'after'])(
        'gets its message when it was tapped in the list %s the computer answered',
        async (when) => {
            const starter = new SessionStarter(view);
            const answer = later<object>();
            spawnAnswers = [answer.promise];
            const start = begin(starter);
            // The session is tapped either while it comes up or before the computer has answered.
            // Both release it early, and the start must still deliver the message and must not
            // stop the session.
            if (when === 'after') engine.ensureSessionReady.mockImplementation(async () => look('s1'));
            else look('s1');
            answer.resolve({ type: 'success', sessionId: 's1' });
            expect(await start).toBe(true);
            expect([sentTexts(), requestsOf('stop-session'), form().input]).toEqual([['Mend the login'], [], '']);
        },
    );

    it('stays once its first message is queued', async () => {
        const starter = new SessionStarter(view);
        const start = starter.start({
            openSession: () => {
                // Cancels at the moment of opening, when the message has been accepted. From then
                // on the session has its task, so the cancel has no effect and the start still
                // counts as a success.
                starter.cancel();
                opened.push('s1');
            },
        });
        expect(await start).toBe(true);
        expect([requestsOf('stop-session'), opened]).toEqual([[], ['s1']]);
    });
});

it.each([
    ['the form forgets', {}, false],
    ['a chat behind "+" keeps', { agentType: 'claude' }, true],
])('a start of %s what was chosen for other agents', async (_, request, stays) => {
    // Switching away from Codex stores its choices in `modesOfOthers`. A start that names its own
    // agent must leave them there, since it did not use up the form.
    form().setAgentType('codex');
    form().setAgentType('claude');
    expect(await begin(new SessionStarter(view), request)).toBe(true);
    expect('codex' in form().modesOfOthers).toBe(stays);
});

it('what is chosen for two agents while a task starts is there for the next task', async () => {
    // Both choices are made after the press, so they belong to the next task. Clearing the form at
    // the end of the start must not take them away.
    engine.ensureSessionReady.mockImplementationOnce(async (id) => {
        form().setPermissionMode('plan');
        form().setAgentType('codex');
        await comeUp(id);
    });
    expect(await begin(new SessionStarter(view))).toBe(true);
    form().setAgentType('claude');
    expect(form().permissionMode).toBe('plan');
});

describe('a session that opens early', () => {
    const entry = () => sessionEntries.getState().s1;

    it('reports to its screen until its message is out', async () => {
        const seen: unknown[] = [];
        const stop = sessionEntries.subscribe(() => seen.push(entry()?.phase));
        expect(await begin(new SessionStarter(view), { enterSessionEarly: true })).toBe(true);
        stop();
        // The entry is removed once the message is accepted, hence the undefined at the end. A
        // screen can thus read a missing entry as a finished start.
        expect(seen).toEqual(['connecting', 'initializing', undefined]);
        expect([sentTexts(), form().input]).toEqual([['Mend the login'], '']);
    });

    it('after a failure one press sends the message, and a second nothing', async () => {
        engine.ensureSessionReady.mockRejectedValueOnce(new Error('Not yet'));
        // Counts as a success although the session failed to come up, because its screen is
        // already open. The error appears there and not as an alert.
        expect(await begin(new SessionStarter(view), { enterSessionEarly: true })).toBe(true);
        expect([opened, entry(), told]).toEqual([['s1'], { phase: 'connecting', error: 'Not yet' }, []]);
        accepts = false;
        await retrySessionEntry('s1');
        expect(entry()?.error).toBe('Failed to send the first message');

        accepts = true;
        // Two presses at the same time share one attempt; two separate ones would send the task
        // twice.
        await Promise.all([retrySessionEntry('s1'), retrySessionEntry('s1')]);
        expect([entry(), sentTexts().length, form().input]).toEqual([undefined, 1, '']);
        // The modes are not set again, since the user may have chosen others in the open session between the two
        // attempts.
        expect(requestsOf('modes')).toHaveLength(1);
        await retrySessionEntry('s1');
        expect(sentTexts()).toHaveLength(1);
    });
});

describe('a task that was sent', () => {
    it('begins with what the form showed, whatever is chosen there since, also at the question for its folder', async () => {
        spawnAnswers = [{ type: 'requestToApproveDirectoryCreation', directory: '/home/ada' }];
        // Changes the form in the middle of the question. The second request must still be for
        // Codex in "/home/ada", because the user agreed to that folder and not to "/changed".
        const confirmNewFolder = async () => {
            form().setPath('/changed');
            form().setAgentType('claude');
            return true;
        };
        engine.ensureSessionReady.mockImplementation(async () => form().setEffortLevel('high'));
        // `planStart` takes these modes as they are and fills in no defaults. The permission mode
        // is left out on purpose, and the request has none either.
        const shown = { harness: 'codex', modelMode: 'default', effortLevel: 'low', worktree: '__none__' };
        expect(await begin(new SessionStarter({ ...view, confirmNewFolder }), { shown })).toBe(true);
        const request = { type: 'spawn-in-directory', agent: 'codex', effortLevel: 'low', directory: '/home/ada' };
        expect(requestsOf('spawn-jorvi-session')).toEqual([
            { ...request, approvedNewDirectoryCreation: false },
            { ...request, approvedNewDirectoryCreation: true },
        ]);
        expect([sentTexts(), opened, form().input]).toEqual([['Mend the login'], ['s1'], '']);
    });

    const refused = { type: 'error', errorMessage: 'Full' };
    // The columns are the first start's outcome, the next words, the first answer, the texts sent
    // and what is left in the form. The next words are a beginning of the first ones or go on from
    // them, so comparing by prefix alone would mix the two tasks up.
    it.each([
        ['begins', 'Mend the log', { type: 'success', sessionId: 's9' }, ['Mend the login', 'Mend the log'], ''],
        ['is refused', 'Mend the log', refused, ['Mend the log'], 'Mend the login '],
        ['is refused', 'Mend the login page', refused, ['Mend the login page'], 'Mend the login '],
    ])(
        '%s before the next, "%s", whose words stand in its place by then',
        async (_, next, firstAnswer, begun, left) => {
            const answer = later<object>();
            spawnAnswers = [answer.promise];
            const first = begin(new SessionStarter(view));
            await settled();
            form().setInput(next);
            const second = begin(new SessionStarter(view));
            await settled();
            // The app may end now, and its next start finds both.
            const stored = loadNewSessionDraft()?.input;
            // The second start waits until the first is decided, so only one request is out.
            expect(requestsOf('spawn-jorvi-session')).toHaveLength(1);
            answer.resolve(firstAnswer);
            expect([await first, await second]).toEqual([begun.length === 2, true]);
            expect([sentTexts(), form().input, requestsOf('stop-session')]).toEqual([begun, left, []]);
            // The next task's words come first, then an empty line, then the first task's words as
            // typed. If the app ended now, neither would be lost.
            expect(stored).toBe(`${next}\n\n Mend the login `);
            expect([told, loadNewSessionDraft()?.input]).toEqual([begun.length === 2 ? [] : ['Full'], left]);
        },
    );

    // What was typed in between decides. Going from the sent words straight to "Mend the login
    // page" leaves "page" as an addition. Passing through "M" means the words were written anew,
    // and another folder makes it another task, so both keep the full text.
    it.each([
        [
            'none of a next task that begins with the same ones',
            ['M', 'Mend the login page'],
            null,
            'Mend the login page',
        ],
        ['none that go on from them for another folder', ['Mend the login page'], '/other', 'Mend the login page'],
        ['keeps what was added to it', ['Mend the login page'], null, 'page'],
    ])('takes its own words out of the form, and %s', async (_, typed, folder, left) => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        if (folder) form().setPath(folder);
        // The texts are set one after another because the way from one to the next matters, not
        // just the last one.
        for (const text of typed) form().setInput(text);
        answer.resolve({ type: 'success', sessionId: 's1' });
        expect([await first, sentTexts(), form().input]).toEqual([true, ['Mend the login'], left]);
    });

    it('comes back beside a next task that differs by its last letter alone, if no agent could take it', async () => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        for (const typed of ['Mend the logi', 'Mend the logic']) form().setInput(typed);
        answer.resolve(refused);
        // The form was changed by a single letter, yet it holds a new task. The refused words are
        // put below it and do not overwrite it.
        expect([await first, form().input]).toEqual([false, 'Mend the logic\n\n Mend the login ']);
    });

    it.each([
        ['archived', () => sampleSession({ id: 's9', metadata: sampleMetadata({ lifecycleState: 'archived' }) })],
        ['deleted', () => null],
    ])('begins in another session if a second phone has %s the first before it had the task', async (_, left) => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        const session = left();
        // An archived session is still in the list, while a deleted one is known only by its id in
        // `goneSessionIds`. The start has to notice both when the answer names s9.
        storage.setState({ sessions: session ? { s9: session } : {}, goneSessionIds: new Set(session ? [] : ['s9']) });
        answer.resolve({ type: 'success', sessionId: 's9' });
        // The other phone ended the session without knowing of the task, so the task moves on to
        // s1 by itself and needs no second press.
        expect([await first, requestsOf('message')]).toEqual([true, [{ sessionId: 's1', text: 'Mend the login' }]]);
        expect([opened, told, requestsOf('stop-session')]).toEqual([['s1'], [], []]);
    });

    it.each([
        ['stay in the form', ' Mend the login ', ' Mend the login '],
        ['come back into an empty one', '', ' Mend the login '],
        ['are dropped beside those of the next', 'Next', 'Next'],
    ])(
        'ends with its session if that is ended on this phone before the answer, and its words %s',
        async (_, input, left) => {
            const answer = later<object>();
            spawnAnswers = [answer.promise];
            const first = begin(new SessionStarter(view));
            await settled();
            form().setInput(input);
            await comeUp('s9');
            // Ending the session on this phone is a decision about the task too, unlike the same
            // thing done on another phone. The start is called off before the computer has even
            // told it the id.
            callOffStartOf('s9');
            storage.getState().removeSession('s9');
            answer.resolve({ type: 'success', sessionId: 's9' });
            // The stored draft must match the form, or the next start of the app would bring other
            // words back.
            expect([await first, form().input, loadNewSessionDraft()?.input]).toEqual([false, left, left]);
            await settled();
            expect([requestsOf('spawn-jorvi-session').length, sentTexts(), opened, told]).toEqual([1, [], [], []]);
            expect(requestsOf('stop-session')).toEqual([]);
        },
    );

    it('ends at once if its session is ended on this phone while it comes up', async () => {
        // Never becomes ready, so the start can end only because it was called off.
        engine.ensureSessionReady.mockImplementationOnce(() => new Promise(() => {}));
        const start = begin(new SessionStarter(view));
        await settled();
        callOffStartOf('s1');
        expect([await start, sentTexts(), requestsOf('stop-session'), told]).toEqual([false, [], [], []]);
    });

    it('begins after all if it is sent once more after its session was ended', async () => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        await comeUp('s9');
        callOffStartOf('s9');
        // Sending the words again after the session was ended is a new wish. This start must not
        // join the first one, whose session s9 is gone, and gets s1.
        const second = begin(new SessionStarter(view));
        answer.resolve({ type: 'success', sessionId: 's9' });
        expect([await first, await second, opened, requestsOf('stop-session')]).toEqual([false, true, ['s1'], []]);
        expect([requestsOf('message'), form().input]).toEqual([[{ sessionId: 's1', text: 'Mend the login' }], '']);
    });

    it('goes on in its session if it is sent once more after quite another session was ended', async () => {
        const ready = later<void>();
        engine.ensureSessionReady.mockImplementationOnce(() => ready.promise);
        const first = begin(new SessionStarter(view));
        await settled();
        await comeUp('s8');
        // s8 has nothing to do with the task. Calling it off must not keep the second start from
        // joining the first, so one request serves both.
        callOffStartOf('s8');
        const second = begin(new SessionStarter(view));
        ready.resolve();
        expect([await first, await second, requestsOf('spawn-jorvi-session').length]).toEqual([true, true, 1]);
        expect([sentTexts(), requestsOf('stop-session')]).toEqual([['Mend the login'], []]);
    });

    it('leaves no words behind where a next one was written around them', async () => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        // The next task contains the first one's words. Both are sent whole, and clearing the
        // first must not leave a remainder like "and the logout" in the form.
        form().setInput('Mend the login and the logout');
        const second = begin(new SessionStarter(view));
        answer.resolve({ type: 'success', sessionId: 's1' });
        await Promise.all([first, second]);
        expect([sentTexts(), form().input]).toEqual([['Mend the login', 'Mend the login and the logout'], '']);
    });

    // Starts replace or follow each other by their words. Two starts without any have nothing in
    // common, so they run side by side and both sessions open.
    it("without words takes nobody's place: agents start in both folders", async () => {
        form().setInput('');
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        await settled();
        form().setPath('~/other');
        const second = begin(new SessionStarter(view));
        answer.resolve({ type: 'success', sessionId: 's9' });
        expect([await first, await second, opened, requestsOf('stop-session')]).toEqual([true, true, ['s9', 's1'], []]);
    });

    it('can be taken back while it waits for its turn', async () => {
        const answer = later<object>();
        spawnAnswers = [answer.promise];
        const first = begin(new SessionStarter(view));
        const waiting = new SessionStarter(view);
        const second = begin(waiting, { input: 'Next' });
        await settled();
        // The second start has not asked the computer for anything yet, so it can end without
        // clearing up, and the first goes on undisturbed.
        waiting.cancel();
        expect(await second).toBe(false);
        answer.resolve({ type: 'success', sessionId: 's1' });
        expect([await first, sentTexts()]).toEqual([true, ['Mend the login']]);
    });
});
