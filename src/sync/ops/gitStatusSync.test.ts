/*
 * Checks how git summaries are refreshed, with a fake shell, fake timers and the real store. The
 * shell notes each request in `ran` and takes its reply from `answer`, which a test replaces to
 * make chosen commands fail. Both sample sessions share one folder, so their news ends in one
 * summary under `KEY`. A complete look runs four commands, which is why the tests count `ran` in
 * fours. The last test calls the two parsers directly.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import { delay } from '@/utils/async/time';
import { Listeners } from '@/utils/listeners';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { parseGitStatus, parseGitStatusV2 } from './gitStatus';
import { GitStatusSync } from './gitStatusSync';
import type { BashRequest, BashResult } from './sessionFiles';
import { holdSessions } from './testing/playedRelay';

const KEY = 'm1:/home/ada/app';
/**
 * On branch main, one tracked file is modified but not staged (`.M`), and one file is untracked.
 */
const STATUS = `# branch.head main\n1 .M N... 100644 100644 100644 aa bb a.txt\n? new.txt`;

let git: GitStatusSync;
let ran: { sessionId: string; request: BashRequest }[];
/**
 * The reply is laid over a successful default, so a test names only what differs. An explicit
 * `stdout: undefined` also replaces the default.
 */
let answer: (command: string) => Partial<BashResult>;

beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'error').mockReturnValue();
    storage.setState({ pathGitStatus: {} });
    ran = [];
    // Both diffs get the same numbers, 3 lines added and 1 removed. The rev-parse call gets them
    // too, but there only success and exit code count.
    answer = (command) => ({ stdout: command.includes(' status ') ? STATUS : '3\t1\ta.txt' });
    git = new GitStatusSync(async (sessionId, request) => {
        ran.push({ sessionId, request });
        return { success: true, exitCode: 0, stdout: '', stderr: '', ...answer(request.command) };
    });
    holdSessions(sampleSession(), sampleSession({ id: 's2' }));
});
afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
});

/**
 * Reads the store at each call, so it can be used before and after a refresh.
 */
const status = () => storage.getState().pathGitStatus[KEY];

it('asks four things in the session’s folder, and counts lines of both kinds of change', async () => {
    await git.getSync('s1').invalidateAndAwait();
    expect(ran.map(({ request }) => [request.command, request.cwd, request.timeout])).toEqual([
        [expect.stringContaining(' rev-parse '), '/home/ada/app', 5_000],
        [expect.stringContaining(' status --porcelain=v2 --branch --show-stash '), '/home/ada/app', 40_000],
        [expect.stringMatching(/ diff .*--numstat$/), '/home/ada/app', 40_000],
        [expect.stringMatching(/ diff .*--cached --numstat$/), '/home/ada/app', 40_000],
    ]);
    // Staged and unstaged lines are summed: 3 + 3 added, 1 + 1 removed, so 8 changed.
    expect(status()).toMatchObject({ branch: 'main', isDirty: true, modifiedCount: 1, linesAdded: 6, linesChanged: 8 });
});

