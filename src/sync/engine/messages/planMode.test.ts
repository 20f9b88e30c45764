/*
 * Plays a relay, an agent and a user against a real engine and checks which permission mode the
 * session ends up in. Records go into a transcript that the played relay serves in pages; they are
 * either only written, and so missed until a fetch, or also pushed through the socket. Agent
 * states come by push or with a held session, as from a list. The mode is auto at the start of
 * each test, and both the user's choices and the engine's own changes go through one helper that
 * counts them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AgentState } from '@/wire/agentState';
import type { ApiMessage } from '@/wire/messages';
import { sentAnswers } from '../../ops/sentAnswers';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { showSession } from '../lifecycle/lifecycle';
import { applySessions } from '../sessionWrites';
import { PlayedEngine } from '../testing/playedEngine';
import { loadOlderMessages } from './olderMessages';

let played: PlayedEngine;
/**
 * What the relay holds. The message at index 0 has number 1, and so on without gaps.
 */
let transcript: ApiMessage[];

/**
 * Looked up on each call, since a test may delete the stream and get another.
 */
const stream = () => played.engine.streams.of('s1');
const mode = () => played.state.sessions.s1?.permissionMode;
/**
 * Raises modeChoices along with the mode, because PlanModeWatch compares that count to tell
 * whether a mode was chosen since a request or since the opening.
 */
const choose = (permissionMode: string) => {
    const session = played.state.sessions.s1!;
    played.state.updateSessionAgentModes('s1', { modeChoices: (session.modeChoices ?? 0) + 1 });
    played.state.applySessions([{ ...session, metadata: { ...session.metadata!, permissionMode } }]);
};

/**
 * The name doubles as the call's id, so ASK and the request in OPEN are one and the same, while
 * exit_plan_mode is another.
 */
const call = (name: string) => ({
    role: 'agent',
    content: { type: 'codex', data: { type: 'tool-call', callId: name, id: name, name, input: {} } },
});
const say = (permissionMode?: string) => ({
    role: 'user',
    content: { type: 'text', text: 'Go' },
    meta: { permissionMode },
});
const result = (callId: string) => ({
    role: 'agent',
    content: { type: 'codex', data: { type: 'tool-call-result', callId, id: `${callId} done`, output: 'Done' } },
});
const ENTER = call('EnterPlanMode');
const ASK = call('ExitPlanMode');
const request = { tool: 'ExitPlanMode', createdAt: 1 };
const OPEN: AgentState = { requests: { ExitPlanMode: request } };
const decided = (status: 'approved' | 'denied', answer?: string): AgentState => ({
    completedRequests: { ExitPlanMode: { ...request, status, mode: answer } },
});

/**
 * One record at a time, since each takes its number from the transcript's length.
 */
async function write(...records: object[]): Promise<void> {
    for (const record of records) transcript.push(await played.stored(transcript.length + 1, record));
}

async function push(...records: object[]): Promise<void> {
    for (const record of records) {
        await write(record);
        await played.push({ t: 'new-message', sid: 's1', message: transcript.at(-1)! });
    }
    // An empty turn in the lock waits for the work that holds it, so the expectations see its
    // outcome.
    await stream().lock.inLock(async () => {});
}

/**
 * With version 3 known, the default sends 4, a missed of 1 sends 5 and leaves a gap, and -1 sends
 * 3 again.
 */
async function pushState(agentState: AgentState, missed = 0): Promise<void> {
    const value = await played.encryption.encryptRaw(agentState);
    const version = (played.state.sessions.s1?.agentStateVersion ?? 0) + missed + 1;
    await played.push({ t: 'update-session', id: 's1', agentState: { version, value } });
}

async function open(): Promise<void> {
    played.state.setCurrentViewingSession('s1');
    showSession(played.engine, 's1');
    await stream().loop.awaitQueue();
    // fetchMessages does not await activatePreloadedPlanMode, so the loop's queue can be done
    // before the mode has followed.
    await new Promise((resolve) => setTimeout(resolve, 5));
}

beforeEach(async () => {
    played = await PlayedEngine.signedIn();
    // Without this the engine's change of mode would not reach the store. It counts as a choice
    // like the user's.
    played.operations.setAgentModes.mockImplementation((_, modes) => choose(modes.permissionMode));
    transcript = [];
    // after_seq gives the first 100 messages behind a number, before_seq the last 100 in front of
    // one. Of 151 messages, the newest page holds 52 to 151 and reports more.
    played.answers['GET /v3/sessions/s1/messages'] = ({ path }) => {
        const query = new URLSearchParams(path.split('?')[1]);
        const [after, before] = [query.get('after_seq'), Number(query.get('before_seq'))];
        const wanted = transcript.filter(({ seq }) => (after === null ? seq < before : seq > Number(after)));
        return { messages: after === null ? wanted.slice(-100) : wanted.slice(0, 100), hasMore: wanted.length > 100 };
    };
    await played.hold(sampleSession({ metadata: sampleMetadata({ flavor: 'claude' }) }));
    choose('auto');
});
afterEach(() => played.close());

