/*
 * Tests how Git state and file sides are asked for over `apiSocket.sessionRPC`, judged and turned
 * into list items. No computer is involved: a spy on that method plays the answers, either fixed
 * ones from `computer` or promises that a test settles by hand to control the order of arrival.
 * Before each test a session `s` is held that offers all the calls needed, and afterwards the
 * spies are removed. The file tests mostly go through `shown`, which reduces reading and item
 * building to one comparable value.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { JorviAgentGitFile, JorviAgentGitState } from '@/wire/kezGit';
import type { Metadata } from '@/wire/metadata';
import { holdSessions } from '../../ops/testing/playedRelay';
import { apiSocket } from '../../relay/socket/apiSocket';
import { sampleKezMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import { KezComparisons } from './KezComparisons';
import { KezFileReads } from './KezFileReads';
import { getJorviAgentGitState, JORVI_AGENT_GIT_METHODS } from './kezGitCalls';
import { kezEmptyText, kezItem } from './kezItems';
import { readJorviAgentGitFile } from './readKezGitFile';

/**
 * A base has to be 40 lower-case hexadecimal letters: the tests below expect 41 letters and
 * capitals to be refused.
 */
const BASE = 'a'.repeat(40);
/**
 * A valid state without changes. The tests override single fields, so a refusal can come only from
 * the field they changed.
 */
const STATE: JorviAgentGitState = {
    facts: { branch: 'main', detached: false, head: BASE, upstream: null, ahead: 0, behind: 0 },
    comparison: 'ready',
    base: BASE,
    changedFiles: 0,
    insertions: 0,
    deletions: 0,
    countsExact: true,
    conflicted: false,
    files: [],
    filesTruncated: false,
    scannedAt: 1,
};
/**
 * A modified file has both an old and a new side, so by default two calls are made for it.
 */
const FILE: JorviAgentGitFile = { path: 'a.txt', status: 'modified', staged: false, unstaged: true, binary: false };
const PICTURE = { path: 'a.png', binary: true };
/**
 * A successful answer with the Base64 given as it stands, which lets a test send broken letters.
 * `side` encodes a text properly first.
 */
const letters = (content: string) => ({ success: true, content, hash: 'f'.repeat(64) });
const side = (text: string) => letters(Buffer.from(text).toString('base64'));
const refusal = (error: string) => ({ success: false, code: 'missing', error });

/**
 * Replaces the held session, so a test can take calls away after `beforeEach` has offered all of
 * them. The cast is needed because only the capabilities that matter here are filled in.
 */
function holdKez(rpcMethods: readonly string[]): void {
    const capabilities = { files: { read: true }, rpcMethods } as unknown as Metadata['capabilities'];
    holdSessions(sampleSession({ id: 's', metadata: sampleKezMetadata({ capabilities }) }));
}

/**
 * `after` answers `readFile`, and `before` answers whatever else is called: the old side of a
 * file, but also the question for the Git state. With one argument both sides are equal.
 */
function computer(before: unknown, after: unknown = before) {
    return vi
        .spyOn(apiSocket, 'sessionRPC')
        .mockImplementation(async (_, call) => (call === 'readFile' ? after : before));
}

/** What the list would show of a file: a message, or the file's content. */
async function shown(fields: Partial<JorviAgentGitFile>, base = BASE) {
    const file = { ...FILE, ...fields };
    try {
        const item = kezItem(file, { content: await readJorviAgentGitFile('s', base, file), error: null }, false);
        return item.message ?? item.image ?? item.source?.kind;
    } catch (error) {
        // A failed read becomes its words, so the tables can expect failures and messages in the
        // same way.
        return (error as Error).message;
    }
}

beforeEach(() => holdKez(JORVI_AGENT_GIT_METHODS));
afterEach(() => vi.restoreAllMocks());

it.each([
    [null, 'invalid Git state'],
    [{ success: true, git: { ...STATE, base: null } }, 'invalid Git state'],
    [{ success: true, git: { ...STATE, base: BASE.toUpperCase() } }, 'invalid Git state'],
    [{ success: true, git: { ...STATE, files: [{ ...FILE, insertions: -1 }] } }, 'invalid Git state'],
    [{ success: false, code: 7, error: 'No time' }, 'No time'],
    [refusal('Not today'), 'Not today'],
])('refuses state %#', async (answer, words) => {
    computer(answer);
    await expect(getJorviAgentGitState('s')).rejects.toThrow(words);
});

