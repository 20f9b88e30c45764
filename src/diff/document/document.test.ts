/*
 * Checks the building of documents from end to end: a small patch or pair of texts goes in, and
 * the rows, marks, counts or identity of the document are compared. The helpers shorten this:
 * patchOf wraps lines in a header, linesOf drops all rows but lines, and marked writes emphasis as
 * brackets. The tables put inputs right at and just over a limit side by side. mergeSpans, the
 * cache key and the detection of languages are also tested on their own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fnv1a } from '@/utils/strings/fnv1a';
import { countPatchStats } from '../lineCounts';
import type { DiffDocument, DiffSpan } from '../model';
import { detectLanguage } from '../syntax/detectLanguage';
import { buildDiffFromContents, buildDiffFromPatch, clearDiffCache } from './buildDiff';
import { mergeSpans } from './mergeSpans';
import { documentKey, resolveOptions } from './options';

// Documents outlive a test in the cache, so without this a test could get one that was built by
// another, under another clock.
beforeEach(clearDiffCache);
afterEach(() => vi.restoreAllMocks());

/**
 * Emphasis 1, for added words, shows as {braces}, and 2, for removed ones, as [brackets].
 */
const marked = (spans: DiffSpan[]) => spans.map(({ t, e }) => [t, `{${t}}`, `[${t}]`][e]).join('');
const linesOf = ({ files }: DiffDocument) => files.flatMap(({ rows }) => rows.filter((row) => row.kind === 'line'));
/**
 * The header names one line on each side, whatever the number of lines below it.
 */
const patchOf = (lines: string[]) => `+++ b/a.ts\n@@ -1 +1 @@\n${lines.join('\n')}\n`;
const times = (count: number, line: string) => Array<string>(count).fill(line);

test('hunks become rows with their numbers, expanded tabs and what lies between them', () => {
    const patch = '+++ b/a.go\n@@ -10,2 +10 @@  func f() \n-\ta\n ab\tc\n@@ -12 +11 @@\n-\n@@ -99 +100 @@\n+x\n';
    expect(buildDiffFromPatch(patch).files).toEqual([
        {
            ...{ path: 'a.go', kind: 'modified', language: 'go' },
            ...{ additions: 1, deletions: 2, maxColumns: 5, maxLineNo: 100 },
            rows: [
                { kind: 'hunk', key: 'h0', text: '@@ -10,2 +10,1 @@', section: 'func f()', hidden: 9 },
                expect.objectContaining({ key: '0:0', type: 'del', oldNo: 10, text: '    a' }),
                expect.objectContaining({ key: '0:1', type: 'ctx', oldNo: 11, newNo: 10, text: 'ab  c' }),
                { kind: 'hunk', key: 'h1', text: '@@ -12,1 +11,1 @@', section: '' },
                expect.objectContaining({ key: '1:0', spans: [] }),
                expect.objectContaining({ key: 'h2', hidden: 86 }),
                expect.objectContaining({ key: '2:0', type: 'add', newNo: 100 }),
            ],
        },
    ]);
});

// There is one mark for each UTF-16 unit, so the text keeps its length: three characters outside
// the basic plane become six marks. That is why the offsets of the changed words still fit.
test.each([
    ['turns the direction of a line', '\u202E', '\uFFFD'],
    ['ends a line within', '\r', '\uFFFD'],
    ['no typeface draws', '\u{E0068}\u{E0069}\u{E007F}', '\uFFFD'.repeat(6)],
])('what %s shows as marks, and the words behind it keep their places', (_, hidden, marks) => {
    const lines = linesOf(buildDiffFromPatch(patchOf([`-echo ${hidden}one`, `+echo ${hidden}two`])));
    expect(lines.map(({ spans }) => marked(spans))).toEqual([`echo ${marks}[one]`, `echo ${marks}{two}`]);
});

