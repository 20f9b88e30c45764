/*
 * Tables of raw tool results, as strings, objects and block lists, are run through one function
 * each and compared with the exact text a person should read. Failures go through
 * parseToolUseError, getRefusalWords and toolErrorText, commands through getTerminalToolResult,
 * other output through toolOutputText, and a sub-agent's answer through getSubagentAnswer. JSON in
 * the expected texts has the layout of readableJson, so a change to its indentation breaks rows in
 * several tables. The constants between the tables are shared by the tests that follow them.
 */
import { expect, test } from 'vitest';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { getRefusalWords } from '@/sync/transcript/refusals';
import { call, callMessage } from '../testing/calls';
import { readableJson } from './readableJson';
import { getSubagentAnswer } from './subagentAnswer';
import {
    getTerminalToolResult,
    parseToolUseError,
    type TerminalResult,
    toolErrorText,
    toolOutputText,
} from './toolResults';

// The first complete pair of tags wins, and the closing tag is sought only after the opening one,
// so the third row finds no pair. Spaces at the ends go, but line breaks inside stay.
test.each([
    ['a <tool_use_error> one\ntwo </tool_use_error><tool_use_error>b</tool_use_error>', 'one\ntwo'],
    ['<tool_use_error> </tool_use_error>', ''],
    ['</tool_use_error><tool_use_error>open', null],
    [{ text: '<tool_use_error>a</tool_use_error>' }, null],
])('the tool-use error in %j is %j', (result, errorMessage) => {
    // Tags around nothing are still an error, with an empty message. Only null means that there
    // was no pair, so the flag must not depend on whether the message is truthy.
    expect(parseToolUseError(result)).toEqual({ isToolUseError: errorMessage !== null, errorMessage });
});

const refusal = "The user doesn't want to proceed with this tool use. Nothing was written.";

// The user's words count only after the sentence of refusal: the last row has the same lead-in
// without it and gives nothing. Text before that sentence, such as "Error: ", does no harm.
test.each([
    [`${refusal} To tell you how to proceed, the user said:\nBlue,\nnot red`, 'Blue,\nnot red'],
    [`Error: ${refusal} the user said: No`, 'No'],
    [`${refusal} STOP what you are doing`, undefined],
    ['the user said: No', undefined],
])('of the refusal %j the card shows %j', (result, words) => {
    expect(getRefusalWords(result)).toBe(words);
});

// Only texts count as streams, so a stdout of 1 makes the whole result show as JSON. So does a
// running status with an empty stdout, since nothing else would tell that the command goes on. A
// plain result becomes stdout only in the completed state, which is why "Approved" gives nothing
// while the call runs.
test.each<[ToolCall['state'], unknown, TerminalResult]>([
    ['completed', 'ok', { stdout: 'ok' }],
    ['completed', 0, { stdout: '0' }],
    ['completed', { output: 'a', stderr: 'b' }, { stdout: 'a', stderr: 'b' }],
    ['completed', { stderr: '' }, { stderr: '' }],
    ['completed', { stdout: 1 }, { stdout: '{\n  "stdout": 1\n}' }],
    ['completed', { status: 'running', stdout: '' }, { stdout: '{\n  "status": "running",\n  "stdout": ""\n}' }],
    ['running', 'Approved', {}],
    ['error', { stdout: 'a', error: 'boom' }, { stdout: 'a', error: 'boom' }],
    ['error', { stdout: 'a', stderr: 'boom' }, { stdout: 'a', stderr: 'boom' }],
    ['error', '<tool_use_error>Blocked</tool_use_error>', { error: 'Blocked' }],
    ['error', { code: 1, error: null }, { error: '{\n  "code": 1,\n  "error": null\n}' }],
    ['completed', { stdout: 'a', stderr: '', note: 'It goes on' }, { stdout: 'a', stderr: '', note: 'It goes on' }],
    [
        'completed',
        { stdout: 'a compo', persistedOutputPath: '/tmp/b3.txt' },
        { stdout: 'a compo', note: 'There is more. The whole output is in /tmp/b3.txt' },
    ],
    ['completed', '<persisted-output>\nIn b.txt\n\n✓ a\n</persisted-output>\n', { stdout: 'In b.txt\n\n✓ a' }],
])('a %s command with the result %j', (state, result, split) => {
    // toEqual passes over undefined members, so a row lists only those with a value, though the
    // function returns all four keys.
    expect(getTerminalToolResult({ state, result })).toEqual(split);
});

