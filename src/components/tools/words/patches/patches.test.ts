/*
 * Follows a patch from a tool's input to what is drawn of it. An envelope is parsed into changes
 * by path, the other input forms are brought into the same kind of map, and each change then
 * yields either a patch or a pair of old and new text. Bare hunks get a file header last. Most
 * cases pin down refusals: which input is dropped whole, and which of several forms decides.
 */
import { expect, test } from 'vitest';
import { countPatchStats } from '@/diff/lineCounts';
import { parseApplyPatchEnvelope } from './applyPatchEnvelope';
import { getOtherPatchForms, getPatchChanges, getPatchFiles } from './getPatchChanges';
import { getPatchInput, getPatchMovePath, type PatchChange } from './patchChange';
import { materializeUnifiedDiffPatch, parseUnifiedDiff } from './unifiedDiff';

/**
 * Ends without a line break, so a test that needs text or blanks after the end adds them itself.
 * Without arguments it gives the two markers alone, the case of an envelope with no file.
 */
const envelope = (...lines: string[]) => ['*** Begin Patch', ...lines, '*** End Patch'].join('\n');
const ADD = '*** Add File: a';

// The paths "2", "__proto__" and "1" need a real map: a plain object would put "1" before "2" and
// take "__proto__" for its prototype. The entries are spread into an array so that their order is
// compared too. The text after "@@" counts as a line of both sides, and so does a wholly empty
// line. In the added file "+one" and "+" give "one" and an empty line, hence "one\n".
test.each(['\n', '\r\n'])('an envelope gives its files in their order, with %j between lines', (lineEnd) => {
    const update = ['*** Update File: 2', '*** Move to:  b ', '@@ H', ' A', '-B', '+C', '', '@@', '*** End of File'];
    const text = envelope('ignored', ...update, '*** Add File: __proto__', '+one', '+', '*** Delete File: 1');
    expect([...parseApplyPatchEnvelope(`${text}\n \n`.replaceAll('\n', lineEnd))!]).toEqual([
        [
            '2',
            {
                kind: { type: 'update', move_path: 'b' },
                modify: { old_content: 'H\nA\nB\n\n', new_content: 'H\nA\nC\n\n' },
            },
        ],
        ['__proto__', { kind: { type: 'add', move_path: null }, add: { content: 'one\n' } }],
        ['1', { kind: { type: 'delete', move_path: null } }],
    ]);
});

// One bad line costs the whole envelope, so that nobody is shown half of a patch as if it were all
// of it. The rules differ by section: an empty line is context under an update, but a fault under
// an added file, where each line needs its "+", and under a deletion, which has no body.
test.each([
    ['a blank line before it', `\n${envelope(ADD)}`],
    ['text after it', `${envelope(ADD)}\n*** Delete File: b`],
    ['no end', `*** Begin Patch\n${ADD}`],
    ['no file', envelope()],
    ['a blank path', envelope('*** Add File:  ')],
    ['one path twice', envelope(ADD, '*** Update File: a')],
    ['an added line without its sign', envelope(ADD, '')],
    ['a body under a deletion', envelope('*** Delete File: a', '')],
    ['a move of an added file', envelope(ADD, '*** Move to: b')],
    ['an unknown directive', envelope('*** Update File: a', '***')],
])('an envelope with %s is rejected whole', (_, text) => {
    expect(parseApplyPatchEnvelope(text)).toBeNull();
});

// Paths are joined as text, and ".." cannot climb above "/". From the relative folder "repo", the
// path "../../../x" uses up one ".." on "repo" and keeps the other two. A path with a drive letter
// counts as absolute even in a Unix folder.
test.each([
    ['/repo', 'src/../lib/./x', '/repo/lib/x'],
    ['/repo', '../../x', '/x'],
    ['repo', '../../../x', '../../x'],
    ['/repo', '/etc/x', '/etc/x'],
    ['/repo', 'C:\\x', 'C:\\x'],
])('in %s, the path %s is %s', (workdir, path, joined) => {
    // The same path stands in both places, so a move target that was resolved differently from its
    // file would show.
    const changes = getPatchChanges({ workdir, input: envelope(`*** Update File: ${path}`, `*** Move to: ${path}`) })!;
    expect([...changes].map(([file, change]) => [file, getPatchMovePath(change)])).toEqual([[joined, joined]]);
});