test.each([
    ['', '', 'modified', { code: 'empty' }],
    ['a', 'a', 'modified', { code: 'empty' }],
    ['', 'a\nb\n', 'added', { text: '@@ -0,0 +1,2 @@' }],
    ['a', '', 'deleted', { text: '@@ -1,1 +0,0 @@' }],
])('%j to %j is %s', (before, after, kind, firstRow) => {
    // Only the first row is compared. Equal texts give no hunks, so there it is the message for an
    // empty file.
    const [file] = buildDiffFromContents('a', before, after).files;
    expect([file?.kind, file?.rows[0]]).toMatchObject([kind, firstRow]);
});

// Lines that differ only in their ending give one message in place of a removed and an added row.
// Next to other changes at the end of a file, a line that only gained or lost its break is shown
// once instead, as in "lines below a last one without a break".
test.each([
    ['a converted file', ['-a', '-b', '+a\r', '+b\r'], ['endings']],
    [
        'an edit within it',
        ['-a', '-b', '-c', '+a\r', '+x\r', '+y\r', '+c\r'],
        ['endings', 'b', 'x\r', 'y\r', 'endings'],
    ],
    ['a line that lost its last break', ['-a\r', ' b', '-c', '\\ No newline', '+c'], ['a\r', 'b', 'endings']],
    ['a repeated line', ['-a', '+a\r', '+a\r'], ['endings', 'a\r']],
    ['lines below a last one without a break', ['-a', '\\ No newline', '+a', '+b'], ['a', 'b']],
    ['lines that go from there', ['-a', '-b', '+a', '\\ No newline'], ['a', 'b']],
    ['an edit above it', ['-a', '-c', '\\ No newline', '+b', '+c'], ['a', 'b', 'c']],
])('line endings: %s', (_, lines, expected) => {
    const [file] = buildDiffFromPatch(patchOf(lines)).files;
    // The first row is the header of the hunk.
    const shown = file?.rows.slice(1).map((row) => (row.kind === 'message' ? row.code : row.text));
    expect(shown).toEqual(expected);
    // Hidden lines must still count, so that the totals agree with those that are taken from the
    // patch without building it.
    expect(file).toMatchObject(countPatchStats(patchOf(lines)));
});

// Each limit is tested from its far side: 61 removed lines, 1501 characters in a line, 8001 lines
// in a file. The first removed line is paired with the first added one, so "let b" stays unmarked.
// Marks that would cover both sides whole are dropped, as they tell nothing.
test.each([
    ['a changed word', ['-const a = 1;', '+const a = 2;'], ['const a = [1];', 'const a = {2};']],
    ['only the first of each', ['-let a', '-let b', '+let c'], ['let [a]', 'let {c}']],
    ['one side covered whole', ['-abcdef', '+abcdeg abcdef'], ['{abcdeg }abcdef']],
    ['unlike lines', ['-a one z', '+b one y'], []],
    ['both sides covered whole', ['-abcdef', '+abcdeg'], []],
    ['added before removed', ['+let a', '-let b'], []],
    ['a block of 60', [...times(60, '-let a'), '+let b'], ['let [a]', 'let {b}']],
    ['a block of 61', [...times(61, '-let a'), '+let b'], []],
    ['lines of 1501', [`-${'a '.repeat(750)}x`, `+${'a '.repeat(750)}y`], []],
    ['a file of 8001', ['-let a', '+let b', ...times(7999, ' x')], []],
])('emphasis: %s', (_, lines, expected) => {
    // Lines without any mark are left out, so an empty list means that nothing was emphasised.
    const emphasised = linesOf(buildDiffFromPatch(patchOf(lines))).filter(({ spans }) => spans.some(({ e }) => e));
    expect(emphasised.map(({ spans }) => marked(spans))).toEqual(expected);
});

test('emphasis has one deadline for all files of a patch', () => {
    let now = 0;
    // Each look at the clock moves it on by 10 ms, so the 200 ms are used up after about twenty
    // looks. Thirty files need more than that: the first is marked and the last is not.
    vi.spyOn(Date, 'now').mockImplementation(() => (now += 10));
    const document = buildDiffFromPatch(`diff --git a/a b/a\n${patchOf(['-let a', '+let b'])}`.repeat(30));
    const lines = linesOf(document).map(({ spans }) => marked(spans));
    expect([lines[0], lines.at(-1)]).toEqual(['let [a]', 'let b']);
});

