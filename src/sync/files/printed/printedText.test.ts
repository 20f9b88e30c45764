/*
 * Loads files from a temporary folder through the real shell and checks which calls that takes.
 * `playComputer` puts a spy in the place of the relay call, runs each command with `sh`, and
 * returns the growing list of what was asked for: a version, a piece or a whole file. Its
 * `beforeCall` can change the file or drop the answer at a chosen call. A new session before each
 * test keeps texts held from an earlier one from sparing it a call.
 */
import { execFile, execFileSync } from 'node:child_process';
import {
    appendFileSync,
    mkdirSync,
    mkdtempSync,
    readFileSync,
    rmSync,
    symlinkSync,
    truncateSync,
    writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { holdSessions } from '../../ops/testing/playedRelay';
import { apiSocket } from '../../relay/socket/apiSocket';
import { storage } from '../../storage/storage';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { cachedFile, loadFile, resolveFileTarget } from '../loadFile';
import { prefetchFiles } from '../prefetchFiles';

/** Long files in a real folder, read by the real shell. */

const folder = mkdtempSync(join(tmpdir(), 'long-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Quotes, a dollar sign, backticks, a backslash and a line break would each change the command if
 * the path stood in it unquoted.
 */
const file = join(folder, `it's "long" $HOME \`id\` \\ %s\n 漢.txt`);
/** Each test has a session of its own, for which nothing has been fetched yet. */
const target = { sessionId: '', absolutePath: file, inGit: null };
let sessions = 0;
/** Longer than two pieces, with characters of several bytes where the pieces meet. */
const text = (word: string) => `${word} 漢字 🙂\n`.repeat(30_000);
const shown = () => cachedFile(target)?.content;

let longestAnswer = 0;

/** `beforeCall` gets the number of the call, and returns whether that call gets an answer. */
function playComputer(beforeCall: (call: number) => boolean = () => true) {
    const asked: string[] = [];
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(async (_, method, given) => {
        const { command = '' } = given as { command?: string };
        const kind = method === 'readFile' ? 'whole' : command.startsWith('{') ? 'piece' : 'version';
        asked.push(kind);
        if (!beforeCall(asked.length)) throw new Error('No answer');
        return new Promise((resolve) =>
            execFile('sh', ['-c', command], { cwd: folder, maxBuffer: 1e9 }, (error, stdout, stderr) => {
                longestAnswer = Math.max(longestAnswer, stdout.length);
                resolve({ success: !error, stdout, stderr, exitCode: error ? 1 : 0 } as never);
            }),
        );
    });
    return asked;
}

beforeEach(() => {
    target.sessionId = `s${++sessions}`;
    holdSessions(sampleSession({ id: target.sessionId, metadata: sampleMetadata({ path: folder }) }));
    storage.setState({ sessionFileCache: {} });
    writeFileSync(file, text('one'));
});

it('reads a long file in pieces, whatever its name, shows its start ahead, and fetches it again only when it has changed', async () => {
    const asked = playComputer();
    const starts: string[] = [];
    await loadFile(target, undefined, ({ content }) => starts.push(content));
    expect(shown() === text('one')).toBe(true);
    expect([starts.length, text('one').startsWith(starts[0]!), starts[0]!.at(-1)]).toEqual([1, true, '\n']);
    // The 30,000 lines of 16 bytes make 480,000, more than the 393,216 that come at once, and need
    // three pieces of at most 196,608.
    expect(asked).toEqual(['version', 'piece', 'piece', 'piece']);
    await loadFile(target);
    expect([asked.length, shown() === text('one')]).toEqual([5, true]);
    writeFileSync(file, text('two'));
    await loadFile(target);
    expect([asked.length, shown() === text('two')]).toEqual([9, true]);
});

it('leaves out what is written behind the end meanwhile, and begins anew where the file is another one', async () => {
    const asked = playComputer((call) => {
        // Call 3 asks for the second piece. The commands read no further than the length of the
        // version, so its checksum stays the same.
        if (call === 3) appendFileSync(file, 'more');
        return true;
    });
    await loadFile(target);
    expect([asked.length, shown() === text('one')]).toEqual([4, true]);

    // This puts a new function behind the same spy, and counts from one again. The checksum that
    // follows the piece no longer fits, so the reader asks for a version once more.
    const again = playComputer((call) => {
        if (call === 3) writeFileSync(file, text('two'));
        return true;
    });
    await loadFile(target);
    expect([again.filter((kind) => kind === 'version').length, shown() === text('two')]).toEqual([2, true]);
});

it('goes on after a lost line with the piece that is missing', async () => {
    // Call 4 is the third piece. The first two stay held, so the second attempt needs a version
    // and one piece.
    const asked = playComputer((call) => call !== 4);
    expect(await loadFile(target)).toBe('No answer');
    expect(shown()).toBeUndefined();
    expect(await loadFile(target)).toBeNull();
    expect([asked.slice(4), shown() === text('one')]).toEqual([['version', 'piece'], true]);
});

it('never asks for a long file in one answer because the question for its length was lost', async () => {
    // A lost answer must not pass for a missing `base64`, for which the whole file would be read
    // at once.
    const asked = playComputer((call) => call > 1);
    expect([await loadFile(target), asked]).toEqual(['No answer', ['version']]);
});

it('two who read the same file share the pieces that are on their way', async () => {
    const asked = playComputer();
    const answer = vi.mocked(apiSocket.sessionRPC).getMockImplementation()!;
    let [answers, release] = [0, () => {}];
    const areBothThere = new Promise<void>((resolve) => {
        release = resolve;
    });
    vi.mocked(apiSocket.sessionRPC).mockImplementation(async (...call) => {
        const answered = await answer(...call);
        // Neither gets a version before both have asked, so both read the pieces at the same time.
        // Otherwise one could be done before the other begins, and nothing would be shared.
        if (++answers === 2) release();
        await areBothThere;
        return answered as never;
    });
    await Promise.all([loadFile(target), loadFile(target)]);
    expect([asked.filter((kind) => kind === 'piece').length, shown() === text('one')]).toEqual([3, true]);
});

it.each([
    ['asks for the next piece while the last one is on its way', 100, 2],
    ['asks for one piece at a time on a slow line', 2_000, 1],
])('%s', async (_, milliseconds, most) => {
    let [now, running, together] = [0, 0, 0];
    vi.spyOn(Date, 'now').mockImplementation(() => now);
    playComputer();
    const answer = vi.mocked(apiSocket.sessionRPC).getMockImplementation()!;
    vi.mocked(apiSocket.sessionRPC).mockImplementation(async (...call) => {
        together = Math.max(together, ++running);
        const answered = await answer(...call);
        // The clock moves only here, by 100 or 2,000 for each answer. A piece counts as quick
        // below 1,000, and only then is the next one asked for early. The first piece has none
        // beside it in either case.
        now += milliseconds;
        running--;
        return answered as never;
    });
    await loadFile(target);
    vi.mocked(Date.now).mockRestore();
    expect([shown() === text('one'), together]).toEqual([true, most]);
});

it('opens a short file with one call for its text and one for its diff', async () => {
    const asked = playComputer();
    writeFileSync(join(folder, 'short'), 'short');
    const short = resolveFileTarget(target.sessionId, 'short', folder);
    await loadFile(short);
    expect([asked.length, cachedFile(short)?.content]).toEqual([2, 'short']);
});

it('a computer without "base64" reads the file itself, unless it is too large', async () => {
    const tools = join(folder, 'tools');
    mkdirSync(tools);
    // Linked while `which` can still be found. `test`, `echo` and `command` are part of the shell
    // and need no link.
    for (const tool of ['sh', 'head', 'wc', 'cksum', 'tr']) {
        symlinkSync(execFileSync('which', [tool], { encoding: 'utf8' }).trim(), join(tools, tool));
    }
    vi.stubEnv('PATH', tools);
    onTestFinished(() => void vi.unstubAllEnvs());
    const asked = playComputer();
    const shell = vi.mocked(apiSocket.sessionRPC).getMockImplementation()!;
    vi.mocked(apiSocket.sessionRPC).mockImplementation(async (...call) => {
        const answer = await shell(...call);
        return call[1] === 'readFile' ? ({ success: true, content: readFileSync(file, 'base64') } as never) : answer;
    });
    for (const content of ['short', text('one')]) {
        writeFileSync(file, content);
        await loadFile(target);
        expect(shown() === content).toBe(true);
    }
    // The length is compared before `base64` is looked for, so the version line comes even here,
    // and the file is not read as a whole.
    truncateSync(file, 10 * 1024 * 1024 + 1);
    expect(await loadFile(target)).toBe('This file is too large to preview on the phone.');
    expect(asked).toEqual(['version', 'whole', 'version', 'whole', 'version']);
});

it('fetches no more of what is not text or too large than it needs to know that', async () => {
    const asked = playComputer();
    writeFileSync(file, Buffer.alloc(2_000_000));
    await loadFile(target);
    // The 2,000,000 zero bytes would fill eleven pieces, but the first is enough to tell that they
    // are not text.
    expect([asked, cachedFile(target)?.isBinary]).toEqual([['version', 'piece'], true]);
    truncateSync(file, 10 * 1024 * 1024 + 1);
    expect(await loadFile(target)).toBe('This file is too large to preview on the phone.');
    expect(asked).toEqual(['version', 'piece', 'version']);
});

it('brings the diff of a file that was written anew in pieces, too, also after a lost line, and not again while it is the same', async () => {
    const git = (...words: string[]) => String(execFileSync('git', words, { cwd: folder, maxBuffer: 1e9 }));
    writeFileSync(join(folder, 'lock'), text('one'));
    git('init', '-q');
    git('add', 'lock');
    writeFileSync(join(folder, 'lock'), text('two'));
    const changed = resolveFileTarget(target.sessionId, 'lock', folder);
    longestAnswer = 0;
    // The connection is lost only during a piece of the diff.
    const asked = playComputer((call) => call !== 5);
    await loadFile(changed);
    // Calls 1 and 2 ask for both versions and the diff is read first, so call 5 is its third
    // piece. The text arrives all the same.
    expect([cachedFile(changed)?.diff, cachedFile(changed)?.content === text('two')]).toEqual([null, true]);
    const before = asked.length;
    await loadFile(changed);
    expect(cachedFile(changed)?.diff === git('diff', 'lock')).toBe(true);
    expect(asked.slice(before, before + 3)).toEqual(['version', 'version', 'piece']);
    expect(longestAnswer).toBeLessThan(600_000);
    const after = asked.length;
    await loadFile(changed);
    expect(asked.slice(after)).toEqual(['version', 'version']);

    // Now the whole diff arrives, and the connection is lost during the text.
    writeFileSync(join(folder, 'lock'), text('six'));
    // Every line is removed and added with a sign before it, 2 × 30,000 × 17 bytes, so the diff
    // takes six pieces. With the two versions this gives 8, and call 9 is the first piece of the
    // text.
    const untilText = 2 + Math.ceil(Buffer.byteLength(git('diff', 'lock')) / 196_608);
    const again = playComputer((call) => call !== untilText + 1);
    expect(await loadFile(changed)).toBe('No answer');
    await loadFile(changed);
    // The diff is held by now, so the three pieces are those of the text.
    expect(again.slice(untilText + 1)).toEqual(['version', 'version', 'piece', 'piece', 'piece']);

    storage.setState({ sessionFileCache: {} });
    longestAnswer = 0;
    await prefetchFiles(target.sessionId, ['lock'], new AbortController().signal);
    // The mark of a version line alone has 15 characters, so neither a version nor a long text has
    // been printed.
    expect(longestAnswer).toBeLessThan(10);
});
