/*
 * Runs the relay's REST clients against a stubbed `fetch` and checks both what they send and what
 * they make of the answer. Each test sets `answer`, starts a call and usually waits for it through
 * `outcome`, which runs the fake clock forward so that retries and time limits pass at once. The
 * stub records each request in `requests` before it answers, so a test can count attempts or
 * answer the first one differently. Tables cover the ordinary calls, the refusals and the
 * malformed answers, and the single tests after them cover behaviour that spans several requests.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { fetchPushTokens, registerPushToken, unregisterPushToken } from './push/apiPush';
import {
    createArtifact,
    deleteArtifact,
    fetchArtifact,
    fetchArtifacts,
    updateArtifact,
} from './resources/apiArtifacts';
import { fetchFeed } from './resources/apiFeed';
import {
    getFriendsList,
    getUserProfile,
    getUserProfiles,
    removeFriend,
    searchUsersByUsername,
    sendFriendRequest,
} from './resources/apiFriends';
import { disconnectGitHub, disconnectService, getGitHubOAuthParams } from './resources/apiServices';
import { getUsageForPeriod } from './resources/apiUsage';
import { setServerUrl } from './serverConfig';

const account = { token: 'secret' };
const user = { id: 'u', firstName: 'Ada', lastName: null, avatar: null, username: 'ada', bio: null, status: 'friend' };
const entry = { id: 'f', body: { kind: 'text', text: 'Hi' }, repeatKey: null, cursor: 'aa42', createdAt: 1 };

/**
 * What the stub keeps of a request. `line` is the method and the address without the server, such
 * as `GET /v1/friends`.
 */
interface Request {
    line: string;
    headers: Headers;
    body: unknown;
}

let requests: Request[];
/**
 * Looked up anew for each request, so a test may replace it between two calls.
 */
let answer: (request: Request) => Response | Promise<Response>;

const json = (value: unknown, status = 200) => new Response(JSON.stringify(value), { status });

beforeEach(() => {
    // Has to come before a call starts, since only timers created after this are fake.
    vi.useFakeTimers();
    for (const level of ['log', 'debug', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    setServerUrl('https://relay.example');
    requests = [];
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
        // `body` stays undefined for a request without one, which the first table relies on for
        // its GET and DELETE rows.
        const request = {
            line: `${init.method} ${url.replace('https://relay.example', '')}`,
            headers: new Headers(init.headers),
            body: init.body && JSON.parse(String(init.body)),
        };
        // Recorded before `answer` runs, so `requests.length === 1` inside `answer` means the
        // first attempt.
        requests.push(request);
        return answer(request);
    });
});

afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
    // The address is a stored setting and not a mock, so restoring the mocks would not reset it.
    setServerUrl(null);
});

/** The result or the error of a call, after all its timers have run. */
async function outcome(call: Promise<unknown>): Promise<unknown> {
    // Both handlers are attached before the clock moves. A call that fails while the timers run
    // would otherwise count as an unhandled rejection. Turning errors into text also lets a table
    // hold results and failures in one column.
    const settled = call.then(
        (value) => value,
        (error: Error) => `failed: ${error.message}`,
    );
    // Without this, a call that waits before its next attempt would never settle under the fake
    // clock.
    await vi.runAllTimersAsync();
    return settled;
}

/**
 * The slash in the id shows whether it is escaped: `a/1` has to appear as `a%2F1` in the path.
 */
const artifact = { id: 'a/1', header: 'h', body: 'b', dataEncryptionKey: 'k' };
const listed = { ...artifact, headerVersion: 1, seq: 1, createdAt: 1, updatedAt: 1 };
const change = { header: 'h', expectedHeaderVersion: 3 };

