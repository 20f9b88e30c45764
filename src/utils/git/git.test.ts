/*
 * Feeds the parsers of git's output with text written as git prints it, and compares the whole
 * result. Both versions of the status, the line counts of a diff and quoted paths are covered, and
 * no git runs. Several inputs contain lines that fit no pattern, which the parsers must drop
 * without an error and without losing the lines around them. Conflicts are given to both versions
 * of the status, because both sort their letters with the same class.
 */
import { describe, expect, it } from 'vitest';
import { decodeGitPath } from './gitPath';
import { createDiffStatsMap, mergeDiffSummaries, parseNumStat } from './numStat';
import { getStatusCounts, isDirty, parseStatusSummary } from './status';
import {
    getCurrentBranchV2,
    getStatusCountsV2,
    getTrackingInfoV2,
    hasUpstreamV2,
    isDirtyV2,
    parseStatusSummaryV2,
} from './statusV2';

/**
 * Only the letters and the path vary. The mode in the working tree differs from the other two, so
 * a parser that mixed it up with one of them would fail the first test.
 */
const ordinary = (letters: string, path: string) => `1 ${letters} N... 100644 100644 100755 4cb29e ea14db ${path}`;
/**
 * Spread before the expected lists, so that a case names only those it fills. A path that also
 * lands in another list then fails the test.
 */
const empty = { staged: [], modified: [], created: [], deleted: [], renamed: [], conflicted: [], not_added: [] };

describe('status, version 2', () => {
    it('reads a whole output', () => {
        const status = parseStatusSummaryV2(
            [
                '# branch.oid 1d2d3c',
                '# branch.head main',
                '# branch.upstream origin/main',
                '# branch.ab +12 -3',
                '# stash 2',
                ordinary('MM', 'src/a b.txt'),
                '2 R. N... 100644 100644 100644 3367af 3367af R100 new.txt\told.txt',
                'u UU N... 100644 100644 100644 100644 111111 222222 333333 both.txt',
                '? build/',
                '! node_modules/',
                '1 .M N... 100644 10064 100644 4cb29e ea14db short mode.txt',
                '9 something new',
                '',
            ].join('\n'),
        );
        // Three of the lines become files. The entry with the five-digit mode "10064" and the one
        // that begins with "9" match no shape and vanish. "MM" puts its path in `staged` and,
        // once, in `modified`; "UU" puts its path in `staged` and `conflicted`.
        expect(status).toEqual({
            files: [
                {
                    index: 'M',
                    working_dir: 'M',
                    submoduleState: 'N...',
                    modeHead: '100644',
                    modeIndex: '100644',
                    modeWorktree: '100755',
                    hashHead: '4cb29e',
                    hashIndex: 'ea14db',
                    path: 'src/a b.txt',
                },
                expect.objectContaining({ index: 'R', path: 'new.txt', from: 'old.txt', renameScore: 100 }),
                expect.objectContaining({ path: 'both.txt', hashHead: '111111', hashIndex: '222222' }),
            ],
            ...empty,
            staged: ['src/a b.txt', 'new.txt', 'both.txt'],
            modified: ['src/a b.txt'],
            renamed: ['new.txt'],
            conflicted: ['both.txt'],
            not_added: ['build/'],
            ignored: ['node_modules/'],
            branch: { oid: '1d2d3c', head: 'main', upstream: 'origin/main', ahead: 12, behind: 3 },
            stashCount: 2,
        });
        // The total is 3 entries plus 1 untracked path. The ignored folder does not count.
        expect(getStatusCountsV2(status)).toEqual({ staged: 3, modified: 1, untracked: 1, conflicted: 1, total: 4 });
        expect([getCurrentBranchV2(status), getTrackingInfoV2(status)]).toEqual(['main', { ahead: 12, behind: 3 }]);
    });

    it.each(['AA', 'DD', 'AU', 'UD'])('every unmerged entry is a conflict: %s', (letters) => {
        // "AA" and "DD" are conflicts because both letters are the same, "AU" and "UD" because one
        // of them is a "U". Version 1 has no "u" in front, so there the letters alone must tell.
        const line = `u ${letters} N... 000000 100644 100644 100644 000000 4cb29e ea14db f`;
        expect(parseStatusSummaryV2(line).conflicted).toEqual(['f']);
        expect(parseStatusSummary(`${letters} f`).conflicted).toEqual(['f']);
    });

    it.each([
        ['.M', { modified: ['f'] }],
        ['M.', { staged: ['f'], modified: ['f'] }],
        ['AM', { staged: ['f'], created: ['f'], modified: ['f'] }],
        ['.D', { deleted: ['f'] }],
        ['T.', { staged: ['f'] }],
    ])('sorts %s', (letters, lists) => {
        // "M." fills `modified` too, although the working tree is unchanged: the letter of the
        // index is sorted as well. "T" has no list of its own, so such a path is only staged.
        expect(parseStatusSummaryV2(ordinary(letters, 'f'))).toMatchObject({ ...empty, ...lists });
    });

    it.each([
        { output: '', branch: null, tracking: null, dirty: false },
        { output: '# branch.head (detached)\n! out/', branch: null, tracking: null, dirty: false },
        { output: '# branch.head (initial)\n? a', branch: null, tracking: null, dirty: true },
        {
            output: '# branch.head x\n# branch.upstream o/x',
            branch: 'x',
            tracking: { ahead: 0, behind: 0 },
            dirty: false,
        },
    ])('says of "$output" that its branch is $branch', ({ output, branch, tracking, dirty }) => {
        const status = parseStatusSummaryV2(output);
        expect(getCurrentBranchV2(status)).toBe(branch);
        // An upstream without a "branch.ab" line gives 0 and 0, not null: null is kept for a
        // branch that has no upstream.
        expect(getTrackingInfoV2(status)).toEqual(tracking);
        expect(hasUpstreamV2(status)).toBe(tracking !== null);
        expect(isDirtyV2(status)).toBe(dirty);
        // Asks for the key itself, since `toEqual` would not tell a missing key from one that is
        // undefined.
        expect(status).not.toHaveProperty('stashCount');
    });
});

