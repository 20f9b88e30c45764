/*
 * Runs fetching, paging, queueing and preloading of messages for session s1 on a played engine,
 * with the array `transcript` standing for the relay's store. Tests write records into it, start a
 * load or push, then compare the texts in the store and the queries that were asked. Setup
 * installs an answer that reads `transcript` anew at each request, so records written between two
 * fetches turn up in the second. Some tests replace that answer to play a failing relay, a
 * deletion in mid-request or a page that repeats itself.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ApiMessage } from '@/wire/messages';
import { sampleSession } from '../../storage/testing/sampleRecords';
import { handleReconnected, showSession } from '../lifecycle/lifecycle';
import { type PlayedEngine as Played, PlayedEngine } from '../testing/playedEngine';
import { enqueueMessages } from './messageQueue';
import { fetchMessages } from './newMessages';
import { loadOlderMessages } from './olderMessages';

let played: Played;
/** What the relay holds of session s1, by rising number. */
let transcript: ApiMessage[];

const say = (text: string) => ({ role: 'user', content: { type: 'text', text } });
const callTool = (name: string) => ({
    role: 'agent',
    content: { type: 'codex', data: { type: 'tool-call', callId: name, id: name, name, input: {} } },
});

/**
 * Numbers go on from the transcript's length, so they run from 1 without gaps. `record` receives
 * the number, which lets a test choose the content by position.
 */
async function write(count: number, record = (seq: number): unknown => say(`Message ${seq}`)): Promise<void> {
    for (let index = 0; index < count; index++) {
        const seq = transcript.length + 1;
        transcript.push(await played.stored(seq, record(seq)));
    }
}

beforeEach(async () => {
    played = await PlayedEngine.signedIn();
    transcript = [];
    played.answers['GET /v3/sessions/s1/messages'] = ({ path }) => {
        const query = new URLSearchParams(path.split('?')[1]);
        const after = query.get('after_seq');
        const before = Number(query.get('before_seq'));
        // With `after_seq` the page holds the lowest numbers above the bound, otherwise the
        // highest below it. Of 451 records, `after_seq=250` leaves 201, so 251 to 350 are sent and
        // `hasMore` is true.
        const wanted = transcript.filter(({ seq }) => (after === null ? seq < before : seq > Number(after)));
        const page = after === null ? wanted.slice(-100) : wanted.slice(0, 100);
        // The relay does not promise any order within a page.
        return { messages: page.reverse(), hasMore: wanted.length > 100 };
    };
    // A page is dropped if its session is not in the store, so s1 has to be there before anything
    // is fetched.
    await played.hold(sampleSession());
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

/**
 * These helpers are functions because `beforeEach` replaces `played`: a value taken here once
 * would belong to no test.
 */
const stream = () => played.engine.streams.of('s1');
const fetch = () => fetchMessages(played.engine, stream());
const entry = () => played.state.sessionMessages.s1;
/**
 * The store lists the newest message first, so a copy is reversed; reversing in place would change
 * the store's own array. An entry without a text gives `false`.
 */
const texts = () => [...(entry()?.messages ?? [])].reverse().map((message) => 'text' in message && message.text);
const queries = () => played.asked.map((request) => request.split('?')[1]);
const numbered = (first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, index) => `Message ${first + index}`);

it('begins with the newest page, goes on forward, and loads older ones when asked', async () => {
    await write(250);
    await fetch();
    expect(texts()).toEqual(numbered(151, 250));
    expect(entry()).toMatchObject({ isLoaded: true, hasMoreOlder: true });

    await write(201);
    await fetch();
    expect(texts()).toEqual(numbered(151, 451));

    // The first call brings 51 to 150, the second 1 to 50. With fewer than 100 left `hasMore` is
    // false, so the third call answers without a request, and the list below ends at six queries.
    expect(await loadOlderMessages(played.engine, 's1')).toBe(true);
    expect(await loadOlderMessages(played.engine, 's1')).toBe(true);
    expect(texts()).toEqual(numbered(1, 451));
    expect(entry()).toMatchObject({ hasMoreOlder: false, isLoadingOlder: false });
    expect(await loadOlderMessages(played.engine, 's1')).toBe(false);
    expect(queries()).toEqual([
        'before_seq=2147483647&limit=100',
        'after_seq=250&limit=100',
        'after_seq=350&limit=100',
        'after_seq=450&limit=100',
        'before_seq=151&limit=100',
        'before_seq=51&limit=100',
    ]);
});

it('an empty session is loaded, and its first message comes by a forward fetch', async () => {
    await fetch();
    expect(entry()).toMatchObject({ isLoaded: true, hasMoreOlder: false });
    await write(1);
    await fetch();
    expect(queries().at(-1)).toBe('after_seq=0&limit=100');
    expect(texts()).toEqual(['Message 1']);
});

it('does not ask for ever when the relay promises more and sends nothing new', async () => {
    await write(200);
    await fetch();
    // Whatever is asked, the answer is now 101 to 200, which the first fetch already brought. Each
    // direction has to stop after one such page, hence three requests in total.
    played.answers['GET /v3/sessions/s1/messages'] = () => ({ messages: transcript.slice(100), hasMore: true });
    await fetch();
    expect(await loadOlderMessages(played.engine, 's1')).toBe(false);
    expect(entry()?.hasMoreOlder).toBe(false);
    expect(played.requests).toHaveLength(3);
});

it('an older page is loaded once at a time, and its failure reaches whoever scrolls', async () => {
    await write(300);
    await fetch();
    // Deliberately not awaited, so that the next call meets a load that is still running.
    const first = loadOlderMessages(played.engine, 's1');
    expect(entry()?.isLoadingOlder).toBe(true);
    expect(await loadOlderMessages(played.engine, 's1')).toBe(false);
    expect(await first).toBe(true);

    played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 500 });
    await expect(loadOlderMessages(played.engine, 's1')).rejects.toThrow('Failed to load older messages for s1: 500');
    // `hasMoreOlder` stays true after the failure, so scrolling can ask again.
    expect(entry()).toMatchObject({ isLoadingOlder: false, hasMoreOlder: true });
});