it('takes a change of a kind that it does not know for a modification', async () => {
    // `moved_out` is no known status. The file has to stay in the list as `modified` instead of
    // making the state invalid.
    computer({ success: true, git: { ...STATE, files: [{ ...FILE, status: 'moved_out' }] } });
    expect((await getJorviAgentGitState('s')).files).toEqual([FILE]);
});

it('asks nothing of a harness that lacks a call, nor with a base that is none', async () => {
    const calls = computer(side('a'));
    expect(await shown({}, 'a'.repeat(41))).toContain('invalid Git comparison base');
    // `readFileAtRevision` is missing. Then even the state is refused, although `gitState` itself
    // is offered.
    holdKez(['gitState', 'readFile']);
    expect(await shown({})).toBe('Git changes are not available for this session.');
    await expect(getJorviAgentGitState('s')).rejects.toThrow('not available');
    expect(calls).not.toHaveBeenCalled();
});

it.each<[Partial<JorviAgentGitFile>, string[]]>([
    [{ status: 'renamed', previousPath: 'old.txt' }, ['readFileAtRevision old.txt', 'readFile a.txt']],
    [{ status: 'untracked' }, ['readFile a.txt']],
    [{ status: 'deleted' }, ['readFileAtRevision a.txt']],
    [{ status: 'submodule' }, []],
    [{ ...PICTURE, previousPath: 'a.zip' }, []],
])('reads the sides of %j', async (fields, expected) => {
    const calls = computer(side('a'));
    await shown(fields);
    expect(calls.mock.calls.map(([, call, given]) => `${call} ${(given as { path: string }).path}`)).toEqual(expected);
});

it.each([
    ['the most bytes', side('x'.repeat(524_288)), side('a'), 'contents'],
    ['a byte more', side('a'), side('x'.repeat(524_289)), 'too large'],
    ['the most lines', side('x\n'.repeat(20_000)), side(''), 'contents'],
    ['a line more', side('x\n'.repeat(20_000)), side('a'), 'too many lines'],
    ['a new byte order mark', side('a'), side('\uFEFFa'), 'contents'],
    ['equal texts, one unpadded and broken', side('a'), letters('Y\n Q'), 'match the comparison base'],
    ['empty texts', side(''), side(''), 'File is empty'],
    ['half a padding', side('a'), letters('YQ='), 'invalid file contents'],
    ['five letters', letters('YWFhY'), side('a'), 'invalid file contents'],
    ['bad UTF-8 before a zero', letters('/w=='), side('\0'), 'not valid UTF-8'],
    ['a zero', side('a'), side('a\0'), 'binary data'],
    ['no hash', side('a'), { success: true, content: '' }, 'invalid file response'],
    ['two refusals', refusal('first'), refusal('second'), 'first'],
])('judges %s', async (_, before, after, words) => {
    computer(before, after);
    expect(await shown({})).toContain(words);
});

it('gives each side of a picture its own type, and none that is empty', async () => {
    // `YQ` arrives without padding, and the address has to have it restored. The types differ
    // because each comes from its own side's path.
    computer(letters('YQ'), letters('Yg=='));
    expect(await shown({ ...PICTURE, previousPath: 'a.gif' })).toEqual({
        before: 'data:image/gif;base64,YQ==',
        after: 'data:image/png;base64,Yg==',
    });
    computer(letters('YQ'), letters(''));
    expect(await shown(PICTURE)).toBe('Image content is empty.');
});

