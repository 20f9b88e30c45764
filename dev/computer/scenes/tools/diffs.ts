/*
 * Plays five finished calls in one turn of an idle session: a short edit, a new file, two patches
 * and a long edit. The result is the same word each time, so what differs is the input from which
 * a diff is drawn.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Scene } from '../scene';
import { MALFORMED_PATCH, PATCH } from './patches';

const ROWS = 400;

export const diffs: Scene = {
    name: 'diffs',
    help: 'Edits, patches that add, update, move and delete, one that is malformed, and a diff of 400 rows',
    run: async (computer) => {
        const session = await computer.idleSession();
        const file = `${session.path}/src/a.txt`;
        const lines = (change: (row: number) => string) =>
            Array.from({ length: ROWS }, (_, row) => change(row)).join('\n');
        await session.play(async (turn) => {
            const show = (name: string, input: Record<string, unknown>) => turn.use(finishedTool(name, input, 'done'));
            await show('Edit', { file_path: file, old_string: 'two\nthree', new_string: '2\nthree and a half' });
            await show('Write', { file_path: `${session.path}/NEW.md`, content: '# New\n\nA page.\n' });
            await show('apply_patch', { patch: PATCH });
            await show('apply_patch', { patch: MALFORMED_PATCH });
            // Rows count from 0, and those divisible by 3 change: `row 3` becomes `row number 3`,
            // while `row 4` stays. That makes 134 changed rows among 400, spread over the whole
            // text.
            await show('Edit', {
                file_path: file,
                old_string: lines((row) => `row ${row}`),
                new_string: lines((row) => (row % 3 ? `row ${row}` : `row number ${row}`)),
            });
        });
        return `Five diffs in session ${session.id}`;
    },
};
