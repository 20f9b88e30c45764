/*
 * Exercises the per-session file search against a mocked listing command: how its output becomes
 * entries, how a search yields, reports and ends, and when the command is asked again. `listing`
 * builds a fresh cache over a mock that answers with the given text; tests that also need a
 * project list construct the cache themselves. What `holdSessions` puts in place decides whether
 * the code under test takes a session for online, asleep or on Windows. Ages of listings are
 * tested by moving a fake `Date`.
 */
import Fuse from 'fuse.js';
import { afterEach, expect, it, vi } from 'vitest';
import { projectFileAt } from '../files/projectFiles';
import type { RipgrepResult } from '../ops/sessionFiles';
import { holdSessions } from '../ops/testing/playedRelay';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { fuseOptions } from './fuzzyIndex';
import { FILE_SEARCH, FileSearchCache } from './suggestionFile';

// The clock, the spied objects and the held sessions are shared by all tests here, so whatever one
// test left behind would reach the next.
afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
    holdSessions();
});

/**
 * `paths` turns the null of an ended search into undefined through `?.`, so a test can tell it
 * from an empty result, which stays an empty array.
 */
function listing(stdout: string) {
    const ripgrep = vi.fn(async (): Promise<RipgrepResult> => ({ success: true, stdout }));
    const cache = new FileSearchCache(ripgrep);
    const paths = async (query = '', signal?: AbortSignal) =>
        (await cache.search('s1', query, { signal }))?.map(({ fullPath }) => fullPath);
    return { ripgrep, cache, paths };
}

const words = ['user', 'users', 'index', 'parser', 'Router', 'store', 'test'];
/**
 * The number at the end keeps the paths distinct, while the few words repeat and so give many
 * similar matches. Entry 12, for example, is `index/user1/store12.ts`.
 */
const many = Array.from(
    { length: 700 },
    (_, at) => `${words[at % 5]}/${words[at % 3]}${at % 11}/${words[at % 7]}${at}.ts`,
);

it('lists files in their order, then each folder once', async () => {
    // The blank line, the carriage return and the path of 200,000 characters must leave no trace
    // in the entries.
    const { cache, ripgrep } = listing(`src/a.txt\n \nsrc/lib/b.txt\r\n${'x/'.repeat(100_000)}\nREADME`);
    // `Object.values` makes the order of an entry's properties part of the expectation.
    expect((await cache.search('s1', ''))?.map(Object.values)).toEqual([
        ['a.txt', 'src/', 'src/a.txt', 'file'],
        ['b.txt', 'src/lib/', 'src/lib/b.txt', 'file'],
        ['README', '', 'README', 'file'],
        ['src/', '', 'src/', 'folder'],
        ['lib/', 'src/', 'src/lib/', 'folder'],
    ]);
    expect(ripgrep.mock.calls).toEqual([['s1', ['--files', '--follow']]]);
});

it.each([
    ['C:\\work', ['View.tsx', 'src/']],
    ['/work', ['src\\View.tsx']],
])('a "\\" in a listing of %s', async (path, names) => {
    // Only on Windows does a backslash separate folders, so only there does `src/` appear.
    // Elsewhere it is a legal character in a file's name, and the listing holds a single file.
    holdSessions(sampleSession({ id: 's1', metadata: sampleMetadata({ path }) }));
    const { cache } = listing('src\\View.tsx\n');
    expect((await cache.search('s1', ''))?.map(({ fileName }) => fileName)).toEqual(names);
});

it.each(['u', 'usr', 'user', 'pasrer', 'ROUTER12', 'index/user', 'store 5', '^test', '!user', "'ex1 | ts$", 'qqq'])(
    'finds in slices what one search over everything finds: %s',
    async (query) => {
        const { cache } = listing(many.join('\n'));
        const found = await cache.search('s1', query, { limit: 50 });
        // The expectation comes from Fuse itself, so both the matches and their order have to
        // agree. This has to follow the search, because `getAllFiles` asks for no listing and
        // would be empty before it.
        const plain = new Fuse(cache.getAllFiles('s1'), fuseOptions(FILE_SEARCH)).search(query, { limit: 50 });
        expect(found).toEqual(plain.map(({ item }) => item));
    },
);