// An approval that names no mode leads to default, not back to auto.
it.each<[string, () => Promise<unknown>, string]>([
    ['goes in', () => push(ENTER), 'plan'],
    ['asks to leave, which its state tells first', () => pushState(OPEN), 'plan'],
    ['is refused', () => pushState(OPEN).then(() => pushState(decided('denied'))), 'plan'],
    ['may leave', () => pushState(OPEN).then(() => pushState(decided('approved'))), 'default'],
    ['may edit', () => pushState(OPEN).then(() => pushState(decided('approved', 'acceptEdits'))), 'acceptEdits'],
])('the session follows an agent that %s', async (_, happens, expected) => {
    await open();
    await happens();
    expect(mode()).toBe(expected);
});

it('each step counts once: a mode that is chosen after it stays', async () => {
    await open();
    await pushState(OPEN);
    choose('acceptEdits');
    // Another version with the same request: step and call id are unchanged, so note keeps the
    // step as already followed.
    await pushState({ ...OPEN, controlledByUser: false });
    await push(ENTER, ASK);
    await open();
    expect(mode()).toBe('acceptEdits');
    // The session is in acceptEdits by now, and follow hands out the mode after a plan only while
    // the session is in plan.
    await pushState(decided('approved', 'bypassPermissions'));
    choose('acceptEdits');
    await push(say());
    expect(mode()).toBe('acceptEdits');
});

it('a plan whose request was missed is not told of again by a late transcript, once another mode was chosen', async () => {
    await open();
    // A version is skipped, so the denial is the first that is heard of this request.
    await pushState(decided('denied'), 1);
    choose('acceptEdits');
    await pushState({ ...decided('denied'), controlledByUser: false });
    await push(ASK);
    expect(mode()).toBe('acceptEdits');
});

it('a request that a list brings while somebody looks counts for more than the modes before it', async () => {
    await open();
    choose('default');
    // The version has to rise, because noteRecord looks for a request only when it differs from
    // the last one.
    const { agentStateVersion, ...session } = played.state.sessions.s1!;
    await played.hold({ ...session, agentState: OPEN, agentStateVersion: agentStateVersion + 1 });
    await stream().loop.invalidateAndAwait();
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect(mode()).toBe('plan');
});

it('a plan after an allowed one counts as well, whichever comes first of its call and its request', async () => {
    await open();
    await pushState(OPEN);
    await pushState(decided('approved', 'bypassPermissions'));
    // The first request came by its state and then by its call, the second comes the other way
    // round. Its new id makes it a new step, although the first was followed.
    await push(ASK, call('exit_plan_mode'));
    await pushState({ requests: { exit_plan_mode: { ...request, createdAt: 2 } } });
    expect(mode()).toBe('plan');
});

it('a mode that another phone has chosen since the request stays when this one opens the session', async () => {
    await played.hold({ ...played.state.sessions.s1!, agentState: OPEN, agentStateVersion: 9 });
    // Notes the request together with auto, the mode of that moment, before the next line changes
    // it.
    stream().planMode.note(played.state.sessions.s1, [], 'page');
    choose('acceptEdits');
    await open();
    expect(mode()).toBe('acceptEdits');
});

it('the same holds where that phone has gone back to the mode of before', async () => {
    const { agentStateVersion, ...session } = played.state.sessions.s1!;
    applySessions(played.engine, [{ ...session, agentState: OPEN, agentStateVersion: agentStateVersion + 1 }]);
    // default is not among the modes known at the request, so it marks the request as overruled.
    // Going back to auto does not take that mark away.
    for (const permissionMode of ['default', 'auto']) {
        const value = await played.encryption.encryptRaw({ ...session.metadata, permissionMode });
        const version = played.state.sessions.s1!.metadataVersion + 1;
        await played.push({ t: 'update-session', id: 's1', metadata: { version, value } });
    }
    await write(ASK);
    await open();
    expect(mode()).toBe('auto');
});

it.each<[string, () => Promise<unknown>]>([
    ['comes along with a later state', () => pushState(decided('approved', 'bypassPermissions'), 1)],
    [
        'came with a list, and is found with the next message',
        async () => {
            const { agentStateVersion, ...session } = played.state.sessions.s1!;
            const agentState = decided('approved', 'bypassPermissions');
            // The list already raises the version, so the approval is not heard as it happens and
            // the message after it cannot make it live.
            await played.hold({ ...session, agentState, agentStateVersion: agentStateVersion + 1 });
            await push(ASK);
        },
    ],
    [
        'came with a list, and its own update is late',
        async () => {
            const { agentStateVersion, ...session } = played.state.sessions.s1!;
            const agentState = decided('approved', 'bypassPermissions');
            await played.hold({ ...session, agentState, agentStateVersion: agentStateVersion + 1 });
            // Repeats the version that the list brought, so this is no state that was unknown
            // until now.
            await pushState(agentState, -1);
        },
    ],
])('a "Yes" that was missed lifts no plan that was chosen since: it %s', async (_, happens) => {
    await open();
    played.state.setCurrentViewingSession(null);
    await pushState(OPEN);
    choose('plan');
    await happens();
    expect(mode()).toBe('plan');
});

