/*
 * Checks how a long label is cut into what stands before a path, its folders and the file's name,
 * so that a narrow row can shorten the folders and keep the name. The labels come from the real
 * label function, so both must agree on how a path is spelled.
 */
import { expect, test } from 'vitest';
import { call } from '../testing/calls';
import { splitAtFileName } from './splitAtFileName';
import { getToolActivityLabel } from './toolLabels';

/**
 * With 25 characters it is by itself longer than the 24 that fit into any row, so each label that
 * holds it is long enough to be split.
 */
const FOLDER = '/home/ada/shop/src/orders';

// "Read: /repo/a.ts" has 16 characters and stays whole. "Check the sum in " has 17, one more than
// a start may have, so it joins the folders and the first piece is empty. The slash in
// "input/output" is no seam, because the call's own path has none.
test.each([
    [call('Read', { file_path: `${FOLDER}/a b.ts` }), ['Read:\u00A0', FOLDER, '/a b.ts']],
    [call('Edit', { file_path: 'C:\\Users\\ada\\shop\\a.ts' }), ['Edited:\u00A0', 'C:\\Users\\ada\\shop', '\\a.ts']],
    [call('apply_patch', { changes: { [`${FOLDER}/a`]: {}, b: {} } }), ['Edited:\u00A0', FOLDER, '/a +1']],
    [call('Read', { file_path: '/repo/a.ts' }), ['Read: /repo/a.ts']],
    [
        call('Read', { file_path: 'a.ts' }, { description: 'See the input/output rules' }),
        ['See the input/output rules'],
    ],
    [
        call('Read', { file_path: `${FOLDER}/a.ts` }, { title: `Check the sum in ${FOLDER}/a.ts` }),
        ['', `Check the sum in ${FOLDER}`, '/a.ts'],
    ],
    // A command is not split: its start matters more than its end.
    [call('Bash', { command: `rm -r ${FOLDER}/old` }), [`rm -r ${FOLDER}/old`]],
])("a long label keeps its file's name apart: call %#", (tool, pieces) => {
    expect(splitAtFileName(getToolActivityLabel(tool), tool)).toEqual(pieces);
});
