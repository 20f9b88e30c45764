/*
 * Checks when a refresh may rely on the last session list and when it has to load another, by
 * counting the requests for the list. Before each test the engine starts, reconnects and loads a
 * list that names `s1`; then the requests are forgotten, so a count of 0 means that this list was
 * enough. `heardAllWithin` is replaced by a function that first runs `meanwhile` and then tells
 * whether the relay answers, which lets a test place an event right between the two checks of the
 * list. The clock is fake, so waits end only when a test moves it on.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { startUp } from '../lifecycle/startUp';
import { ensureSessionReady } from '../sending/sessionReadiness';
import { PlayedEngine } from '../testing/playedEngine';
import { refreshSessions, refreshSessionsOnce } from './refreshSessions';

let played: PlayedEngine;
/** Happens while the relay is asked whether all its news have arrived. */
let meanwhile: () => unknown;

const LIST = 'GET /v1/sessions';
const listCount = () => played.asked.filter((request) => request === LIST).length;

beforeEach(async () => {
    vi.useFakeTimers();
    played = new PlayedEngine();
    meanwhile = () => {};
    vi.spyOn(played.engine.socket, 'heardAllWithin').mockImplementation(async () => {
        await meanwhile();
        return played.answersSmallCalls;
    });
    played.answers[LIST] = async () => ({ sessions: [await played.listed()] });
    await startUp(played.engine, played.credentials, false);
    played.reconnect();
    await vi.advanceTimersByTimeAsync(5_000);
    // `asked` follows `requests`, so `listCount` starts from zero in each test.
    played.requests.length = 0;
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

it('is done without the list while the connection lasts, and then the store has all news', async () => {
    const value = await played.encryption.encryptRaw(sampleMetadata({ host: 'new' }));
    const activity = { type: 'activity', id: 's1', active: true, thinking: true } as const;
    // This heartbeat comes before the refresh, and a later one comes during it. Both the waiting
    // heartbeats and the queued update must be written by the time the refresh resolves, or the
    // store would still show the old host or the earlier time.
    played.receive('ephemeral', { ...activity, activeAt: Date.now() });
    meanwhile = () => {
        played.receive('update', {
            id: 'u1',
            seq: 1_000,
            createdAt: Date.now(),
            body: { t: 'update-session', id: 's1', metadata: { version: 9, value } },
        });
        played.receive('ephemeral', { ...activity, activeAt: Date.now() + 1 });
    };
    await refreshSessions(played.engine);
    expect(listCount()).toBe(0);
    const { metadata, thinkingAt } = played.state.sessions.s1!;
    expect([metadata?.host, thinkingAt]).toEqual(['new', Date.now() + 1]);
});

const news = (body: object) => ({ id: 'u2', seq: 1_001, createdAt: 1, body });

// The rows that set `meanwhile` pass the first check of the list and fail after the wait. The
// others fail before it, except for the relay that does not answer, which fails the wait itself.
// The age of 600,001 ms is one more than a list holds, and a clock that was set back gives a
// negative age.
it.each<[string, () => unknown]>([
    ['it is older than ten minutes', () => vi.setSystemTime(Date.now() + 600_001)],
    ['the clock was set back', () => vi.setSystemTime(Date.now() - 60_000)],
    ['there is a new connection', () => played.engine.connectionCount++],
    ['the connection is replaced meanwhile', () => (meanwhile = () => played.engine.connectionCount++)],
    ['the relay does not answer', () => (played.answersSmallCalls = false)],
    ['it lacked a session that is known here', () => played.hold(sampleSession({ id: 'unlisted' }))],
    ['it lacked a session that a screen looks for', () => played.engine.soughtIds.add('new')],
    ['it lacked a session of which an update has told', () => played.engine.requestedIds.add('new')],
    [
        'a session appears meanwhile',
        () =>
            (meanwhile = () =>
                played.receive('update', news({ t: 'new-session', id: 'new', createdAt: 1, updatedAt: 1 }))),
    ],
])('fetches the list once more if %s', async (_, change) => {
    // For the rows that assign `meanwhile` this only stores the function. It runs later, inside
    // the replaced `heardAllWithin`.
    await change();
    await refreshSessions(played.engine);
    expect(listCount()).toBe(1);
});

it('needs no other list than the one that a new connection is just fetching', async () => {
    const answer = played.answers[LIST]!;
    // Keeps the list of the new connection under way for two seconds, so that the refresh begins
    // while it is still awaited.
    played.answers[LIST] = async (...request) => {
        await played.engine.timers.pause(2_000);
        return answer(...request);
    };
    played.reconnect();
    // Not awaited here, because the list arrives only once the clock is moved on below.
    const refreshed = refreshSessions(played.engine);
    await vi.advanceTimersByTimeAsync(5_000);
    await refreshed;
    expect(listCount()).toBe(1);
});

it('does not wait for a list that hangs, if it is to make one attempt', async () => {
    await refreshSessionsOnce(played.engine);
    expect(listCount()).toBe(0);
    const answer = played.answers[LIST]!;
    // The list that the loop asks for never comes, and the good answer is put back straight after.
    // Waiting for the loop would hang, so the call has to send a request of its own: that is the
    // second of the two counted.
    played.answers[LIST] = () => new Promise(() => {});
    played.engine.loops.sessions.invalidate();
    played.answers[LIST] = answer;
    await refreshSessionsOnce(played.engine);
    expect(listCount()).toBe(2);
});

it('a session that was just started needs no list besides the one that is on its way', async () => {
    // The list on its way already names `new`, so waiting for it is enough to make the session
    // ready.
    played.answers[LIST] = async () => ({ sessions: [await played.listed(), await played.listed({ id: 'new' })] });
    played.receive('update', news({ t: 'new-session', id: 'new', createdAt: 1, updatedAt: 1 }));
    await ensureSessionReady(played.engine, 'new');
    // Gives a superfluous second request the time to show up in the count.
    await vi.advanceTimersByTimeAsync(1_000);
    expect(listCount()).toBe(1);
});

it('fetches the list again if the last one did not come', async () => {
    const answer = played.answers[LIST]!;
    played.answers[LIST] = () => new Response('', { status: 503 });
    played.engine.loops.sessions.invalidate();
    await vi.advanceTimersByTimeAsync(100);
    played.setAppState('background');
    await vi.advanceTimersByTimeAsync(5_000);
    played.answers[LIST] = answer;
    // Drops the failed attempts from the count, so that the one request expected below is that of
    // the refresh itself.
    played.requests.length = 0;
    await refreshSessions(played.engine);
    expect(listCount()).toBe(1);
});
