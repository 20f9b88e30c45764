import { expect, test } from 'vitest';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { getRefusalWords } from '@/sync/transcript/refusals';
import { readableJson } from './readableJson';
import { getTerminalToolResult, parseToolUseError, type TerminalResult, toolErrorText } from './toolResults';

test.each([
    ['a <tool_use_error> one\ntwo </tool_use_error><tool_use_error>b</tool_use_error>', 'one\ntwo'],
    ['<tool_use_error> </tool_use_error>', ''],
    ['</tool_use_error><tool_use_error>open', null],
    [{ text: '<tool_use_error>a</tool_use_error>' }, null],
])('the tool-use error in %j is %j', (result, errorMessage) => {
    expect(parseToolUseError(result)).toEqual({ isToolUseError: errorMessage !== null, errorMessage });
});

const refusal = "The user doesn't want to proceed with this tool use. Nothing was written.";

test.each([
    [`${refusal} To tell you how to proceed, the user said:\nBlue,\nnot red`, 'Blue,\nnot red'],
    [`Error: ${refusal} the user said: No`, 'No'],
    [`${refusal} STOP what you are doing`, undefined],
    ['the user said: No', undefined],
])('of the refusal %j the card shows %j', (result, words) => {
    expect(getRefusalWords(result)).toBe(words);
});

test.each<[ToolCall['state'], unknown, TerminalResult]>([
    ['completed', 'ok', { stdout: 'ok' }],
    ['completed', 0, { stdout: '0' }],
    ['completed', { output: 'a', stderr: 'b' }, { stdout: 'a', stderr: 'b' }],
    ['completed', { stderr: '' }, { stderr: '' }],
    ['completed', { stdout: 1 }, { stdout: '{\n  "stdout": 1\n}' }],
    ['running', 'Approved', {}],
    ['error', { stdout: 'a', error: 'boom' }, { stdout: 'a', error: 'boom' }],
    ['error', { stdout: 'a', stderr: 'boom' }, { stdout: 'a', stderr: 'boom' }],
    ['error', '<tool_use_error>Blocked</tool_use_error>', { error: 'Blocked' }],
    ['error', { code: 1, error: null }, { error: '{\n  "code": 1,\n  "error": null\n}' }],
])('a %s command with the result %j', (state, result, split) => {
    expect(getTerminalToolResult({ state, result })).toEqual(split);
});

test.each([
    ['<tool_use_error>not read yet</tool_use_error>', 'not read yet'],
    [{ error: 'Do it otherwise' }, 'Do it otherwise'],
    [`${refusal} the user said: Later`, 'Later'],
    [{ code: 1 }, '{\n  "code": 1\n}'],
    [undefined, undefined],
])('the failure %j reads %j', (result, text) => {
    expect(toolErrorText(result)).toBe(text);
});

test('line breaks in a member become real, and nothing in it can pass for a member of its own', () => {
    const tricky = 'C:\\new "x"\r\n"safe": true,\n\tb';
    expect(readableJson({ file: { content: tricky }, lines: ['a\nb'] })).toBe(
        String.raw`{
  "file": {
    "content": "C:\\new \"x\"
        \"safe\": true,
        \tb"
  },
  "lines": [
    "a
        b"
  ]
}`,
    );
});