describe('what a failure leaves', () => {
    // A status that differs from what `STATUS` yields. It shows whether a failure kept the old
    // summary, replaced it or set it to null.
    const old = parseGitStatusV2('# branch.head old');
    // Exit code -1 means that the computer was not reached, and 128 that the folder is in no
    // repository; only the latter clears the summary. A failed diff with another code still gives
    // a new status, but its output is dropped: the 9 lines of the staged diff count as 0, which
    // leaves the 3 unstaged ones. Output that cannot be parsed throws inside the fetch, which
    // catches it and keeps the old status.
    it.each([
        {
            case: 'a computer that goes on the way',
            failing: ' status ',
            result: { success: false, exitCode: -1 },
            expected: old,
        },
        { case: 'no working copy', failing: 'rev-parse', result: { success: false, exitCode: 128 }, expected: null },
        { case: 'an absent computer', failing: 'rev-parse', result: { success: false, exitCode: -1 }, expected: old },
        { case: 'a lost line', failing: '--cached', result: { success: false, exitCode: -1 }, expected: old },
        { case: 'a failed status', failing: ' status ', result: { success: false }, expected: old },
        {
            case: 'failed line counts',
            failing: '--cached',
            result: { success: false, stdout: '9\t9\tx' },
            expected: expect.objectContaining({ stagedLinesAdded: 0, linesAdded: 3, modifiedCount: 1 }),
        },
        { case: 'rubbish', failing: ' status ', result: { stdout: undefined }, expected: old },
    ])('$case', async ({ failing, result, expected }) => {
        storage.getState().applyGitStatus(KEY, old);
        // Kept in a variable of its own, since the new function would otherwise call itself
        // without end.
        const usual = answer;
        answer = (command) => (command.includes(failing) ? result : usual(command));
        await git.getSync('s1').invalidateAndAwait();
        expect(status()).toEqual(expected);
        // A computer that cannot be reached, such as a closed laptop, is no error for the log.
        if (result.exitCode === -1) expect(console.error).not.toHaveBeenCalled();
    });
});

it('one refresh follows the last of several changes, for all sessions of a folder', async () => {
    // No folder has been looked up for this session yet, so the news is dropped without a timer.
    git.invalidate('s1');
    await vi.runAllTimersAsync();
    expect(ran).toEqual([]);
    expect(git.getSync('s1')).toBe(git.getSync('s2'));
    // Each call restarts the wait of 300 ms. They are 100 ms apart, so none of the waits ends
    // within the loop.
    for (const sessionId of ['s1', 's2', 's1']) {
        await vi.advanceTimersByTimeAsync(100);
        git.invalidate(sessionId);
    }
    // One millisecond short of the wait after the last call.
    await vi.advanceTimersByTimeAsync(299);
    expect(ran).toEqual([]);
    await vi.runAllTimersAsync();
    expect(ran).toHaveLength(4);
});

