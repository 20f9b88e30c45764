/*
 * Runs `loadFile` and `prefetchFiles` against a played computer and judges them by what they
 * return, what they ask for and what ends up in the store's file cache. Each test replaces
 * `apiSocket.sessionRPC`, so requests pass through the real code down to the socket, and the
 * answers are made up there. The cache and the session live in the shared store, so they are set
 * anew before each test, and the spies are removed after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { holdSessions } from '../ops/testing/playedRelay';
import { apiSocket } from '../relay/socket/apiSocket';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { cachedFile, loadFile, resolveFileTarget } from './loadFile';
import { prefetchFiles } from './prefetchFiles';

const target = (path: string) => resolveFileTarget('s', path, '/p');
const read = (text: string) => ({ success: true, content: Buffer.from(text).toString('base64') });
const printed = (stdout: string, exitCode = 0) => ({ success: true, stdout, exitCode });

/** Its shell knows git, but none of the commands that read a file. */
function computer(diff: unknown, file: (path: string) => unknown) {
    // The spy is returned so that a test can count the requests or list their methods.
    return vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(async (_, method, given) => {
        const { command = '', path = '' } = given as { command?: string; path?: string };
        if (method === 'readFile') return file(path) as never;
        // The command that reads a file begins with `test -f`. Its failure makes `loadFile` turn
        // to `readFile`, and every other command gets the answer meant for the diff.
        return (command.startsWith('test -f') ? { success: false, exitCode: 1 } : diff) as never;
    });
}

beforeEach(() => {
    holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: '/p' }) }));
    // A file left in the cache would be skipped by `prefetchFiles`, and would lend its old diff to
    // `loadFile`.
    storage.setState({ sessionFileCache: {} });
});
afterEach(() => vi.restoreAllMocks());

// The limit is a share of the characters: 10 control characters in 100 still pass as text, 11 in
// 100 do not, and tabs do not count. A single zero is enough, even among 999 letters.
it.each([
    ['an empty file', read(''), { content: '', isBinary: false }],
    ['a byte order mark', read('\uFEFFa'), { content: 'a', isBinary: false }],
    ['a tenth of control characters', read('\x01'.repeat(10) + '\t'.repeat(90)), { isBinary: false }],
    ['more than a tenth', read('\x01'.repeat(11) + 'a'.repeat(89)), { content: '', isBinary: true }],
    ['one zero', read(`${'a'.repeat(999)}\0`), { isBinary: true }],
    ['what is not base64', { success: true, content: '!!' }, { isBinary: true }],
])('caches %s', async (_, answer, entry) => {
    computer(printed('+a'), () => answer);
    expect(await loadFile(target('a.txt'))).toBeNull();
    expect(cachedFile(target('a.txt'))).toMatchObject({ ...entry, diff: '+a' });
});

// The diff arrives in each case, yet nothing is stored without the content. An error that is not a
// string gives way to the general message.
it.each([
    [{ success: false, error: 'No such file' }, 'No such file'],
    [{ success: true }, 'Failed to read file'],
    [{ success: false, error: {} }, 'Failed to read file'],
])('caches nothing of the answer %j', async (answer, error) => {
    computer(printed('+a'), () => answer);
    expect(await loadFile(target('a.txt'))).toBe(error);
    expect(cachedFile(target('a.txt'))).toBeUndefined();
});

// A blank answer means that there are no changes, so it replaces the old diff with null. A failed
// one tells nothing about changes, so the old diff stays beside the new text.
it.each([
    [printed('\n'), null],
    [printed('', 128), '+old'],
    [{ success: false }, '+old'],
])('after git has answered %j the diff is %j', async (answer, diff) => {
    storage.getState().applyFileCache('s', '/p/a.txt', 'old', '+old', false);
    computer(answer, () => read('new'));
    await loadFile(target('a.txt'));
    expect(cachedFile(target('a.txt'))).toMatchObject({ content: 'new', diff });
});

it('says that the diff did not arrive, and shows the text that did', async () => {
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(async (_, method, given) => {
        if (method === 'readFile') return read('new') as never;
        const { command } = given as { command: string };
        if (!command.includes('git')) return printed(btoa('new')) as never;
        throw new Error('The computer did not respond');
    });
    expect(await loadFile(target('a.txt'))).toBe('The computer did not respond');
    expect(cachedFile(target('a.txt'))).toMatchObject({ content: 'new', diff: null });
});