it('lets other work in while it searches, and ends when asked to', async () => {
    const { paths } = listing(many.join('\n'));
    // With the names already here, the abort below meets the search itself and not the wait for a
    // listing.
    await paths();
    let now = 0;
    // Each reading of the clock is 100 ms after the last, so a few readings look like a long
    // search.
    vi.spyOn(performance, 'now').mockImplementation(() => (now += 100));
    const newer = new AbortController();
    // The timer can fire only if the search gives up the event loop. A search that ran through, or
    // only awaited settled promises, would return its matches.
    setTimeout(() => newer.abort());
    expect(await paths('user', newer.signal)).toBeUndefined();
});

it('shows the best so far of a long search, ever more seldom', async () => {
    const { cache } = listing(many.join('\n'));
    await cache.search('s1', '');
    let now = 0;
    vi.spyOn(performance, 'now').mockImplementation(() => (now += 50));
    const glimpses: number[] = [];
    const found = await cache.search('s1', 'user', { limit: 50, onGlimpse: (best) => glimpses.push(best.length) });
    expect(glimpses.length).toBeGreaterThan(1);
    expect(glimpses.length).toBeLessThan(8);
    // Equality with the sorted copy shows that no glimpse has fewer entries than the one before,
    // nor the final result fewer than the last glimpse. The comparator is needed because a plain
    // `sort` compares as text and puts 10 before 9.
    expect([...glimpses, found!.length]).toEqual([...glimpses, found!.length].sort((one, other) => one - other));
});

it('shares one listing for five minutes, and keeps it when the next fails', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.spyOn(console, 'error').mockReturnValue();
    const { ripgrep, paths } = listing('a');
    // The second search queues at the lock and then finds a listing that has just ended, so it
    // asks for none.
    await Promise.all([paths(), paths()]);
    // An age of exactly 300,000 ms is still valid; the one millisecond added further down makes it
    // too old.
    vi.advanceTimersByTime(300_000);
    await paths();
    expect(ripgrep).toHaveBeenCalledTimes(1);

    vi.advanceTimersByTime(1);
    for (const answer of [{ success: false }, { success: true, stdout: 7 }, null]) {
        // A failure leaves `lastRefresh` as it was, so each turn asks again and still answers with
        // the old names.
        ripgrep.mockResolvedValueOnce(answer as RipgrepResult);
        expect(await paths()).toEqual(['a']);
    }
    // Answers given once form a queue, so receiving `b` also shows that the three failed ones were
    // used up.
    ripgrep.mockResolvedValueOnce({ success: true, stdout: 'b' });
    expect(await paths()).toEqual(['b']);
});

it('asks an offline session once, and goes on with the names that are known', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const told = vi.spyOn(console, 'error').mockReturnValue();
    const ripgrep = vi.fn(async (): Promise<RipgrepResult> => ({ success: true, stdout: 'a' }));
    const listProject = vi.fn(async () => undefined);
    const cache = new FileSearchCache(ripgrep, listProject);
    await cache.search('s1', '');
    holdSessions(sampleSession({ id: 's1', active: false }));
    ripgrep.mockResolvedValue({ success: false, error: 'Away' });
    vi.advanceTimersByTime(300_001);
    expect((await cache.search('s1', ''))?.length).toBe(1);
    // The second question fails while the session is offline, which ends the refresh before the
    // project list is tried.
    expect([ripgrep.mock.calls.length, listProject.mock.calls.length]).toEqual([2, 0]);
    // The search did not wait for its refresh, so the error may be reported only after the result.
    await vi.waitFor(() => expect(told.mock.calls).toEqual([['FileSearchCache: Failed to fetch files', 'Away']]));
});

it('a question to a computer that has fallen asleep since keeps no search from the names that are known', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const { ripgrep, paths } = listing('a');
    await paths();
    vi.advanceTimersByTime(300_001);
    holdSessions(sampleSession({ id: 's1', active: true }));
    // This answer never comes, so the refresh holds the lock to the end of the test. The last
    // search can succeed only by not waiting for its turn.
    ripgrep.mockReturnValueOnce(new Promise(() => {}));
    const newer = new AbortController();
    const search = paths('', newer.signal);
    // The order matters: the first search began while the session was active and therefore waits,
    // until the abort ends it.
    holdSessions(sampleSession({ id: 's1', active: false }));
    newer.abort();
    expect([await search, await paths()]).toEqual([undefined, ['a']]);
});