// The reasons are tried in order: tagged error, the user's words, error, stderr, and last the
// whole result. The row with content shows that the mark isError is left out once a block holds
// text.
test.each([
    ['<tool_use_error>not read yet</tool_use_error>', 'not read yet'],
    [{ error: 'Do it otherwise' }, 'Do it otherwise'],
    [{ success: false, stderr: 'patch failed' }, 'patch failed'],
    [{ content: [{ type: 'text', text: 'No such table' }], isError: true }, 'No such table'],
    [`${refusal} the user said: Later`, 'Later'],
    [{ code: 1 }, '{\n  "code": 1\n}'],
    [undefined, undefined],
])('the failure %j reads %j', (result, text) => {
    expect(toolErrorText(result)).toBe(text);
});

const rows = [
    { type: 'text', text: 'row 1' },
    { type: 'text', text: 'row 2' },
];
/**
 * One entry holds a list of pages and the other is a bare text. Title and address stand on two
 * lines, with an empty line between pages and text.
 */
const found = [{ tool_use_id: 's1', content: [{ title: 'React 19', url: 'https://react.example' }] }, 'It is out.'];

// For tools of known categories the telling member is picked out and the rest dropped; the last
// row shows that an MCP tool with a content member keeps its whole result. Output of Read is
// neither parsed nor changed, so its JSON stays on one line. An empty text means that nothing was
// found, while file_unchanged holds no content at all and therefore shows in full.
test.each([
    ['mcp__db__query', rows, 'row 1\nrow 2'],
    ['mcp__db__query', { content: rows, isError: false }, 'row 1\nrow 2'],
    ['mcp__page__shot', [{ type: 'image' }, rows[0]], '{\n  "type": "image"\n}\nrow 1'],
    ['mcp__github__get', '[{"type":"text","text":"{\\"a\\":1}"}]', '{\n  "a": 1\n}'],
    ['mcp__github__get', '{"body":"a\\nb"}', '{\n  "body": "a\n      b"\n}'],
    ['mcp__tests__run', { log: '\u001B[31mFAIL\u001B[39m\nlogin' }, '{\n  "log": "FAIL\n      login"\n}'],
    ['WebSearch', { query: 'react', results: found }, 'React 19\nhttps://react.example\n\nIt is out.'],
    ['WebSearch', { query: 'react', results: [] }, ''],
    ['WebSearch', { query: 'react', results: [{ tool_use_id: 's1', content: [] }] }, ''],
    ['TaskOutput', { task: { status: 'completed', output: '' } }, ''],
    ['Grep', { mode: 'files_with_matches', filenames: [], numFiles: 0 }, ''],
    ['Read', { type: 'text', file: { filePath: '/a/__init__.py', content: '', numLines: 1 } }, ''],
    [
        'Read',
        { type: 'file_unchanged', file: { filePath: '/a' } },
        '{\n  "type": "file_unchanged",\n  "file": {\n    "filePath": "/a"\n  }\n}',
    ],
    ['NotebookEdit', { new_source: 'import a', original_file: '{}' }, 'import a'],
    ['TaskOutput', { task: { output: '\u001B[32mbuilt\u001B[39m' } }, 'built'],
    ['Read', 'a\rb', 'a\rb'],
    ['Read', '<persisted-output>\nIn b.txt\n</persisted-output>', 'In b.txt'],
    ['Read', { type: 'text', file: { filePath: '/a.json', content: '{"a":1}' } }, '{"a":1}'],
    ['Grep', { mode: 'content', filenames: [], content: 'a.ts:1: "b"' }, 'a.ts:1: "b"'],
    ['Glob', { filenames: ['a.ts', 'b.ts'], numFiles: 2 }, 'a.ts\nb.ts'],
    ['mcp__notes__find', { content: 'a', more: 'b' }, '{\n  "content": "a",\n  "more": "b"\n}'],
])('%s puts out %j as %j', (name, result, text) => {
    expect(toolOutputText({ name, result })).toBe(text);
});