describe('git rests', () => {
    /** When each look began and ended. */
    let looks: [begin: number, end: number][];
    /** How long each look takes. */
    let took: number;
    let appState: AppLifecycleState;
    const returns = new Listeners<[AppLifecycleState]>();

    beforeEach(() => {
        [looks, took, appState] = [[], 1_000, 'active'];
        // The first command of a look takes the whole time of that look, and the other three
        // answer at once. One entry in `looks` therefore stands for one look.
        const bash = async (_: string, { command }: BashRequest) => {
            if (command.includes('rev-parse')) {
                // Setting the system time does not move this clock, so durations stay right in the
                // cases that change the time of day.
                const begin = performance.now();
                await delay(took);
                looks.push([begin, performance.now()]);
            }
            return { success: true, exitCode: 0, stdout: '', stderr: '', ...answer(command) };
        };
        // Replaces the instance of the outer setup, to control both the duration of a look and the
        // state of the app. Both sessions are then mapped, as `invalidate` ignores unknown ones.
        git = new GitStatusSync(bash, { current: () => appState, subscribe: returns.subscribe });
        git.getSync('s1');
        git.getSync('s2');
    });

    // The rest is three times the work, but at least 5 and at most 30 seconds: 200 ms would give
    // 600 and is raised to 5_000, 4_000 gives 12_000, and 30_000 would give 90_000 and is cut to
    // 30_000. With the clock set back an hour the measured work is negative, which gives the
    // shortest rest; set forward, it gives the longest.
    it.each([
        { work: 200, rest: 5_000 },
        { work: 4_000, rest: 12_000 },
        { work: 30_000, rest: 30_000 },
        { work: 4_000, rest: 5_000, clock: -3_600_000 },
        { work: 4_000, rest: 30_000, clock: 3_600_000 },
    ])('after $work ms of work for $rest ms, with the clock set by $clock', async ({ work, rest, clock }) => {
        took = work;
        for (let second = 0; second < 100; second++) {
            git.invalidate(second % 2 === 0 ? 's1' : 's2');
            await vi.advanceTimersByTimeAsync(1_000);
            // The clock jumps every other second, so at least one jump falls within a look of 4
            // seconds.
            if (clock) vi.setSystemTime(Date.now() + (second % 2 === 0 ? clock : 0));
        }
        const lastNews = performance.now();
        await vi.advanceTimersByTimeAsync(600_000);
        // From the end of one look to the beginning of the next. After `slice(1)`, `index` points
        // at the look before.
        const rests = looks.slice(1).map(([begin], index) => begin - looks[index]![1]);
        // With 30 seconds of work there are three looks, beginning at 0.3, 60.3 and 120.3 seconds,
        // and so two rests.
        expect(rests.length).toBeGreaterThan(1);
        expect(new Set(rests)).toEqual(new Set([rest]));
        // The last change is looked for, once.
        expect(looks.filter(([begin]) => begin > lastNews - 1_000)).toHaveLength(1);
    });

    // Goes straight to the loop, as for a person, without the wait for further news. Afterwards
    // the look is over, but git still rests.
    async function open(sessionId: string): Promise<void> {
        git.getSync(sessionId).invalidate();
        await vi.advanceTimersByTimeAsync(took);
    }

    it('but not from what a person asks for', async () => {
        await open('s1');
        // This news has to wait for the end of the rest. The look that `s2` asks for covers it, as
        // both share the folder, so no third look follows.
        git.invalidate('s1');
        await open('s2');
        expect(looks).toHaveLength(2);
        await vi.runAllTimersAsync();
        expect(looks).toHaveLength(2);
    });

    it('while the app is in the background, until somebody returns', async () => {
        await open('s1');
        // Marks the folder as due during the rest. When the timer fires, the app is already in the
        // background, and the look waits for its return.
        git.invalidate('s1');
        appState = 'background';
        await vi.advanceTimersByTimeAsync(600_000);
        expect(looks).toHaveLength(1);
        appState = 'active';
        returns.tell('active');
        await vi.runAllTimersAsync();
        expect(looks).toHaveLength(2);
    });

    it('and is asked once more after a failure, as that may have been the last change', async () => {
        const usual = answer;
        answer = () => ({ success: false, exitCode: 137 });
        // The first look runs from 300 to 1_300 ms and fails. It is due again after 5 seconds of
        // rest, so the second one begins at 6_300 ms and finds git answering.
        git.followTool('s1');
        await vi.advanceTimersByTimeAsync(3_000);
        answer = usual;
        await vi.advanceTimersByTimeAsync(6_000);
        expect([looks.length, status()?.branch]).toEqual([2, 'main']);
        answer = () => ({ success: false, exitCode: 137 });
        git.invalidate('s1');
        await vi.advanceTimersByTimeAsync(600_000);
        // Two more looks fail. Only the first failure in a row asks for another look, or a broken
        // repository would keep git busy for ever.
        expect(looks).toHaveLength(4);
    });
});

it.each([
    { case: 'has ended', sessions: [sampleSession({ active: false }), sampleSession({ id: 's2' })] },
    { case: 'is gone', sessions: [sampleSession({ id: 's2' })] },
    {
        case: 'works elsewhere',
        sessions: [sampleSession({ metadata: sampleMetadata({ path: '/else' }) }), sampleSession({ id: 's2' })],
    },
])('another session’s shell answers when the first one $case', async ({ sessions }) => {
    // The loop was created for `s1` and goes on passing that id. Which session runs the commands
    // is chosen anew at each look.
    const loop = git.getSync('s1');
    git.getSync('s2');
    holdSessions(...sessions);
    await loop.invalidateAndAwait();
    expect(new Set(ran.map(({ sessionId }) => sessionId))).toEqual(new Set(['s2']));
    expect(status()?.branch).toBe('main');
});