it.each([
    ['A.PNG', []],
    // Only the file itself and its size are asked for, because git knows nothing about these two.
    ['../other.txt', ['bash', 'readFile']],
    ['.', ['bash', 'readFile']],
])('for %s it asks %j', async (path, methods) => {
    const calls = computer(printed(''), () => read('a'));
    await loadFile(target(path));
    expect(calls.mock.calls.map(([, method]) => method)).toEqual(methods);
});

// The letters take one to four bytes in UTF-8, so a cut at a fixed number of bytes can fall inside
// one.
it('gives the first whole lines of a long file ahead, and caches all of it with no letter cut in two', async () => {
    const text = 'Жук 漢字 🙂\n'.repeat(100_000);
    computer(printed('+a'), () => read(`\uFEFF${text}`));
    const starts: unknown[] = [];
    // The cache is looked up inside the callback, which shows that the start is handed over before
    // anything is stored, but with the diff already known.
    await loadFile(target('a.txt'), undefined, ({ content, diff }) =>
        starts.push([text.startsWith(content), content.at(-1), diff, cachedFile(target('a.txt'))]),
    );
    expect(starts).toEqual([[true, '\n', '+a', undefined]]);
    expect(cachedFile(target('a.txt'))?.content === text).toBe(true);
});

it('stores nothing once it is called off', async () => {
    const run = new AbortController();
    computer(printed(''), () => {
        run.abort();
        return read('a');
    });
    await loadFile(target('a.txt'), run.signal);
    expect(cachedFile(target('a.txt'))).toBeUndefined();
});

// `x.png` and `known` are passed over, so the two workers begin with `a` and `log:3`. The text of
// `a` is one byte above the limit of 131,072 and is not cached, but its worker goes on to `c`. The
// signal then comes before `d` is begun.
it('prefetches a few at a time what is short, and lets the running loads end', async () => {
    storage.getState().applyFileCache('s', '/p/known', '', null, false);
    const waiting = new Map<string, (text: string) => void>();
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation((_, __, given) => {
        const [, path] = /^test -f "(.*?)"/.exec((given as { command: string }).command) ?? [];
        if (path === undefined) return Promise.resolve(printed('+a'));
        return new Promise((resolve) => waiting.set(path, (text) => resolve(printed(btoa(text)))));
    });
    const run = new AbortController();
    const done = prefetchFiles('s', ['a', 'x.png', 'known', 'log:3', 'c', 'd'], run.signal);
    await expect.poll(() => [...waiting.keys()]).toEqual(['/p/a', '/p/log:3']);
    waiting.get('/p/a')?.('x'.repeat(131_073));
    await expect.poll(() => waiting.has('/p/c')).toBe(true);
    run.abort();
    for (const resolve of waiting.values()) resolve('text');
    await done;
    expect(Object.keys(storage.getState().sessionFileCache.s ?? {})).toEqual(['/p/known', '/p/log:3', '/p/c']);
});

it('keeps what was loaded for the reader while an older text was still being prefetched', async () => {
    computer(printed(btoa('old')), () => undefined);
    const done = prefetchFiles('s', ['a'], new AbortController().signal);
    storage.getState().applyFileCache('s', '/p/a', 'new', null, false);
    await done;
    expect(cachedFile(target('a'))?.content).toBe('new');
});

it('prefetches no file twice at a time', async () => {
    const calls = computer(printed(''), () => undefined);
    const { signal } = new AbortController();
    await Promise.all([prefetchFiles('s', ['a'], signal), prefetchFiles('s', ['a'], signal)]);
    // One load takes two requests, for the diff and for the text. Without the shared set of
    // running loads there would be four.
    expect(calls).toHaveBeenCalledTimes(2);
});

it('prefetches no more than 2 MB in all', async () => {
    const text = printed(btoa('x'.repeat(131_072)));
    const calls = vi
        .spyOn(apiSocket, 'sessionRPC')
        .mockImplementation(async (_, __, given) =>
            (given as { command: string }).command.startsWith('test -f') ? text : printed(''),
        );
    const names = Array.from({ length: 40 }, (_, at) => `${at}.txt`);
    await prefetchFiles('s', names, new AbortController().signal);
    // Each text arrives as 174,764 letters of base64. A worker stops once the sum exceeds
    // 2,097,152 - 4 * 131,072 = 1,572,864, which nine files do with 1,572,876. The tenth is
    // already on its way in the other worker by then.
    expect(calls.mock.calls.length / 2).toBe(10);
});
