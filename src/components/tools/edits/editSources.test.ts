import { expect, test } from 'vitest';
import { readGeminiEdit } from './editSources';

const own = { old_string: 'own', newText: 'new', file_path: 'a' };

test.each([
    [{ ...own, toolCall: { content: [{ newText: 'first' }] }, input: [{ oldText: 'second' }] }, { newText: 'first' }],
    [
        { ...own, toolCall: { content: [] }, input: [{ oldText: 'second', path: 'b' }] },
        { oldText: 'second', fileName: 'b' },
    ],
    [own, { oldText: 'own', newText: 'new', fileName: 'a' }],
])('the forms of an edit are not mixed: %j', (input, edit) => {
    expect(readGeminiEdit(input)).toEqual(edit);
});
