/*
 * Checks how edits and patches become texts to compare: which form of an edit is read, when an
 * edit has several forms, and how line breaks at the end affect the counts. The counting tests run
 * the prepared texts through countContentStats, so they check the numbers that a header would
 * show.
 */
import { expect, test } from 'vitest';
import { countContentStats } from '@/diff/lineCounts';
import { parseApplyPatchEnvelope } from '../words/patches/applyPatchEnvelope';
import { asPieces, getPatchFileSource, hasSeveralEditForms, type Replacement, readGeminiEdits } from './editSources';

/**
 * Mixes two spellings on purpose: the old text is found under `old_string`, the new one under
 * `newText`, so each field has to fall back by itself.
 */
const own = { old_string: 'own', newText: 'new', file_path: 'a' };

test.each([
    [
        { ...own, toolCall: { content: [{ newText: 'one' }, { newText: 'two' }] }, input: [{ oldText: 'other' }] },
        [{ newText: 'one' }, { newText: 'two' }],
    ],
    [
        { ...own, toolCall: { content: [] }, input: [{ oldText: 'second', path: 'b' }] },
        [{ oldText: 'second', fileName: 'b' }],
    ],
    [own, [{ oldText: 'own', newText: 'new', fileName: 'a' }]],
])('every change of an edit is read, and its forms are not mixed: %j', (input, edits) => {
    // `toEqual` ignores properties that are undefined, so the expected edits can leave out the
    // fields that were not read.
    expect(readGeminiEdits(input)).toEqual(edits);
});

test('an edit that is told in two forms is known as such', () => {
    const toolCall = { content: [{ newText: 'one' }] };
    const inputs = [{ toolCall }, own, { ...own, toolCall }, { toolCall, input: [{ newText: 'two' }] }];
    // `own` alone gives false although it mixes spellings, because all texts at the top level
    // count as one form.
    expect(inputs.map(hasSeveralEditForms)).toEqual([false, false, true, true]);
});

test.each([
    ['a line behind a kept one', 'a', 'a\nb', [1, 0]],
    ['a line that gains its break', 'a', 'a\n', [1, 1]],
    ['a text that is taken out', 'a', '', [0, 1]],
])('an edit with %s', (_, oldText, newText, [additions, deletions]) => {
    const texts = asPieces({ oldText, newText });
    expect(countContentStats(texts.oldText, texts.newText)).toEqual({ additions, deletions });
});

// Only the first character of a body line is its sign: `+- two` adds the text `- two` and deletes
// nothing.
test.each([
    ['ends with a new line', [' one', '+- two'], [1, 0]],
    ['ends with a new blank line', [' one', '+two', '+'], [2, 0]],
    ['takes away a last blank line', [' one', '-'], [0, 1]],
])('a patch counts only the lines that it changes, also where it %s', (_, body, [additions, deletions]) => {
    const patch = ['*** Begin Patch', '*** Update File: a.md', '@@', ...body, '*** End Patch'].join('\n');
    // The cast only informs the compiler. The test relies on this change yielding two texts; a
    // source with a patch would have neither.
    const source = getPatchFileSource('a.md', parseApplyPatchEnvelope(patch)!.get('a.md')!) as Required<Replacement>;
    expect(countContentStats(source.oldText, source.newText)).toEqual({ additions, deletions });
});

test('a change that gives both texts without a last line break counts its new line alone', () => {
    const source = getPatchFileSource('a.md', { modify: { old_content: 'one', new_content: 'one\ntwo' } });
    expect(source).toEqual({ oldText: 'one\n', newText: 'one\ntwo\n' });
});
