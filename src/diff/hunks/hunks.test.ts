/*
 * Checks patch parsing and text comparison through their public functions, and that the separate
 * line counts agree with the hunks. Hunks are compared as compact strings, with "|" between lines
 * and a sign before each.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { countContentStats, countPatchStats } from '../lineCounts';
import { DiffBudgetExceededError, type DiffHunk } from './hunk';
import { hunksFromContents } from './hunksFromContents';
import { parsePatch } from './parsePatch';

afterEach(() => vi.restoreAllMocks());

const SIGNS = { add: '+', del: '-', ctx: ' ' };
const shown = (hunks: DiffHunk[]) =>
    hunks.map(({ lines }) => lines.map(({ type, text }) => SIGNS[type] + text).join('|'));
/**
 * The empty last item gives the text a final line break, so that its last line compares like the
 * others.
 */
const textOf = (letters: string) => [...letters, ''].join('\n');

test.each([
    ['--- /dev/null\n+++ b/x\n', [{ path: 'x', kind: 'added' }]],
    ['--- a/x\n+++ /dev/null\t1970-01-01\n', [{ path: 'x', kind: 'deleted' }]],
    ['--- "a/x y"\t2026-01-02\r\n+++ b/z\t2026-01-03\r\n', [{ oldPath: 'x y', path: 'z', kind: 'modified' }]],
    [
        'diff --git a/x b/y\nGIT binary patch\nliteral 3\n-abc\n',
        [{ oldPath: 'x', path: 'y', kind: 'binary', hunks: [] }],
    ],
    ['diff -u x y\n--- x\n+++ y\ndiff -u a b\n+++ b\n', [{ path: 'y' }, { path: 'b' }]],
    ['--- a/x\n+++ b/x\n@@ -1 +1 @@\n-a\n+b\n--- a/y\n+++ b/y\n@@ -1 +1 @@\n-c\n+d\n', [{ path: 'x' }, { path: 'y' }]],
    ['--- a/x\n+++ b/x\n@@ -1,2 +1,2 @@\n-a\n--- y\n+++ y\n@@ -1 +1 @@\n', [{ path: 'x' }]],
    ['@@ -5 +5 @@ main()\n', [{ path: '', hunks: [{ oldStart: 5, oldLines: 1, newLines: 1, section: 'main()' }] }]],
    ['@@\n-a\n+b\n', []],
    ['new file mode 100644\nrename from x\nno patch at all', []],
])('the headers of %j', (patch, files) => {
    // Only the properties named here are compared, but the number of files must match exactly.
    expect(parsePatch(patch)).toMatchObject(files);
});

// The two numbers are additions, then deletions. In the second case "-a" uses up the one promised
// old line, so "--- a/f" is a header. The new side still expects two lines, so "+++ i" is content.
test.each([
    ['promised lines are content', '@@ -1,2 +1,2 @@\n\n--- note\n+++ i\n', [' |--- note|+++ i'], 1, 1],
    ['each side counts for itself', '@@ -1 +1,2 @@\n-a\n--- a/f\n+++ i\n', ['-a|+++ i'], 1, 1],
    ['lines beyond the counts stay', '@@ -1 +1 @@\n-a\n+b\n+c\n--- a/f\n+++ b/f\n-d\n', ['-a|+b|+c|-d'], 2, 2],
    ['a new file ends the promise', '@@ -1,9 +1,9 @@\n-a\ndiff --git a/f b/f\n--- a/f\n+++ b/f\n-d\n', ['-a'], 0, 1],
    ['a bare header counts but opens no hunk', '-x\n@@\n-a\n+b\n', [], 1, 1],
])('%s', (_, patch, hunks, additions, deletions) => {
    expect(shown(parsePatch(patch).flatMap((file) => file.hunks))).toEqual(hunks);
    expect(countPatchStats(patch)).toEqual({ additions, deletions });
});

// Two unchanged lines between changes are both context, so one hunk holds everything. With three,
// the middle one is left out and the hunk splits.
test.each([
    ['abcd', 'XbcY', ['-a|+X| b| c|-d|+Y']],
    ['abcde', 'XbcdY', ['-a|+X| b', ' d|-e|+Y']],
    ['abc', 'abc', []],
])('%s and %s with one line of context', (before, after, hunks) => {
    expect(shown(hunksFromContents(textOf(before), textOf(after), 1))).toEqual(hunks);
});

test('ignoring whitespace, an unchanged line shows its new form', () => {
    expect(shown(hunksFromContents('f(a,b)\nx\n', '\tf(a, b)\r\ny', 3, true))).toEqual([' \tf(a, b)\r|-x|+y']);
});

// Turning "abcd" into "dcba" keeps one line and takes six edits, more than the two allowed. With
// an empty side the three added lines pass, because `compareLines` then skips the budgeted
// comparison.
test('a budget is kept, but an empty side needs none', () => {
    const budget = { timeoutMs: 10_000, maxEditLength: 2 };
    expect(() => hunksFromContents(textOf('abcd'), textOf('dcba'), 3, false, budget)).toThrow(DiffBudgetExceededError);
    expect(shown(hunksFromContents('', textOf('abc'), 3, false, budget))).toEqual(['+a|+b|+c']);
});

test('a comparison that runs out of time is coarse but true, and rows and counts agree on it', () => {
    const [before, after] = [textOf('<abcd>'), textOf('<bdac>')];
    let now = 0;
    // Each reading of the clock leaps 150 ms, which soon uses up the limit of 200 ms. A full
    // comparison would keep two of the four inner lines and count 2 and 2.
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => (now += 150));
    expect(countContentStats(before, after)).toEqual({ additions: 4, deletions: 4 });
    clock.mockRestore();
    // The real clock is back, so the coarse result comes from the comparison that `compareLines`
    // has kept. The count must therefore run first, with the same texts.
    expect(shown(hunksFromContents(before, after, 3))).toEqual([' <|-a|-b|-c|-d|+b|+d|+a|+c| >']);
});