/**
 * Numbers of this size lie 1024 apart in a double, so JSON.parse alone would change the last
 * digits of this odd one.
 */
const id = '7203685477580734721';
const asCame = (result: unknown) => JSON.stringify(result, null, 2);

// Whole numbers beyond 9007199254740991 become strings, while that number itself and the fraction
// stay numbers. Digits inside strings must stay untouched, so the last row has an escaped
// backslash just before a closing quote and an escaped quote just before the digits.
test.each([
    [`{"id": ${id}}`, { id }],
    [
        `[-${id},${id}0000, 9007199254740991, 1760000000000000,0.1234567890123456]`,
        [`-${id}`, `${id}0000`, 9007199254740991, 1760000000000000, 0.1234567890123456],
    ],
    [
        `{"a": "a, ${id}, b", "\\\\": "\\"", "c": "\\", ${id}", "d":[ ${id} ]}`,
        { a: `a, ${id}, b`, '\\': '"', c: `", ${id}`, d: [id] },
    ],
])('every digit of whole numbers in %s stays', (result, shown) => {
    expect(toolOutputText({ name: 'mcp__shop__order', result })).toBe(asCame(shown));
});

test('what only looks like JSON shows as it is, long numbers and all', () => {
    // The key has no quotes, so this is not JSON. Putting the digits in quotes before parsing
    // would make it valid, and a text that never came would be shown.
    const result = `{${id}: 1}`;
    expect(toolOutputText({ name: 'mcp__shop__order', result })).toBe(result);
});

// An empty text here would hide entries of an unknown shape, an error, or a task that still runs.
// findings reports nothing found only if the status is completed, no error is set and the lists
// are empty.
test.each([
    ['search', { results: [{ path: 'a' }] }],
    ['Glob', { filenames: [{ path: 'a' }] }],
    ['WebSearch', { query: 'react', results: [], error: 'No connection' }],
    ['WebSearch', { results: [{ tool_use_id: 's1', content: { error_code: 'unavailable' } }] }],
    ['TaskOutput', { retrieval_status: 'timeout', task: { status: 'running', output: '' } }],
])('a result of %s that tells more than that there is nothing shows as it came: %j', (name, result) => {
    expect(toolOutputText({ name, result })).toBe(asCame(result));
});

const said = (text: string, isThinking?: boolean) =>
    ({ kind: 'agent-text', id: text, localId: null, createdAt: 1, text, isThinking }) as const;
/**
 * The thinking at the end must be passed over, so the answer is "Two places".
 */
const work = [said('I look'), callMessage(call('Grep')), said('Two places'), said('*Hm*', true)];
const handedBack = [said('I look'), callMessage(call('SubagentHandback', { message: 'Three places' }))];
const launched = { status: 'async_launched', prompt: 'Where?' };

// An answer in the result wins over the messages, even when these end in words of their own. A
// notice of launch or delivery is no answer, so the messages are searched instead, and without any
// the answer is undefined.
test.each([
    ['its own last words', launched, work, 'Two places'],
    ['its last call', 'Async agent launched successfully.', handedBack, 'Three places'],
    ['the result', { status: 'completed', prompt: 'Where?', content: rows }, work, 'row 1\nrow 2'],
    ['a plain result', 'One place\nagentId: a5c1 (…)\n<usage>total_tokens: 1</usage>', [], 'One place'],
    ['a report in the result', { content: [], handbackReport: { text: 'Four places' } }, work, 'Four places'],
    ['a message', 'This agent\'s report was delivered to you as a message from "a5c1" …', work, 'Two places'],
    ['nothing yet', launched, [], undefined],
])("a sub-agent's answer is %s", (_what, result, messages, answer) => {
    expect(getSubagentAnswer(call('Agent', {}, { result }), messages)).toBe(answer);
});

test('line breaks in a member become real, and nothing in it can pass for a member of its own', () => {
    // The backslash before "new" is a real character and must stay doubled, not turn into a line
    // break. The quotes stay escaped, so the second line cannot look like a member.
    const tricky = 'C:\\new "x"\r\n"safe": true,\n\tb';
    // String.raw keeps the backslashes as typed. Continued lines stand four spaces deeper than
    // their member, here at eight.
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