it('an opened session gets five older pages unasked', async () => {
    vi.useFakeTimers();
    await write(900);
    showSession(played.engine, 's1');
    await vi.advanceTimersByTimeAsync(10_000);
    // The newest page holds 801 to 900, and five older ones reach down to 301. Another run of the
    // loop must not fetch five more, so the count stays at 600.
    expect(texts()).toEqual(numbered(301, 900));
    stream().loop.invalidate();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(texts()).toHaveLength(600);
});

it('messages that wait for a page go in together, behind it', async () => {
    await write(1);
    const apply = vi.spyOn(played.state, 'applyMessages');
    const fetching = fetch();
    for (const text of ['One', 'Two']) {
        const message = { id: text, localId: text, createdAt: 9_000, role: 'user', isSidechain: false } as const;
        enqueueMessages(played.engine, 's1', [{ ...message, content: { type: 'text', text } }]);
    }
    await fetching;
    await vi.waitFor(() => expect(texts()).toEqual(['Message 1', 'One', 'Two']));
    // One call is for the page and one for both queued messages, which waited for the stream's
    // lock while the fetch held it.
    expect(apply).toHaveBeenCalledTimes(2);
});

it('a session that is deleted while its page is on the way leaves no transcript behind', async () => {
    await write(1);
    const answer = played.answers['GET /v3/sessions/s1/messages']!;
    for (const load of [fetch, () => played.engine.preloader.preload('s1')]) {
        // The round before deleted the session, so it has to be put back for the preload.
        await played.hold(sampleSession());
        played.answers['GET /v3/sessions/s1/messages'] = async (request) => {
            await played.push({ t: 'delete-session', sid: 's1' });
            return answer(request);
        };
        await load();
        // `preload` returns nothing to wait for, so a short real pause lets its request and its
        // decryption end.
        await new Promise((resolve) => setTimeout(resolve, 20));
        expect(played.state.sessionMessages).toEqual({});
    }
});

it('a session that was deleted while this device was away goes when it is opened', async () => {
    played.answers['GET /v1/sessions'] = () => ({ sessions: [] });
    played.engine.loops.sessions.invalidate();
    await played.engine.loops.sessions.awaitQueue();
    // An empty list alone does not remove the session; the 404 for its messages does.
    expect(played.state.sessions.s1).toBeDefined();
    played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 404 });
    showSession(played.engine, 's1');
    await vi.waitFor(() => expect(played.state.sessions.s1).toBeUndefined());
});

it('does not wait out a pause when somebody opens the session', async () => {
    const answer = played.answers['GET /v3/sessions/s1/messages']!;
    played.answers['GET /v3/sessions/s1/messages'] = () => new Response('', { status: 503 });
    await write(1);
    stream().loop.invalidate();
    // Long enough for the first attempt to fail, so that the loop is pausing when the session is
    // opened. The limit of 500 ms below fails the test if that pause is waited out.
    await new Promise((resolve) => setTimeout(resolve, 20));
    played.answers['GET /v3/sessions/s1/messages'] = answer;
    showSession(played.engine, 's1');
    await vi.waitFor(() => expect(texts()).toEqual(['Message 1']), 500);
});

