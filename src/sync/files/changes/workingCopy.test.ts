/*
 * Plays the relay by putting a spy on `apiSocket.sessionRPC`, and checks how working copy changes
 * become list items. The first tests cover the parts one by one: the order of the list, then one
 * answer per file passed through `fetchWorkingCopyFile` and `workingCopyItem`. The later group
 * drives `WorkingCopyDiffs`, whose calls wait in `open` until a test replies through `answer`,
 * while `items` holds the latest list it passed on. Timers are fake there, so a request that waits
 * for a timer appears only after `answer` or an explicit run of the timers.
 */
import { afterEach, beforeEach, describe, expect, it, type Mock, vi } from 'vitest';
import { holdSessions } from '../../ops/testing/playedRelay';
import type { GitFileStatus, GitStatusFiles } from '../../records';
import { apiSocket } from '../../relay/socket/apiSocket';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { versionMark } from '../printed/printedText';
import type { DiffListItem } from './diffListItem';
import { fetchWorkingCopyFile } from './fetchWorkingCopyFile';
import { WorkingCopyDiffs } from './WorkingCopyDiffs';
import { listChangedFiles, workingCopyItem } from './workingCopyItems';

/**
 * The counts of 7 stand for git's list. A row that expects 7 shows that the list's count stayed,
 * and another number shows that it was counted from the content.
 */
const file = (fullPath: string, fields: Partial<GitFileStatus> = {}): GitFileStatus => ({
    fullPath,
    fileName: fullPath,
    filePath: '',
    status: 'modified',
    isStaged: false,
    linesAdded: 7,
    linesRemoved: 7,
    ...fields,
});
const untracked = (path: string) => file(path, { status: 'untracked' });
/**
 * New files are read as base64, unlike patches, which arrive as plain text.
 */
const printed = (text: string) => ({ success: true, exitCode: 0, stdout: btoa(text) });

// The session's folder is `/p`, so that `../a` lies outside it.
beforeEach(() => holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: '/p' }) })));
afterEach(() => vi.restoreAllMocks());

it('lists each file once, in the order of a dictionary', () => {
    const staged = file('b', { isStaged: true });
    // `b` is on both sides and must come out as the staged entry. `C` goes last because a collator
    // compares letters before case, while a plain sort by character codes would put it first.
    const lists = { stagedFiles: [staged], unstagedFiles: [file('C'), file('b'), file('a')] };
    const files = listChangedFiles({ ...lists, branch: null, totalStaged: 1, totalUnstaged: 3 });
    expect(files).toEqual([file('a'), staged, file('C')]);
});

// Each row gives a file, the relay's answer and the fields that must match; other fields of the
// item are not compared. The patch row has one `-` and two `+` lines, so its counts replace the 7
// and 7 of the list. The long text is 524,289 characters, one more than 512 × 1024, and the text
// of 20,001 line breaks likewise stands for too many lines. The picture's base64 comes in two
// lines, which must be joined to `AAAA`.
it.each([
    [file('a'), { success: true, stdout: '@@ -1 +1,2 @@\n-a\n+b\n+c\n' }, { additions: 2, deletions: 1 }],
    [file('a'), { success: false, error: 'Timed out' }, { error: 'Timed out', additions: 7 }],
    [file('a'), { success: false, error: { odd: 1 } }, { error: 'Failed to fetch diff' }],
    [file('../a'), printed('x'), { error: 'File is outside the session root.' }],
    [untracked('a'), printed('x\ny\n'), { kind: 'added', additions: 2, deletions: 0 }],
    [untracked('a.svg'), printed('x\ny'), { additions: 2 }],
    [untracked('a'), printed(''), { additions: 0, error: null, message: 'File is empty' }],
    [untracked('a'), { success: false }, { error: 'Failed to read file' }],
    [untracked('a'), { success: true, stdout: '!' }, { error: 'Failed to decode file' }],
    [untracked('a'), printed('a\0'), { message: 'Binary file not shown' }],
    [untracked('a'), printed('x'.repeat(524_289)), { message: 'This file is too large to preview on the phone.' }],
    [untracked('a'), printed('\n'.repeat(20_001)), { message: 'This file has too many lines to preview here.' }],
    [
        file('a.PNG'),
        { success: true, stdout: 'AA\nAA\n' },
        { image: { before: 'data:image/png;base64,AAAA', after: 'data:image/png;base64,AAAA' } },
    ],
    [file('a.jpg'), { success: false, error: 'Away' }, { error: 'Away', kind: 'modified' }],
])('makes an item of answer %#', async (entry, answer, item) => {
    // Every call gets the same answer, which is why the picture is equal before and after.
    vi.spyOn(apiSocket, 'sessionRPC').mockResolvedValue(answer);
    expect(workingCopyItem(await fetchWorkingCopyFile('s', entry, false))).toMatchObject(item);
});