// A form that is present decides even if it yields no file: the good envelope behind an unusable
// list or text is not tried. The text "none" is no form of changes, so there fileChanges gets its
// turn. A list may name "b" twice and gives it once, but an envelope whose paths "a" and "./a"
// meet after joining is void.
test.each([
    [{ changes: [null, { path: '' }], patch: envelope(ADD) }, []],
    [{ changes: { a: {}, b: [] }, fileChanges: { c: {} } }, []],
    [{ changes: 'none', fileChanges: [{ path: 'b' }, { path: '1' }, { path: 'b' }] }, ['b', '1']],
    [{ patch: 'no envelope', input: envelope(ADD) }, []],
    [{ workdir: '/repo', input: envelope(ADD, '*** Update File: ./a') }, []],
])('the first form of %j decides', (input, files) => {
    expect(getPatchFiles(input)).toEqual(files);
});

// What is told here would otherwise stay unseen: a second form beside the drawn one, a change
// whose fields nobody can draw, or a list with two changes for one path, of which a map could hold
// only one. Null and empty forms are left out, and a deletion without content is no riddle.
test.each([
    [{ changes: { a: { diff: '+1' } }, fileChanges: null, patch: envelope(ADD) }, [envelope(ADD)]],
    [{ patch: 'one', input: 'two' }, ['two']],
    [{ changes: [{ path: 'a', type: 'delete' }], patch: '' }, []],
    [{ changes: { a: { text: 'unknown' } } }, [{ a: { text: 'unknown' } }]],
    [
        {
            changes: [
                { path: 'a', diff: '+1' },
                { path: 'a', diff: '+2' },
            ],
        },
        [
            [
                { path: 'a', diff: '+1' },
                { path: 'a', diff: '+2' },
            ],
        ],
    ],
])('beside what is drawn, %j tells of %j', (input, others) => {
    expect(getOtherPatchForms(input)).toEqual(others);
});

// The change's own content wins over the nested one, a diff that is no text is dropped, and an
// added file loses its move target. The strict comparison also fails on leftover keys that hold
// undefined.
test('a list of changes is brought into one form, once', () => {
    const input = {
        changes: [{ path: 'a', type: 'add', content: 'new', add: { content: 'old' }, move_path: 'b', diff: 7 }],
    };
    expect(getPatchChanges(input)?.get('a')).toStrictEqual({
        kind: { type: 'add', move_path: null },
        add: { content: 'new' },
    });
    // Compares identity: an equal map that was built anew would fail.
    expect(getPatchChanges(input)).toBe(getPatchChanges(input));
});

// A text as source stands for a patch, an array for the old and new text. A hunk header may begin
// on a later line, but "--- " counts only at the very start, so the second diff is plain text and,
// being a deletion, the old side. The two spellings of old and new content are not mixed:
// oldContent "a" beside new_content "b" leaves the new side empty.
test.each<[PatchChange, string | string[] | null]>([
    [{ diff: 'x\n@@ -1 +1 @@', modify: {} }, 'x\n@@ -1 +1 @@'],
    [{ unified_diff: 'plain\n--- text', type: 'delete' }, ['plain\n--- text', '']],
    [{ diff: 'plain' }, ['', 'plain']],
    [{ modify: { old_content: 7, new_content: 'b' }, oldContent: 'a' }, ['', 'b']],
    [{ oldContent: 'a', new_content: 'b' }, ['a', '']],
    [{ kind: { type: 'add' }, content: 'b' }, ['', 'b']],
    [{ delete: { content: 'a' } }, ['a', '']],
    [{ content: 'a' }, null],
])('%j is drawn from %j', (change, source) => {
    const input = getPatchInput(change);
    expect(input && (input.kind === 'patch' ? input.patch : [input.oldText, input.newText])).toEqual(source);
});

// The hunk header promises one old and one new line, and "--- note" and "+++ i" use them up. Read
// by their signs alone they would pass for a file header: the hunk would get none of its own, and
// the counts would be wrong.
test('a removed "-- note" and an added "++ i" are content, not the header of a file', () => {
    const hunk = '@@ -1 +1 @@\n--- note\n+++ i\n';
    const patch = materializeUnifiedDiffPatch(hunk, 'a.sql');
    expect(patch).toBe(`--- a/a.sql\n+++ b/a.sql\n${hunk}`);
    // A patch that has a header already comes back as it is, so a second call does no harm and
    // "other" is ignored.
    expect(materializeUnifiedDiffPatch(patch, 'other')).toBe(patch);
    expect(parseUnifiedDiff(patch).fileName).toBe('a.sql');
    expect(countPatchStats(patch)).toEqual({ additions: 1, deletions: 1 });
    expect(materializeUnifiedDiffPatch('@@ -0,0 +1 @@\n+a', 'x.c', 'add')).toMatch(
        /^--- \/dev\/null\n\+\+\+ b\/x\.c\n@@/,
    );
});