// A run that is longer than the text is cut at its end. Text that the runs do not reach becomes
// one plain span without emphasis, even within a range, as "cd" shows. A range may begin or end
// inside a run and then splits it.
test.each([
    [[5], [], 'keyword:abcd'],
    [[2], [[1, 4]], 'keyword:a keyword:{b} plain:cd'],
    [
        [1, 2, 1],
        [
            [0, 2],
            [3, 4],
        ],
        'keyword:{a} string:{b} string:c keyword:{d}',
    ],
] as [number[], [number, number][], string][])('runs of %j meet the ranges %j', (lengths, ranges, expected) => {
    // Kinds alternate, so that a border between two runs can be seen in the result.
    const runs = lengths.map((n, index) => ({ k: index % 2 ? ('string' as const) : ('keyword' as const), n }));
    const spans = mergeSpans('abcd', runs, ranges, 1);
    expect(spans.map((span) => `${span.k}:${marked([span])}`).join(' ')).toBe(expected);
});

test('each side is coloured as a whole, and an unchanged line as the new side sees it', () => {
    const lines = linesOf(buildDiffFromPatch(patchOf(['-/*', '+1', ' if', '-*/']), { syntax: true }));
    expect(lines.map(({ spans }) => spans[0]?.k)).toEqual(['comment', 'number', 'keyword', 'comment']);
});

test('the last 48 documents are kept by input and options', () => {
    // An option given as null counts as not given, so the tab width in the key is the default of
    // 4.
    expect(documentKey('p', 'abc', resolveOptions({ tabWidth: null }))).toBe('p:3:0:0:1:4:8000:3:7aigaz');
    const first = buildDiffFromPatch('abc');
    expect(buildDiffFromPatch('abc', { ignoreWhitespace: true })).not.toBe(first);
    // Naming a default value gives the same key as leaving it out, so the same object comes back.
    expect(buildDiffFromPatch('abc', { contextLines: 3 })).toBe(first);
    // 48 new documents push out both that were built from "abc".
    for (let index = 0; index < 48; index++) buildDiffFromPatch(String(index));
    expect(buildDiffFromPatch('abc')).not.toBe(first);
});

test('two patches with the same key each show their own lines', () => {
    const seen = new Map<string, string>();
    const patchFor = (word: string) => `@@ -1 +1 @@\n+${word}`;
    let word = '';
    // Searches for two patches with the same hash by trying words until one meets a hash that was
    // seen before.
    for (let index = 0; !seen.has(fnv1a(patchFor(word))); index++) {
        seen.set(fnv1a(patchFor(word)), word);
        // The factor is odd, so within 32 bits different indexes give different products. Words
        // therefore do not repeat, and an equal hash comes from two different words.
        word = (Math.imul(index, 2654435761) >>> 0).toString(36).padStart(7, '0');
    }
    // Puts the other patch of the pair in the cache first. The second build then finds an entry
    // under its key, and must not take it.
    buildDiffFromPatch(patchFor(seen.get(fnv1a(patchFor(word)))!));
    expect(linesOf(buildDiffFromPatch(patchFor(word)))[0]?.text).toBe(word);
});

test('a comparison beyond its budget says so and is tried again', () => {
    const build = () =>
        buildDiffFromContents('a', 'a\nb\nc\n', 'c\nb\na\n', { diffBudget: { timeoutMs: 10_000, maxEditLength: 1 } });
    expect(build()).toMatchObject({ files: [], error: 'Diff is too large to render on this device.' });
    // A new object each time shows that the failure was not cached.
    expect(build()).not.toBe(build());
});

// The name of a whole file goes before its ending, and case does not matter. A dot in a folder
// does not count, nor does a name without a dot. "constructor" is a property that plain objects
// inherit, and must not pass for a known ending.
test.each([
    ['src/App.TSX', 'tsx'],
    ['build/CMakeLists.txt', 'cmake'],
    ['.env', 'bash'],
    ['v1.go/notes.', null],
    ['go', null],
    ['a.constructor', null],
])('%s is written in %s', (path, language) => {
    expect(detectLanguage(path)).toBe(language);
});