it('a page that was missed while somebody looked lifts no plan either', async () => {
    await open();
    await push(say());
    choose('plan');
    // Numbers 2 and 3 are not pushed. Number 4 reveals the gap, and the loop fetches them as a
    // page, from which leaving a plan does not count as live.
    await write(ASK, result('ExitPlanMode'));
    await push(say());
    await stream().loop.awaitQueue();
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect([stream().lastSeq, mode()]).toEqual([4, 'plan']);
    // This time the result itself is pushed, so leaving is live and lifts the plan.
    await push(ASK, call('exit_plan_mode'), result('exit_plan_mode'));
    expect(mode()).toBe('default');
});

it('a plan that an agent begins while somebody looks counts for more than their choice, also behind a gap', async () => {
    await open();
    await push(say());
    choose('acceptEdits');
    // The gap holds number 2, but pushes were heard from number 1 on while the user looked. Going
    // in therefore counts as live even from a page, unlike leaving.
    await write(ENTER);
    await push(say());
    await stream().loop.awaitQueue();
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect([stream().lastSeq, mode()]).toEqual([3, 'plan']);
});

it('an agent that offers no plan mode changes nothing', async () => {
    await played.hold(sampleSession({ metadata: sampleMetadata({ flavor: 'codex' }) }));
    await open();
    // Going in is live here, yet followPlanMode drops a mode that the session's agent does not
    // offer.
    await push(ENTER);
    expect(mode()).toBe('auto');
});

// The record says auto throughout. After a message sent with auto, it is no newer than the plan,
// so plan wins. After one sent with default, or with none in a whole transcript, it counts as
// newer and stays. A request to leave needs no such comparison.
it.each<[string, object[], AgentState, string]>([
    ['went in', [say('auto'), ENTER], {}, 'plan'],
    ['went in, and a mode that no message bears was chosen since', [say(), ENTER], {}, 'auto'],
    ['went in, and somebody has chosen another mode since', [say('default'), ENTER], {}, 'auto'],
    ['asks to leave', [say('default'), ENTER, ASK], OPEN, 'plan'],
    ['was refused', [say('default'), ENTER, ASK], decided('denied'), 'plan'],
    ['was refused, and then told to go on', [ENTER, ASK, say('auto')], decided('denied'), 'auto'],
    ['was allowed to leave', [say('auto'), ENTER, ASK], decided('approved', 'bypassPermissions'), 'auto'],
    ['went in and out again on many pages', [ENTER, ...Array(150).fill(say()), say('auto')], {}, 'auto'],
])('whoever opens a session finds it in the mode of an agent that %s', async (_, records, agentState, expected) => {
    // The session has a message from before everything that is missed below.
    await write(say());
    // This visit sets lastSeq to 1, so the next one fetches forward instead of loading the newest
    // page.
    await open();
    played.state.setCurrentViewingSession(null);
    // Puts the stream's checkedAt behind, as a new connection does.
    played.engine.connectionCount++;
    await write(...records);
    await played.hold({ ...played.state.sessions.s1!, agentState, agentStateVersion: 9 });
    await open();
    expect(mode()).toBe(expected);
});

it.each([
    ['allEdits', 'sending', 'auto'],
    ['allEdits', 'failed', 'plan'],
    ['no', 'sending', 'plan'],
] as const)(
    'a plan that is heard of after its answer "%s", which is %s, leaves the mode "%s"',
    async (choice, state, expected) => {
        vi.spyOn(sentAnswers, 'of').mockReturnValue({ choice, state });
        await write(ENTER, ASK);
        await played.hold({ ...played.state.sessions.s1!, agentState: OPEN, agentStateVersion: 9 });
        await open();
        expect(mode()).toBe(expected);
        // With the answer gone, the next update looks again. In the first row follow had returned
        // before marking the step as followed, so plan is set only now.
        vi.restoreAllMocks();
        await push(call('Read'));
        expect(mode()).toBe('plan');
    },
);

it('a mode that is chosen while the session opens counts for more than what was missed', async () => {
    await write(ASK);
    // Not awaited, so the choice below falls between the start of the visit and the end of its
    // fetch, and the two counts differ.
    const opening = open();
    choose('acceptEdits');
    await opening;
    expect(mode()).toBe('acceptEdits');
});

it('a mode that may be older than the page counts for less than the plan', async () => {
    // The newest page holds 22 to 121. No message bears a mode and older ones remain, so auto
    // cannot be shown to be newer.
    await write(...Array(120).fill(say()), ENTER);
    await open();
    expect(mode()).toBe('plan');
});

it('old pages tell nothing, and what is loaded ahead waits for the visit', async () => {
    await write(ENTER, ...Array(150).fill(say()));
    await open();
    await loadOlderMessages(played.engine, 's1');
    expect(mode()).toBe('auto');

    // Drops lastSeq and the followed steps, so that the preload begins with an empty stream.
    played.engine.streams.delete('s1');
    await write(ASK);
    played.state.setCurrentViewingSession(null);
    played.engine.preloader.preload('s1');
    await vi.waitFor(() => expect(stream().lastSeq).toBe(152));
    expect(mode()).toBe('auto');
    await open();
    expect(mode()).toBe('plan');
});