describe('each call', () => {
    // The columns are the expected request, the call, the body sent, the relay's answer, the
    // result and whether a JSON content type is sent. In the first feed row the entry of kind
    // `new` is left out of the items, yet its cursor `aa43` is still returned, and the cursor
    // `aa42` gives the counter 42. In the second, the empty `before` adds no parameter.
    it.each([
        ['GET /v1/artifacts', () => fetchArtifacts(account), undefined, [null, listed], [listed], true],
        ['GET /v1/artifacts/a%2F1', () => fetchArtifact(account, 'a/1'), undefined, artifact, artifact, true],
        ['POST /v1/artifacts', () => createArtifact(account, artifact), artifact, { id: 'a' }, { id: 'a' }, true],
        [
            'POST /v1/artifacts/a1',
            () => updateArtifact(account, 'a1', change),
            change,
            { success: false, error: 'version-mismatch' },
            { success: false, error: 'version-mismatch' },
            true,
        ],
        [
            'DELETE /v1/artifacts/..%2Fsessions',
            () => deleteArtifact(account, '../sessions'),
            undefined,
            'ignored',
            undefined,
            false,
        ],
        ['GET /v1/friends', () => getFriendsList(account), undefined, { friends: [user] }, [user], false],
        ['GET /v1/user/a%2Fb%3F', () => getUserProfile(account, 'a/b?'), undefined, { user }, user, false],
        [
            'GET /v1/user/search?query=a+b%26c',
            () => searchUsersByUsername(account, 'a b&c'),
            undefined,
            { users: [{ ...user, extra: 1 }] },
            [user],
            false,
        ],
        ['POST /v1/friends/add', () => sendFriendRequest(account, 'u'), { uid: 'u' }, { user }, user, true],
        ['POST /v1/friends/remove', () => removeFriend(account, 'u'), { uid: 'u' }, { user }, user, true],
        [
            'GET /v1/feed',
            () => fetchFeed(account),
            undefined,
            { items: [entry, { ...entry, body: { kind: 'new' }, cursor: 'aa43' }], hasMore: false },
            { items: [{ ...entry, counter: 42 }], hasMore: false, cursor: 'aa43' },
            false,
        ],
        [
            'GET /v1/feed?limit=100&after=aa%2B1',
            () => fetchFeed(account, { after: 'aa+1', limit: 100, before: '' }),
            undefined,
            { items: [], hasMore: true },
            { items: [], hasMore: true },
            false,
        ],
        [
            'GET /v1/connect/github/params',
            () => getGitHubOAuthParams(account),
            undefined,
            { url: 'u' },
            { url: 'u' },
            true,
        ],
        ['DELETE /v1/connect/github', () => disconnectGitHub(account), undefined, { success: true }, undefined, false],
        [
            'DELETE /v1/connect/openai',
            () => disconnectService(account, 'openai'),
            undefined,
            { success: true },
            undefined,
            false,
        ],
        ['GET /v1/push-tokens', () => fetchPushTokens(account), undefined, { tokens: [] }, [], true],
        [
            'POST /v1/push-tokens',
            () => registerPushToken(account, 't'),
            { token: 't', provider: 'expo' },
            { success: true },
            undefined,
            true,
        ],
        [
            'DELETE /v1/push-tokens/Expo%5Bt%5D',
            () => unregisterPushToken(account, 'Expo[t]'),
            undefined,
            { success: true },
            undefined,
            true,
        ],
    ])('%s', async (line, call, body, given, result, contentType) => {
        answer = () => json(given);
        expect(await outcome(call())).toEqual(result);
        // Comparing the whole list also proves that the call made exactly one request.
        expect(requests.map((request) => request.line)).toEqual([line]);
        const [request] = requests;
        expect(request?.body).toEqual(body);
        expect(request?.headers.get('authorization')).toBe('Bearer secret');
        // Only the platform is fixed, so the test does not depend on what follows the slash.
        expect(request?.headers.get('x-ombrix-client')).toMatch(/^android\//);
        // `get` gives null for a header that is absent, so the rows with `false` prove that none
        // was sent.
        expect(request?.headers.get('content-type')).toBe(contentType ? 'application/json' : null);
    });
});

describe('refusals and rubbish', () => {
    // The last column counts attempts. A 404 means something different to each call: an error for
    // a list of artifacts, null for a profile, an empty list for a search. Of the two server
    // errors, adding a friend is tried three times at 500, while fetching artifacts stops after
    // one attempt at 503.
    it.each([
        ['fetchArtifacts', () => fetchArtifacts(account), 404, 'failed: Failed to fetch artifacts: 404', 1],
        ['fetchArtifacts', () => fetchArtifacts(account), 503, 'failed: Failed to fetch artifacts: 503', 1],
        ['fetchArtifact', () => fetchArtifact(account, 'a'), 404, 'failed: Artifact not found', 1],
        ['createArtifact', () => createArtifact(account, artifact), 409, 'failed: Artifact ID already exists', 1],
        ['deleteArtifact', () => deleteArtifact(account, 'a'), 400, 'failed: Failed to delete artifact: 400', 1],
        ['getFriendsList', () => getFriendsList(account), 404, 'failed: Failed to get friends list: 404', 1],
        ['getUserProfile', () => getUserProfile(account, 'u'), 404, null, 1],
        ['searchUsersByUsername', () => searchUsersByUsername(account, 'u'), 404, [], 1],
        ['sendFriendRequest', () => sendFriendRequest(account, 'u'), 404, null, 1],
        ['sendFriendRequest', () => sendFriendRequest(account, 'u'), 500, 'failed: Failed to add friend: 500', 3],
        ['fetchFeed', () => fetchFeed(account), 404, 'failed: Failed to fetch feed: 404', 1],
        [
            'registerPushToken',
            () => registerPushToken(account, 't'),
            403,
            'failed: Failed to register push token: 403',
            1,
        ],
    ])('%s at %s', async (_name, call, status, result, attempts) => {
        answer = () => json({ error: 'x' }, status);
        expect(await outcome(call())).toEqual(result);
        expect(requests).toHaveLength(attempts);
    });

    it.each([
        ['fetchArtifacts', () => fetchArtifacts(account), 'failed: Failed to fetch artifacts: the answer is no list'],
        ['getFriendsList', () => getFriendsList(account), []],
        ['getUserProfile', () => getUserProfile(account, 'u'), null],
        ['fetchFeed', () => fetchFeed(account), 'failed: Invalid feed response format'],
        ['registerPushToken', () => registerPushToken(account, 't'), 'failed: Failed to register push token'],
        ['unregisterPushToken', () => unregisterPushToken(account, 't'), 'failed: Failed to unregister push token'],
    ])('%s reads an answer of another shape as its fallback', async (_name, call, result) => {
        // The second value has the field names of a feed, but `items` is a single object, so a
        // check for the mere presence of the fields would let it through.
        for (const rubbish of [null, { items: entry, hasMore: true }]) {
            answer = () => json(rubbish);
            expect(await outcome(call())).toEqual(result);
        }
    });

    it('a relay that is silent or answers without JSON is asked again, and the call ends', async () => {
        // Never settles, so in the race below only the abort signal can end a request.
        const silent = new Promise<Response>(() => {});
        // The first answer has status 200 but is not JSON, so the retry is caused by reading it
        // and not by its status.
        answer = () => (requests.length === 1 ? new Response('<html>') : json({ friends: [user] }));
        expect(await outcome(getFriendsList(account))).toEqual([user]);
        // Replaces the recording stub, so the requests from here on are not added to `requests`.
        vi.stubGlobal('fetch', (_url: string, { signal }: RequestInit) => {
            return Promise.race([
                silent,
                new Promise((_resolve, reject) =>
                    signal?.addEventListener('abort', () => reject(new Error('aborted'))),
                ),
            ]);
        });
        // The clock in `outcome` runs on until the time limit aborts the attempts, and the caller
        // gets the limit's message instead of `aborted`.
        expect(await outcome(getFriendsList(account))).toBe('failed: No answer in time');
    });
});

it('a refusal carries the words of the relay', async () => {
    answer = () => json({ error: 'You cannot add yourself' }, 400);
    // Checks the error object itself, because `outcome` would keep only its message. The clock
    // need not be moved, as this refusal is not followed by a timed retry.
    await expect(sendFriendRequest(account, 'me')).rejects.toMatchObject({
        status: 400,
        detail: 'You cannot add yourself',
    });
});

it('several profiles come in the order of their ids, without those that are missing', async () => {
    // `GET /v1/user/` has 13 characters, so the slice leaves the id: `GET /v1/user/b` gives `b`.
    answer = ({ line }) => (line.endsWith('/gone') ? json({}, 404) : json({ user: { ...user, id: line.slice(13) } }));
    expect(await outcome(getUserProfiles(account, ['b', 'gone', 'a']))).toMatchObject([{ id: 'b' }, { id: 'a' }]);
    expect(await outcome(getUserProfiles(account, []))).toEqual([]);
    // One request for each of the three ids. The call with an empty list added none.
    expect(requests).toHaveLength(3);
});

describe('connected services', () => {
    const openai = () => disconnectService(account, 'openai');

    // With an empty body the client's own wording appears. The relay's text replaces it at 404,
    // which this call lists among its refusals, but not at 500. A 200 that says `success: false`
    // is a failure too.
    it.each([
        [() => getGitHubOAuthParams(account), 400, {}, 'GitHub OAuth not configured'],
        [() => disconnectGitHub(account), 404, {}, 'GitHub account not connected'],
        [() => disconnectGitHub(account), 200, { success: false }, 'Failed to disconnect GitHub account'],
        [openai, 404, { error: 'Never heard of it' }, 'Never heard of it'],
        [openai, 500, { error: 'Oops' }, 'Failed to disconnect openai: 500'],
    ])('refusal %# reaches the caller within seconds', async (call, status, body, message) => {
        answer = () => json(body, status);
        const began = Date.now();
        expect(await outcome(call())).toBe(`failed: ${message}`);
        // `Date.now` is faked as well, so the difference is the waiting that the call asked for,
        // retries included, and not the time the test takes.
        expect(Date.now() - began).toBeLessThan(5_000);
    });

    it.each([
        ['a service', openai],
        ['a push token', () => unregisterPushToken(account, 't')],
    ])('%s that is not found after an answer was lost is gone', async (_name, call) => {
        // The first request may have reached the relay although its answer was lost. A 404 on the
        // repeat therefore counts as success, while a 404 on the first attempt is the refusal in
        // the table above.
        answer = () =>
            requests.length === 1 ? Promise.reject(new TypeError('Network request failed')) : json({}, 404);
        expect(await outcome(call())).toBeUndefined();
    });
});

it('one odd push token costs only itself', async () => {
    const token = { id: 'i', token: 't', createdAt: 1, updatedAt: 2 };
    answer = () => json({ tokens: [null, token] });
    // The null entry is dropped and the valid one is returned unchanged.
    expect(await outcome(fetchPushTokens(account))).toEqual([token]);
});

describe('usage', () => {
    // Local midnight, as the code under test uses the device's time zone too. The test thus holds
    // in any zone.
    const midnight = new Date(2026, 2, 5).getTime() / 1000;

    it.each([
        ['today', midnight, 'hour'],
        ['7days', midnight + 90 - 604_800, 'day'],
        ['30days', midnight + 90 - 2_592_000, 'day'],
    ] as const)('asks for %s in whole seconds', async (period, startTime, groupBy) => {
        // The fraction shows the rounding: 90.7 seconds after midnight has to be sent as 90. The
        // call reads the clock at once, before `outcome` moves it.
        vi.setSystemTime((midnight + 90.7) * 1000);
        answer = () => json({});
        expect(await outcome(getUsageForPeriod(account, period))).toEqual({ usage: [] });
        expect(requests).toMatchObject([{ line: 'POST /v1/usage/query' }]);
        // No session was given, so the body must not contain a `sessionId`.
        expect(requests[0]?.body).toEqual({ startTime, endTime: midnight + 90, groupBy });
    });

    it('reads what can be read of odd entries', async () => {
        // Covers both levels of tolerance: the null entry disappears, while the entry whose
        // `tokens` is a string stays, with an empty record in its place.
        answer = () => json({ usage: [null, { timestamp: 5, tokens: 'many', cost: { a: 1 } }] });
        expect(await outcome(getUsageForPeriod(account, 'today'))).toEqual({
            usage: [{ timestamp: 5, tokens: {}, cost: { a: 1 } }],
        });
    });
});