it('reads two files at a time and none beside itself, and a failed side frees no place while the other is read', async () => {
    // The calls not yet answered, in the order in which they were made. Two calls of the same name
    // at once would overwrite each other here.
    const open = new Map<string, (answer: unknown) => void>();
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation((_, call, given) => {
        const name = `${call === 'readFile' ? 'new' : 'old'} ${(given as { path: string }).path}`;
        return new Promise((resolve) => open.set(name, resolve));
    });
    const answer = async (name: string, value: unknown) => {
        open.get(name)!(value);
        open.delete(name);
        // A timer runs after the pending promise callbacks, so calls that follow from this answer
        // are already in the map when the names are listed.
        await new Promise((resolve) => setTimeout(resolve));
        return [...open.keys()];
    };
    const results: string[] = [];
    const reads = new KezFileReads((path, { error }, isOvertaken) => results.push(`${path} ${error} ${isOvertaken}`));
    // `a` is requested again while its first read runs, which must not start a second one beside
    // it.
    for (const path of 'abacd') reads.request('s', BASE, { ...FILE, path });

    // The old side of `a` has failed, but its new side is still open, so `c` has to wait. Only the
    // next answer frees the place.
    expect(await answer('old a', refusal('Gone'))).toEqual(['new a', 'old b', 'new b']);
    expect(await answer('new a', side('1'))).toEqual(['old b', 'new b', 'old c', 'new c']);
    // Drops what still waits, so nothing starts when `b` ends. Reads under way go on, and `b` is
    // still reported, but as overtaken.
    reads.cancel();
    await answer('old b', side('1'));
    expect(await answer('new b', side('2'))).toEqual(['old c', 'new c']);
    expect(results).toEqual(['a Gone false', 'b null true']);

    // `c` is still being read from before the cancelling. So `d` takes the free place at once, and
    // `c` is read anew only when its old read has ended.
    for (const path of 'cd') reads.request('s', BASE, { ...FILE, path });
    expect(await answer('old c', side('1'))).toEqual(['new c', 'old d', 'new d']);
    expect(await answer('new c', side('2'))).toEqual(['old d', 'new d', 'old c', 'new c']);
});

it('shows each comparison that arrives, but none after a newer one, beside an agent that works on', async () => {
    const answers: ((answer: unknown) => void)[] = [];
    // `ask` has to make its call before it returns, because `answers[0]` is used below without
    // waiting.
    vi.spyOn(apiSocket, 'sessionRPC').mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
    const shown: unknown[] = [];
    const comparisons = new KezComparisons('s', ({ state, error }) => shown.push(error ?? state?.changedFiles));
    // The function that `ask` returns is called at once for the first five questions. Their good
    // answers are shown nevertheless; only the sixth question is left standing.
    for (let question = 0; question < 5; question++) comparisons.ask()();
    comparisons.ask();
    // `changedFiles` carries the number of the question. Answer 1 comes after answer 2 and is
    // therefore left out, while 3 is newer and shown.
    for (const at of [0, 2, 1, 3]) {
        answers[at]!({ success: true, git: { ...STATE, changedFiles: at } });
        await new Promise((resolve) => setTimeout(resolve));
    }
    // A failure of a question that is given up stays unreported, while that of the last one is
    // shown.
    answers[4]!(refusal('Overtaken'));
    answers[5]!(refusal('Not now'));
    await new Promise((resolve) => setTimeout(resolve));
    expect(shown).toEqual([0, 2, 3, 'Not now']);
});

it('tells silence from what Kez gives as a reason, and where a file came from', async () => {
    const results: (boolean | undefined)[] = [];
    const reads = new KezFileReads((_, { isSilence }) => results.push(isSilence));
    computer(refusal('Gone'));
    reads.request('s', BASE, FILE);
    await vi.waitFor(() => expect(results).toEqual([false]));
    // A refusal is an answer, but a call that is rejected brought none, and only this counts as
    // silence.
    vi.spyOn(apiSocket, 'sessionRPC').mockRejectedValue(new Error('No line'));
    reads.request('s', BASE, FILE);
    await vi.waitFor(() => expect(results).toEqual([false, true]));

    const moved = { ...FILE, status: 'renamed', previousPath: 'old.txt' } as const;
    expect(kezItem(moved, undefined, false).origin).toBe('rename from old.txt');
    // An earlier path equal to the present one is no move, so no origin is given.
    expect(kezItem({ ...FILE, previousPath: FILE.path }, undefined, false).origin).toBeUndefined();
});

it('says "no changes" only when it is sure', () => {
    expect(kezEmptyText(STATE)).toBe('No changes to display');
    // Each of these doubts is enough by itself, even though the list of files is empty in all
    // cases.
    for (const doubt of [{ changedFiles: 1 }, { countsExact: false }, { conflicted: true }, { filesTruncated: true }]) {
        expect(kezEmptyText({ ...STATE, ...doubt })).toContain('No file details');
    }
});