describe('after a lost connection', () => {
    // `time` is the agent's clock, while the stored message also carries the relay's. The later of
    // the two is compared with `thinkingAt`: 9,100 is above 9,000 and ends the thinking, but a
    // `time` of 1 leaves the decision to the relay's clock.
    const turn = (t: string, time: number) => ({
        role: 'session',
        content: { id: t, role: 'agent', time, turn: 't1', ev: { t } },
    });
    const thinkingAt = 1_500;

    it.each([
        ['an agent that has finished is at rest', ['turn-start', 'turn-end'], thinkingAt, 1, false],
        ['so is one whose clock is ahead', ['turn-start', 'turn-end'], 9_000, 9_100, false],
        ['one that works on is not', ['turn-end', 'turn-start'], thinkingAt, 1, true],
        ['nor one that has begun anew by now', ['turn-start', 'turn-end'], 9_000, 1, true],
    ])('%s', async (_what, events, thinkingAt, writtenAt, thinking) => {
        played.state.applySessions([sampleSession({ thinking: true, thinkingAt })]);
        await write(2, (seq) => turn(events[seq - 1]!, writtenAt));
        handleReconnected(played.engine);
        await stream().loop.awaitQueue();
        expect(played.state.sessions.s1?.thinking).toBe(thinking);
    });
});

it('a preload that nobody wants any more applies nothing', async () => {
    await write(1);
    played.engine.preloader.preload('s1');
    // Preloading another session aborts the first load. `lastSeq` must stay unset too, or a later
    // fetch would go forward from a page that was never applied.
    played.engine.preloader.preload('s2');
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(entry()).toBeUndefined();
    expect(stream().lastSeq).toBeUndefined();
});

describe('a hostile record costs only itself', () => {
    const DEEP = `${'{"a":'.repeat(20_000)}1${'}'.repeat(20_000)}`;
    const agent = (content: object) => ({ role: 'agent', content });
    // Neither property can be called, so turning this object into a string throws a TypeError.
    // Unlike an object with functions, it survives being written as JSON.
    const unprintable = { toString: 1, valueOf: 1 };
    const result = { type: 'tool-call-result', callId: 'c', id: 'r', output: 'DEEP' };
    const message = { role: 'user', content: [result] };

    it.each([
        ['a kind that is an object', agent({ type: 'codex', data: { type: unprintable } })],
        ['an event whose kind is an object', agent({ type: 'session', data: { ev: { t: unprintable } } })],
        ['a deep output of Claude', agent({ type: 'output', data: { type: 'user', uuid: 'u', message } })],
        ['a deep output of Codex', agent({ type: 'codex', data: result })],
        [
            'a deep input',
            agent({
                type: 'codex',
                data: { type: 'tool-call', callId: 'd', id: 'd', name: 'Bash', input: { command: ['DEEP'] } },
            }),
        ],
    ])('%s', async (_, record) => {
        // Gives the results with `callId` c a call to belong to. The record under test then comes
        // twice, as number 4 within a page and as number 6 by a push.
        await write(1, () => callTool('c'));
        await write(2, () => say('Before'));
        // The test cannot write such deep nesting itself, but a computer may send it.
        const { legacyEncryption } = played.encryption;
        // Bound before the spy is set, since the replacement still needs the real decryption.
        const decrypt = legacyEncryption.decrypt.bind(legacyEncryption);
        vi.spyOn(legacyEncryption, 'decrypt').mockImplementation(async (envelopes) =>
            JSON.parse(JSON.stringify(await decrypt(envelopes)).replaceAll('"DEEP"', DEEP)),
        );
        await write(1, () => record);
        await write(1, () => say('After'));
        await fetch();
        await write(1, () => record);
        await played.push({ t: 'new-message', sid: 's1', message: transcript.at(-1)! });
        // The bad record counts as received, so it is not asked for again. Entries without a text
        // are filtered out below.
        expect(stream().lastSeq).toBe(6);
        expect(texts().filter(Boolean)).toEqual(['Before', 'Before', 'After']);
    });

    it('one whose id is an object', async () => {
        await write(2);
        // An id that is not a string is sorted out before decryption, so the rest of the page is
        // still opened.
        transcript[0] = { ...transcript[0]!, id: unprintable as never, content: { t: 'encrypted', c: '' } };
        await fetch();
        expect(texts()).toEqual(['Message 2']);
    });
});
