import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { holdSessions } from '../../ops/testing/playedRelay';
import type { GitFileStatus } from '../../records';
import { apiSocket } from '../../relay/socket/apiSocket';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import type { DiffListItem } from './diffListItem';
import { fetchWorkingCopyFile } from './fetchWorkingCopyFile';
import { WorkingCopyDiffs } from './WorkingCopyDiffs';
import { listChangedFiles, workingCopyItem } from './workingCopyItems';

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
const read = (text: string) => ({ success: true, content: btoa(text) });

beforeEach(() => holdSessions(sampleSession({ id: 's', metadata: sampleMetadata({ path: '/p' }) })));
afterEach(() => vi.restoreAllMocks());

it('lists each file once, in the order of a dictionary', () => {
    const staged = file('b', { isStaged: true });
    const lists = { stagedFiles: [staged], unstagedFiles: [file('C'), file('b'), file('a')] };
    const files = listChangedFiles({ ...lists, branch: null, totalStaged: 1, totalUnstaged: 3 });
    expect(files).toEqual([file('a'), staged, file('C')]);
});

it.each([
    [file('a'), { success: true, stdout: '@@ -1 +1,2 @@\n-a\n+b\n+c\n' }, { additions: 2, deletions: 1 }],
    [file('a'), { success: false, error: 'Timed out' }, { error: 'Timed out', additions: 7 }],
    [file('a'), { success: false, error: { odd: 1 } }, { error: 'Failed to fetch diff' }],
    [file('../a'), read('x'), { error: 'File is outside the session root.' }],
    [untracked('a'), read('x\ny\n'), { kind: 'added', additions: 2, deletions: 0 }],
    [untracked('a'), read('x\ny'), { additions: 2 }],
    [untracked('a'), read(''), { additions: 0, error: null, message: 'File is empty' }],
    [untracked('a'), { success: true }, { error: 'Failed to read file' }],
    [untracked('a'), { success: true, content: '!' }, { error: 'Failed to decode file' }],
    [
        file('a.PNG'),
        { success: true, stdout: 'AA\nAA\n' },
        { image: { before: 'data:image/png;base64,AAAA', after: null } },
    ],
    [file('a.jpg'), { success: false }, { error: null, image: { before: null, after: null } }],
])('makes an item of answer %#', async (entry, answer, item) => {
    vi.spyOn(apiSocket, 'sessionRPC').mockResolvedValue(answer);
    expect(workingCopyItem(await fetchWorkingCopyFile('s', entry, false))).toMatchObject(item);
});

describe('a pass', () => {
    const NONE = new Set<string>();
    let open: { command: string; answer: (patch: string) => void }[];
    let items: DiffListItem[] | null;
    let diffs: WorkingCopyDiffs;
    const asked = () => open.map(({ command }) => /"(.*)"/.exec(command)?.[1]);
    const patches = () => items?.map(({ source }) => (source?.kind === 'patch' ? source.patch : null));
    async function answer(patch: string, count = open.length): Promise<void> {
        for (const call of open.splice(0, count)) call.answer(patch);
        await vi.runAllTimersAsync();
    }

    beforeEach(() => {
        vi.useFakeTimers();
        open = [];
        items = null;
        vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(
            (_id, _method, given) =>
                new Promise((resolve) => {
                    const { command } = given as { command: string };
                    open.push({ command, answer: (stdout) => resolve({ success: true, stdout }) });
                }),
        );
        diffs = new WorkingCopyDiffs('s', (next, hasArrived) => {
            items = hasArrived ? next : null;
        });
    });
    afterEach(() => vi.useRealTimers());

    it('asks for four files at a time, those in sight first, and shows each as it comes', async () => {
        diffs.startPass(
            [...'abcdefg'].map((path) => file(path)),
            NONE,
        );
        expect([asked(), items]).toEqual([[...'abcd'], null]);
        diffs.setInSight(['g']);
        await answer('1', 1);
        expect(asked()).toEqual([...'bcdg']);
        expect(patches()).toEqual(['1', null, null, null, null, null, null]);
    });

    it('rests after the first file, but not for one that is opened, which also shows at once', async () => {
        diffs.startPass(
            [...'abcdefg'].map((path) => file(path)),
            NONE,
        );
        for (const call of open.splice(0)) call.answer('1');
        await vi.advanceTimersByTimeAsync(50);
        expect(asked()).toEqual([]);
        diffs.hurry('f');
        expect(asked()).toEqual(['f']);
        open.pop()?.answer('2');
        await vi.advanceTimersByTimeAsync(50);
        expect(patches()).toEqual(['1', '1', '1', '1', null, '2', null]);
        await vi.runAllTimersAsync();
        expect(asked()).toEqual([...'eg']);
    });

    it('asks again only for what has changed or is wanted whole, which meanwhile stays as it was', async () => {
        diffs.startPass([file('a'), file('b'), file('c'), file('d')], NONE);
        await answer('1');
        diffs.startPass([file('a'), file('b', { linesAdded: 8 }), file('c')], new Set('c'));
        expect(asked()).toEqual(['b', 'c']);
        expect(open.map(({ command }) => command.includes(' -U100000 '))).toEqual([false, true]);
        expect(patches()).toEqual(['1', '1', '1']);
        await answer('2');
        expect(patches()).toEqual(['1', '2', '2']);
    });

    it('that is superseded loses its answers but not its files, and one that is stopped asks no more', async () => {
        const files = [...'abcde'].map((path) => file(path));
        diffs.startPass(files, NONE);
        diffs.startPass(files, NONE);
        expect(asked()).toEqual([...'abcd']);
        await answer('old');
        expect([asked(), items]).toEqual([[...'abcd'], null]);
        diffs.stop();
        await answer('late');
        expect([asked(), items]).toEqual([[], null]);
    });
});