it('a look tells of rewritten files only after a tool that may have written, also where the first look failed', async () => {
    const rewrittenAt = () => storage.getState().pathRewrittenAt[KEY];
    const loop = git.getSync('s1');
    await loop.invalidateAndAwait();
    await loop.invalidateAndAwait();
    expect(rewrittenAt()).toBeUndefined();

    const usual = answer;
    // Both the look and its one repetition fail. The mark that a tool may have written must
    // outlive them, or the rewrite would never be told.
    answer = () => ({ success: false, exitCode: -1 });
    git.followTool('s1');
    await vi.runAllTimersAsync();
    expect(rewrittenAt()).toBeUndefined();
    answer = usual;
    vi.advanceTimersByTime(1_000);
    await loop.invalidateAndAwait();
    const told = rewrittenAt();
    expect(told).toBe(Date.now());
    // A successful look has used up the mark, so a later one leaves the time as it was.
    vi.advanceTimersByTime(1_000);
    await loop.invalidateAndAwait();
    expect(rewrittenAt()).toBe(told);
});

it('the summary goes with the last session of its folder', async () => {
    const loop = git.getSync('s1');
    git.getSync('s2');
    await loop.invalidateAndAwait();
    // The folder is still mapped to `s2`, so its loop and its summary stay.
    git.clearForSession('s1');
    expect([git.getSync('s2') === loop, status()?.branch]).toEqual([true, 'main']);
    // Leaves a timer waiting when the last session goes. Neither that timer nor the loop still
    // held here may run git again, so the count stays at four.
    git.invalidate('s2');
    git.clearForSession('s2');
    expect(status()).toBeNull();
    await vi.runAllTimersAsync();
    await loop.invalidateAndAwait();
    expect(ran).toHaveLength(4);
});

it('news of a session leads to its folder as it is by now, also if that was unknown before', async () => {
    holdSessions(sampleSession({ metadata: sampleMetadata({ machineId: undefined }) }));
    // Without a key this returns a loop that does nothing and maps no session, so the later news
    // has to look up the folder itself.
    git.getSync('s1').invalidate();
    for (const [path, hear] of [
        ['/home/ada/app', () => git.follow('s1')],
        ['/home/ada/other', () => git.followTool('s1')],
    ] as const) {
        holdSessions(sampleSession({ metadata: sampleMetadata({ path }) }));
        hear();
        await vi.runAllTimersAsync();
        expect(storage.getState().pathGitStatus[`m1:${path}`]?.branch).toBe('main');
    }
});

it('a session that names no folder has nothing to refresh', async () => {
    holdSessions(sampleSession({ metadata: sampleMetadata({ machineId: undefined }) }));
    await git.getSync('s1').invalidateAndAwait();
    git.invalidate('s1');
    await vi.runAllTimersAsync();
    expect(ran).toEqual([]);
});

it('summaries of a clean copy, of one with everything, and of the older output', () => {
    const clean = parseGitStatusV2('# branch.head main');
    expect(clean).toMatchObject({ isDirty: false, stagedCount: 0, linesChanged: 0, upstreamBranch: null });
    expect(clean).not.toHaveProperty('stashCount');
    expect(clean).not.toHaveProperty('aheadCount');
    expect(parseGitStatusV2('# branch.upstream o/m\n# branch.ab +1 -2\n# stash 3')).toMatchObject({
        branch: null,
        upstreamBranch: 'o/m',
        aheadCount: 1,
        behindCount: 2,
        stashCount: 3,
    });
    // An empty branch name becomes null. Unstaged 1 and staged 3 make 4 lines added; the 2 removed
    // are all unstaged.
    expect(parseGitStatus('', ' M a\n?? b', '1\t2\ta', '3\t0\ta')).toMatchObject({
        branch: null,
        modifiedCount: 1,
        untrackedCount: 1,
        linesAdded: 4,
        linesRemoved: 2,
        unstagedLinesRemoved: 2,
        stagedLinesAdded: 3,
    });
});