it('does not ask for a list that was too long again for a minute, if there is no repository to list the files', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    holdSessions(sampleSession());
    const ripgrep = vi.fn(async (): Promise<RipgrepResult> => ({ success: true, stdout: 'a' }));
    const cache = new FileSearchCache(ripgrep, async () => null);
    const search = async () => [(await cache.search('s1', ''))?.length, ripgrep.mock.calls.length];
    await search();
    ripgrep.mockResolvedValue({ success: false });
    vi.advanceTimersByTime(300_001);
    // The first search asks in vain and notes the time; names are known, so it does not try twice.
    // The second falls within the rest and does not ask.
    expect([await search(), await search()]).toEqual([
        [1, 2],
        [1, 2],
    ]);
    // The rest is over at exactly 60,000 ms, so the third question goes out.
    vi.advanceTimersByTime(60_000);
    expect(await search()).toEqual([1, 3]);
});

it.each([
    ['has names at once if only the first answer was lost', { success: true, stdout: 'a' }, [1, 2], [1, 2]],
    ['has none for a minute if no answer comes whole', { success: false }, [0, 2], [0, 2]],
])('a folder without a repository %s', async (_, second, ...searches) => {
    holdSessions(sampleSession());
    const ripgrep = vi.fn(async (): Promise<RipgrepResult> => second);
    ripgrep.mockResolvedValueOnce({ success: false });
    const cache = new FileSearchCache(ripgrep, async () => null);
    const search = async () => [(await cache.search('s1', ''))?.length, ripgrep.mock.calls.length];
    // Without any names, a failed answer and no repository lead to a second attempt within the
    // same search, hence two calls. The next search adds none: it either has fresh names or falls
    // within the rest.
    expect([await search(), await search()]).toEqual(searches);
});

it('does not keep an outdated search waiting for a silent computer, nor ask again for it', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const { ripgrep, paths } = listing('a');
    let fail = () => {};
    ripgrep.mockReturnValueOnce(new Promise((resolve) => (fail = () => resolve({ success: false }))));
    for (const query of ['a', 'ab', 'abc']) {
        const newer = new AbortController();
        const search = paths(query, newer.signal);
        // Aborting before the question is out would skip the listing altogether.
        await vi.waitFor(() => expect(ripgrep).toHaveBeenCalled());
        newer.abort();
        expect(await search).toBeUndefined();
    }
    fail();
    // The first question and this search's own make two. The aborted searches for `ab` and `abc`
    // leave the lock without asking.
    expect([await paths(), ripgrep.mock.calls.length]).toEqual([['a'], 2]);
});

it('takes the list of all files where the names are too long for one answer, and does not ask for that answer again', async () => {
    // All timers are faked here, because the pauses between attempts at the project list have to
    // pass without real waiting.
    vi.useFakeTimers();
    holdSessions(sampleSession());
    const ripgrep = vi.fn(async (): Promise<RipgrepResult> => {
        holdSessions(sampleSession({ active: false }));
        return { success: false, error: 'Connection lost' };
    });
    const files = Array.from({ length: 20_000 }, (_, at) => projectFileAt(`packages/part/file${at}.ts`));
    // The project list goes unanswered twice and arrives at the third of four attempts. Four are
    // allowed because the session was online before the first question, though its answer took it
    // offline.
    const away = [undefined, undefined];
    const cache = new FileSearchCache(ripgrep, async () => (away.length > 0 ? away.pop() : { files, fetchedAt: 0 }));
    const found = cache.search('s1', 'file19999');
    await vi.runAllTimersAsync();
    expect((await found)?.[0]?.fullPath).toBe('packages/part/file19999.ts');
    // The listing is now too old, but its roughly 529,000 characters marked the session as long,
    // so the refresh goes straight to the project list and the command's count stays at 1.
    vi.setSystemTime(Date.now() + 600_000);
    const again = cache.search('s1', '');
    await vi.runAllTimersAsync();
    expect([(await again)?.length, ripgrep.mock.calls.length]).toEqual([10, 1]);
});