it('asks nothing about a new file whose name tells that it is no text', async () => {
    const calls = vi.spyOn(apiSocket, 'sessionRPC');
    const item = workingCopyItem(await fetchWorkingCopyFile('s', untracked('a.pdf'), false));
    expect([item.message, calls.mock.calls]).toEqual(['Binary file not shown', []]);
});

describe('the diffs of a list', () => {
    // Calls that have not been answered yet, oldest first.
    let open: { command: string; answer: (text: string | null) => void }[];
    let items: DiffListItem[];
    let diffs: WorkingCopyDiffs;
    let askedAnew: Mock<() => void>;
    // Takes the path from the first quoted part of each command, without a leading `/p/`. Both
    // `"/p/a"` and `"a"` give `a`, so tests need not know which form a command uses.
    const asked = () => open.map(({ command }) => /"\/?(?:p\/)?([^"]*)"/.exec(command)?.[1]);
    // One entry per item: its error, else its patch or new text, else null if nothing is held.
    const texts = () =>
        items.map(({ error, source }) => error ?? (source?.kind === 'patch' ? source.patch : source?.newText) ?? null);
    const status = (...files: GitFileStatus[]): GitStatusFiles => ({
        ...{ stagedFiles: [], unstagedFiles: files, branch: null },
        ...{ totalStaged: 0, totalUnstaged: files.length },
    });
    /** Answers all open calls. Null stands for a computer that cannot be reached. */
    async function answer(text: string | null): Promise<void> {
        // `splice` empties `open` before the first reply, so calls made in response are kept for
        // the next round and not answered with this text.
        for (const call of open.splice(0)) call.answer(text);
        // Lets the replies pass through their promises, and runs timers that start further
        // requests.
        await vi.runAllTimersAsync();
    }

    beforeEach(() => {
        vi.useFakeTimers();
        open = [];
        vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(
            (_id, _method, given) =>
                new Promise((resolve, reject) => {
                    const { command } = given as { command: string };
                    // Reads of whole files start with `test` and expect base64; other commands get
                    // the text as it is. So one `answer` serves both kinds.
                    const reply = (text: string) =>
                        command.startsWith('test') ? printed(text) : { success: true, stdout: text };
                    open.push({
                        command,
                        // The promise stays pending until a test calls this, which lets tests act
                        // while a request is on its way.
                        answer: (text) => (text === null ? reject(new Error('Away')) : resolve(reply(text))),
                    });
                }),
        );
        askedAnew = vi.fn();
        diffs = new WorkingCopyDiffs(
            's',
            (next) => {
                items = next;
            },
            askedAnew,
        );
    });
    afterEach(() => vi.useRealTimers());

    it('fetches what is opened, and of the closed ones only new files that rest in sight', async () => {
        diffs.list(status(file('a'), file('b'), untracked('c'), untracked('d'), untracked('e')));
        diffs.setInSight(['c']);
        // Replaces the first set before any timer has run, so `c` did not rest in sight and is
        // never fetched. `a` is in sight too, but it is tracked and closed.
        diffs.setInSight(['a', 'd', 'e']);
        diffs.setOpen('b', true);
        // An opened file is asked for at once, without waiting for a timer.
        expect(asked()).toEqual(['b']);
        await answer('1');
        expect(asked()).toEqual(['d', 'e']);
        await answer('x\ny\n');
        expect([asked(), texts()]).toEqual([[], [null, '1', null, 'x\ny\n', 'x\ny\n']]);
    });

    it('renews what is open although the list is the same, and keeps only the counts of the rest', async () => {
        const list = status(file('a'), file('b'), untracked('c'));
        diffs.list(list);
        diffs.setInSight(['c']);
        for (const path of ['a', 'b']) diffs.setOpen(path, true);
        await answer('1');
        await answer('x\ny\n');
        diffs.setOpen('b', false);
        diffs.renew(list);
        // `a` is open and shows its old text until the new one arrives. The texts of `b` and `c`
        // are dropped, but `c` keeps the 2 additions counted from `x\ny\n` instead of the 7 from
        // the list.
        expect([asked(), texts(), items[2]?.additions]).toEqual([['a', 'c'], ['1', null, null], 2]);
        await answer('2');
        expect(texts()).toEqual(['2', null, '2']);
    });

    it('shows what is open on a slow line too, where the agent is always quicker', async () => {
        const list = status(file('a'));
        diffs.list(list);
        diffs.setOpen('a', true);
        // Two renewals during one request add no second call. They lead to a single further
        // request once the first is answered.
        diffs.renew(list);
        diffs.renew(list);
        expect(asked()).toEqual(['a']);
        await answer('1');
        // The answer is shown although the list was renewed meanwhile. If it were thrown away,
        // frequent renewals could keep the file blank forever.
        expect([asked(), texts()]).toEqual([['a'], ['1']]);
        diffs.renew(list);
        await answer('2');
        expect([asked(), texts()]).toEqual([['a'], ['2']]);
        await answer('3');
        expect([asked(), texts()]).toEqual([[], ['3']]);
    });

    it('asks again after a failure when the file is opened or the folder was looked at, and not before', async () => {
        const list = status(file('a'));
        diffs.list(list);
        diffs.setOpen('a', true);
        await answer(null);
        // The failure is shown and nothing is asked by itself, even though `answer` has run the
        // timers.
        expect([asked(), texts()]).toEqual([[], ['Away']]);
        diffs.renew(list);
        // The renewal takes the error away while the new request is on its way.
        expect(texts()).toEqual([null]);
        await answer(null);
        diffs.setOpen('a', false);
        diffs.setOpen('a', true);
        await answer('1');
        expect(texts()).toEqual(['1']);
    });

    it('fetches no more of a long text once its file is closed, and goes on when it is opened again', async () => {
        // `YWFh` is base64 for three letters, so the piece holds 65,536 × 3 = 196,608 bytes.
        const [version, piece] = ['1 400000', 'YWFh'.repeat(65_536)];
        const pieces = () => open.map(({ command }) => /tail -c \+(\d+)/.exec(command)?.[1]);
        diffs.list(status(file('a')));
        diffs.setOpen('a', true);
        // The first reply gives only the version; the text is then asked for in pieces, from byte
        // 1.
        await answer(`${versionMark()} ${version}`);
        expect(pieces()).toEqual(['1']);
        diffs.setOpen('a', false);
        await answer(`${piece} ${version}`);
        // The piece that was on its way is still taken in, but no next one is asked for and the
        // unfinished text is not shown.
        expect([pieces(), texts()]).toEqual([[], [null]]);
        diffs.setOpen('a', true);
        await answer(`${versionMark()} ${version}`);
        // The version is unchanged, so the 196,608 bytes already here stay valid, and `tail -c +`
        // counts from 1. With another version, the old piece could not be joined to the new text.
        expect(pieces()).toEqual(['196609']);
    });

    it('keeps what was there while the computer is away, and asks for the list anew once where nothing has changed', async () => {
        const list = status(file('a'));
        diffs.list(list);
        diffs.setOpen('a', true);
        await answer('@@ 1');
        diffs.setOpen('a', false);
        diffs.setOpen('a', true);
        await answer(null);
        // A failed request does not replace a text that is already held.
        expect(texts()).toEqual(['@@ 1']);

        diffs.setOpen('a', true);
        // Enough rounds for any follow-up requests; a round without open calls only runs the
        // timers.
        for (let way = 0; way < 3; way++) await answer('');
        // An empty patch for a listed file suggests that the list is out of date. The old text
        // stays and the list is asked for once, not in every round.
        expect([texts(), askedAnew.mock.calls.length]).toEqual([['@@ 1'], 1]);
        diffs.renew(list);
        for (let way = 0; way < 3; way++) await answer('');
        // After the renewal the empty patch is accepted, and the list is not asked for again.
        // Otherwise the two would keep calling for each other.
        expect([texts(), askedAnew.mock.calls.length]).toEqual([[''], 1]);
    });

    it('fetches a file whole on request, after the answer that is on its way', async () => {
        diffs.list(status(file('a')));
        diffs.setOpen('a', true);
        diffs.showWhole('a');
        const asksForWhole = () => open.map(({ command }) => command.includes(' -U100000 '));
        // The request for the part was sent before `showWhole`, so its answer is shown first and
        // marked as not whole. Only then does the second request go out.
        for (const [isWhole, text] of [
            [false, 'part'],
            [true, 'whole'],
        ] as const) {
            expect(asksForWhole()).toEqual([isWhole]);
            await answer(text);
            expect([texts(), items[0]?.isWhole]).toEqual([[text], isWhole]);
        }
    });

    it('holds 2 MB ahead and 16 MB in all, without closing a file that is open', async () => {
        const names = [...'abcdefghi'];
        diffs.list(status(...names.map(untracked)));
        diffs.setInSight(names);
        // Closed files are asked for only after a timer, so without this the first round would
        // find nothing to answer.
        await vi.runAllTimersAsync();
        for (let round = 0; round < 9; round++) await answer('x'.repeat(500_000));
        // Four texts make 2,000,000 characters, and a fifth would make 2,500,000, more than may be
        // held ahead.
        expect(texts().filter((text) => text !== null)).toHaveLength(4);

        diffs.list(status(...names.map((name) => file(name))));
        for (const name of names) {
            diffs.setOpen(name, true);
            await answer('x'.repeat(4 * 1024 * 1024));
            // `a` stays open throughout, while the others are closed as soon as their text is
            // there.
            if (name !== 'a') diffs.setOpen(name, false);
        }
        // Four texts of 4 MB fill the 16 MB. `a` is the oldest but open, so the closed ones go
        // first, from `b` to `f`, and the last three remain.
        expect(texts().map((text) => text !== null)).toEqual(names.map((name) => 'aghi'.includes(name)));
    });
});