it('status, version 1: keeps the first file, whose line may begin with a blank', () => {
    // The blank before "M" is the letter of the index. Trimming the output would shift the first
    // entry by one character and lose it. The last line, "?? " without a path, is dropped.
    const status = parseStatusSummary(' M a.ts\nR  old.ts -> new.ts\n?? new file.txt\nUU both\n?? \n');
    expect(status).toEqual({
        files: [
            { path: 'a.ts', index: ' ', working_dir: 'M' },
            { path: 'new.ts', index: 'R', working_dir: ' ', from: 'old.ts' },
            { path: 'new file.txt', index: '?', working_dir: '?' },
            { path: 'both', index: 'U', working_dir: 'U' },
        ],
        ...empty,
        staged: ['new.ts', 'both'],
        modified: ['a.ts'],
        renamed: ['new.ts'],
        conflicted: ['both'],
        not_added: ['new file.txt'],
    });
    // In version 1 the untracked file is one of the 4 entries in `files`, so it is not added to
    // the total again.
    expect(getStatusCounts(status)).toEqual({ staged: 2, modified: 1, untracked: 1, conflicted: 1, total: 4 });
    expect([isDirty(status), isDirty(parseStatusSummary(''))]).toEqual([true, false]);
});

it('line counts', () => {
    // Four of the six lines count: "nonsense" has no columns, and "1, 2" has no path, so its
    // numbers stay out of the sums. That leaves 3 + 0 + 0 + 5 = 8 insertions and 1 deletion.
    const staged = parseNumStat(
        '3\t1\tsrc/a.ts\n-\t-\tlogo.png\n0\t0\t{a => b}/c.ts\nnonsense\n1\t2\t\n5\t0\t"caf\\303\\251"\n',
    );
    expect(staged).toMatchObject({ insertions: 8, deletions: 1, changes: 9, changed: 4 });
    expect(staged.files[1]).toEqual({ file: 'logo.png', insertions: 0, deletions: 0, changes: 0, binary: true });
    expect(createDiffStatsMap(staged).get('café')).toEqual({ added: 5, removed: 0, binary: false });
    // A file may bear the name of a built-in property. A plain object would find its inherited
    // `constructor` here, a Map finds nothing.
    expect(createDiffStatsMap(staged).get('constructor')).toBeUndefined();
    expect(mergeDiffSummaries(staged, parseNumStat(''))).toEqual({
        stagedAdded: 8,
        stagedRemoved: 1,
        unstagedAdded: 0,
        unstagedRemoved: 0,
    });
});

// A lone quote is too short to be a quoted path and stays as it is. An octal escape takes at most
// three digits and keeps its low eight bits: \501 is 321, less 256 is 65, the letter A, and the 1
// after it is plain text. The byte 255 alone is not valid UTF-8 and becomes the replacement
// character.
it.each([
    ['plain "name"', 'plain "name"'],
    ['"', '"'],
    ['""', ''],
    [String.raw`"caf\303\251.txt"`, 'café.txt'],
    [String.raw`"a\tb\\c\"d"`, 'a\tb\\c"d'],
    [String.raw`"a\qb"`, 'aqb'],
    [String.raw`"lone\"`, 'lone\\'],
    [String.raw`"\5011"`, 'A1'],
    [String.raw`"\377"`, '\ufffd'],
    [String.raw`"ü\303\274"`, 'üü'],
])('the path %s is %j', (printed, path) => {
    expect(decodeGitPath(printed)).toBe(path);
});
