/*
 * Pins down how results of Codex calls lose their wrapping and which of them count as failures.
 * The table covers text under a header of figures, JSON text, lists of blocks and plain objects,
 * along with near misses that must stay as they are.
 */
import { expect, it } from 'vitest';
import { readCodexResult } from './codexResults';

/**
 * The header ends with the `Output:` line, so whatever a row appends is what the command printed.
 */
const figures = (end: string) => `Chunk ID: 2a9f\nWall time: 0.1 seconds\n${end}\nOriginal token count: 3\nOutput:\n`;
const block = (text: string) => ({ type: 'input_text', text });

// Exit code 1 is a failure only if something was printed: with `FAIL login` it is, with nothing it
// is not. 130 stands for an interruption and passes, while 137 fails. An `Exit code: 1` after the
// `Output:` line is printed text and decides nothing.
it.each<[result: unknown, content: unknown, hasFailed: boolean]>([
    [`${figures('Process exited with code 0')}ok\n`, 'ok\n', false],
    [`${figures('Process exited with code 1')}FAIL login`, 'FAIL login', true],
    [figures('Process exited with code 1'), '', false],
    [`${figures('Process exited with code 130')}^C`, '^C', false],
    [
        `${figures('Process running with session ID 7')}ready`,
        { stdout: 'ready', note: 'Process running with session ID 7' },
        false,
    ],
    ['Exit code: 101\nWall time: 4 seconds\nTotal output lines: 900\nOutput:\nerror\n', 'error\n', true],
    ['Wall time: 4 seconds\nOutput:\nExit code: 1', 'Exit code: 1', false],
    ['Process 7 is gone\nOutput: none', 'Process 7 is gone\nOutput: none', false],
    ['apply_patch verification failed: No such lines', 'apply_patch verification failed: No such lines', true],
    ['{"output":"ok\\n","metadata":{"exit_code":0}}', 'ok\n', false],
    ['{"output":"killed","metadata":{"exit_code":137}}', 'killed', true],
    ['{"output":"a","size":1}', '{"output":"a","size":1}', false],
    ['{"output":half', '{"output":half', false],
    [[block('Script completed\nWall time 1.2 seconds\nOutput:\n'), block('ok')], [block('ok')], false],
    [[block('Script failed\nWall time 1.2 seconds\nOutput:\n'), block('No x')], [block('No x')], true],
    [[block('Output:\n')], [block('Output:\n')], false],
    [{ stdout: 'FAIL', exit_code: 1 }, { stdout: 'FAIL', exit_code: 1 }, true],
    [{ stdout: '', stderr: '', exit_code: 1 }, { stdout: '', stderr: '', exit_code: 1 }, false],
    [{ success: false }, { success: false }, true],
    [{ Ok: { content: [], isError: false } }, { content: [], isError: false }, false],
    [{ Err: 'No such server' }, 'No such server', true],
    [undefined, undefined, false],
])('of the result %j it keeps %j, which is a failure: %s', (result, content, hasFailed) => {
    expect(readCodexResult(result)).toEqual({ content, hasFailed });
});
