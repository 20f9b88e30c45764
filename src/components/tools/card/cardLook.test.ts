/*
 * Checks how a tool call turns into a look, a title and a route. Most cases are rows of tables: a
 * call built by the testing helpers, and the part of the outcome that matters. The helper lookOf
 * feeds them all to getCardLook, with a pattern in place of the real registry of views. The route
 * tests pass its result on to getCardRoute, as the card itself does.
 */
import { expect, test } from 'vitest';
import { resolveSessionFilePath } from '@/sync/files/sessionFileLinks';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { getRawToolJson, getToolPageTitle } from '../page/pageWords';
import { asking, call, callMessage, metadata } from '../testing/calls';
import { outgrowsDiff } from '../words/outgrowsDiff';
import { getCardLook } from './cardLook';
import { getCardRoute, getMessageRoute } from './cardRoutes';

/**
 * The pattern is anchored at both ends: "shell" has no view here, while "shell_command" counts as
 * having one.
 */
const WITHOUT_VIEW = /^(Read|shell|mcp__.*)$/;
const lookOf = (tool: ToolCall, compact = false, children: ToolCall[] = []) =>
    getCardLook({ tool, metadata, messages: children.map(callMessage) }, compact, !WITHOUT_VIEW.test(tool.name));

/**
 * Three ways to end in an error: an ordinary failure, the words of a refusal, and a tagged error
 * of a call that was not run. Only the first is marked as failed in the table of headers below;
 * the others are marked as refused.
 */
const failed = { state: 'error', result: 'boom' } as const;
const stop = "The user doesn't want to take this action right now. STOP what you are doing";
const notRun = { state: 'error', result: '<tool_use_error>no</tool_use_error>' } as const;

// The last column holds the form with compact calls off, then on. "card row" is thus a card that
// shrinks to a row under the compact setting. Calls that ask do not change with the setting: a
// command is a row both times, an edit a card both times.
test.each<[string, ToolCall, string]>([
    ['a command that asks', call('Bash', { command: 'ls' }, asking), 'row row'],
    ['a command by its title', call('execute', { toolCall: { title: 'ls' } }), 'row row'],
    ['a command without a view that asks', call('shell', { command: 'ls' }, asking), 'row row'],
    ['what steers a shell and asks', call('BashStop', { command: 'b1' }, asking), 'card card'],
    ['a tool without a view', call('Read'), 'row row'],
    ['an edit that asks', call('Edit', {}, asking), 'card card'],
    ['a patch that asks and is else a row', call('GeminiPatch', {}, asking), 'card card'],
    ['a shell call that asks without a command', call('Bash', {}, asking), 'card card'],
    ['an edit that was not run', call('Edit', {}, notRun), 'row row'],
    ['a plan that asks', call('ExitPlanMode', {}, asking), 'card card'],
    ['a plan that is decided', call('ExitPlanMode'), 'card row'],
    ['a question', call('AskUserQuestion'), 'card card'],
    ['a picture', call('file'), 'card card'],
    ['an empty todo list', call('TodoWrite', { todos: [] }), 'row row'],
    ['todos in the result', call('TodoWrite', {}, { result: { newTodos: [{}] } }), 'card row'],
])('%s, with compact calls off and on', (_, tool, forms) => {
    expect(`${lookOf(tool).kind} ${lookOf(tool, true).kind}`).toBe(forms);
});

// Whoever allows a command must learn what else the input says, so the notes name whatever the row
// does not show. A timeout or a description adds nothing. A shell's path with its -c is unwrapped
// only at the start of the list, which is why the "cp" case keeps its whole list. So does "rm":
// joined by spaces, "old files" would read as two arguments. A raw command is repeated only if it
// differs from the title, as "rm b" does from "ls".
test.each<[string, object, string]>([
    ['Bash', { command: 'npm test', timeout: 5000, description: 'Test', run_in_background: false }, ''],
    ['Bash', { command: 'npm test', dangerouslyDisableSandbox: true }, 'Dangerously disable sandbox'],
    [
        'CodexBash',
        {
            command: ['bash', '-lc', 'ls'],
            cwd: '/repo',
            parsed_cmd: [{ cmd: 'ls' }],
            sandbox_permissions: 'use_default',
        },
        '',
    ],
    [
        'shell_command',
        { command: 'ls', sandbox_permissions: 'require_escalated', justification: 'Needs the network' },
        'Sandbox permissions: require_escalated\nJustification: Needs the network',
    ],
    [
        'execute',
        { toolCall: { title: 'ls [current working directory /repo] (List)', content: [], kind: 'execute' } },
        '',
    ],
    ['exec_command', { cmd: 'git push', prefix_rule: ['git', 'push'] }, 'Prefix rule: ["git","push"]'],
    ['shell', { command: ['/bin/sh', '-c', 'cd web && ls\n'] }, ''],
    ['shell', { command: ['/opt/homebrew/bin/bash', '-lc', 'cd web && ls\n'] }, ''],
    [
        'shell',
        { command: ['C:\\Program Files\\PowerShell\\7\\pwsh.exe', '-NoProfile', '-Command', 'ls; rm -Recurse b'] },
        '',
    ],
    ['shell', { command: ['rm', '-r', 'old files'] }, 'Command: ["rm","-r","old files"]'],
    ['shell', { command: ['cp', '/bin/sh', '-c', 'old files'] }, 'Command: ["cp","/bin/sh","-c","old files"]'],
    ['shell', { command: ['make', '-C', 'old files'] }, 'Command: ["make","-C","old files"]'],
    ['shell', { command: ['ls', ['rm', 'a']] }, 'Command: ["ls",["rm","a"]]'],
    ['execute', { toolCall: { title: 'ls', rawInput: { command: 'ls' } } }, ''],
    ['execute', { toolCall: { title: 'ls', rawInput: { command: 'rm b' } } }, 'Command: rm b'],
])('a %s that asks tells of %j beside its command: %j', (name, input, notes) => {
    // An empty string in the table is a demand too: there must be no notes at all.
    expect(lookOf(call(name, input, asking))).toMatchObject({ kind: 'row', notes });
});

test('a line that a diff would cut shows whole while it asks', () => {
    // The spaces push "; rm b" far to the right on the middle line, where a reader of a cut line
    // would miss it. That line has 8 + length + 6 characters: 4914 for the first edit and 5014 for
    // the second, so the limit lies between them.
    const hidden = (length: number) => `a\nnpm test${' '.repeat(length)}; rm b\nc`;
    const edits = [hidden(4900), hidden(5000)].map((new_string) => call('Edit', { edits: [{ new_string }] }, asking));
    expect(edits.map(outgrowsDiff)).toEqual([false, true]);
    // Once the call no longer asks, the same long line stays with the diff.
    expect(outgrowsDiff(call('Edit', { new_string: hidden(5000) }))).toBe(false);
});

test('a task becomes a card with the first call of its sub-agent', () => {
    // Both looks are taken with compact calls off, so the difference comes from the child alone.
    expect([[], [call('Read')]].map((children) => lookOf(call('Task'), false, children).kind)).toEqual(['row', 'card']);
});

// The words of a refusal count only together with the error state: the same results on a call
// without it give no mark. A canceled permission turns even an ordinary failure into a refusal.
// While a command asks, its icon stays the terminal, whatever its parsed form says. A working
// folder is named only where it tells something: "/repo/" is left out, "/home" is shown.
test.each<[ToolCall, object]>([
    [call('Edit', {}, failed), { mark: 'failed', showsError: true }],
    [call('CodexPatch', {}, failed), { mark: 'failed', showsError: false }],
    [
        call('Edit', {}, { ...failed, permission: { id: 'a', status: 'canceled' } }),
        { mark: 'refused', showsError: false },
    ],
    [call('Edit', {}, notRun), { mark: 'refused' }],
    [call('Edit', {}, { ...failed, result: stop }), { mark: 'refused', showsError: false }],
    [call('Edit', {}, { result: stop }), { mark: 'none' }],
    [call('Edit', {}, { result: notRun.result }), { mark: 'none', showsError: false }],
    [call('CodexDiff', {}, { state: 'running' }), { mark: 'none' }],
    [call('CodexBash', { parsed_cmd: [{ type: 'write' }] }), { icon: { name: 'file-diff' } }],
    [call('CodexBash', { parsed_cmd: [{ type: 'read' }] }, asking), { mark: 'running', icon: { name: 'terminal' } }],
    [
        call('mcp__a__b', {}, { ...asking, title: 'Own' }),
        { title: 'MCP: A B', icon: { name: 'extension-puzzle-outline' } },
    ],
    [call('shell_command', { command: 'rm -r *', workdir: '/repo/' }, asking), { folder: undefined }],
    [call('shell_command', { command: 'rm -r *', workdir: '/home' }, asking), { label: 'rm -r *', folder: '/home' }],
    [call('search_replace', { file_path: '/repo/.env' }, asking), { title: 'Search Replace', subtitle: '.env' }],
    [call('search_replace', { file_path: '/repo/.env' }), { title: 'Edited', subtitle: '.env' }],
    [call('Edit', { file_path: 'a' }, notRun), { label: 'Edit: a' }],
    [call('write', { file_path: '/repo/.env' }), { subtitle: '.env' }],
])('the header of call %#', (tool, look) => {
    // Only the listed fields are compared, so each case names just what it is about.
    expect(lookOf(tool)).toMatchObject(look);
});

test("the card prefers the catalogue's title, the page the call's own", () => {
    const tool = call('Edit', { file_path: '/repo/a' }, { title: 'Own' });
    expect(lookOf(tool)).toMatchObject({ title: 'a' });
    // A blank title counts as none, so the second call falls back to its file. A command goes
    // before the call's own title, and a page without a call is simply called "Message".
    const onPages = [tool, { ...tool, title: ' ' }, call('Bash', { command: 'ls' }, { title: 'Own' }), undefined];
    expect(onPages.map((each) => getToolPageTitle(each, metadata))).toEqual(['Own', 'a', 'ls', 'Message']);
});

test('the raw record keeps its order and its nulls', () => {
    // Serializing drops undefined fields but keeps nulls, so a field that became undefined would
    // be missing from this list. Parsing keeps the order of the text.
    expect(Object.keys(JSON.parse(getRawToolJson(call('Read'), []))).join(' ')).toBe(
        'name state description input createdAt startedAt completedAt messages',
    );
});

test('a full card opens the edited file; a row and a failed call open their page, which tells more', () => {
    const input = { file_path: 'ab>é' };
    // The look comes from the same call and setting as the route, since the route depends on
    // whether the call is a card or a row.
    const routeOf = (tool: ToolCall, isCompact = false, sessionId = 's') =>
        getCardRoute({ tool, metadata, messages: [], sessionId, messageId: 'm' }, lookOf(tool, isCompact));
    // The path travels as base64 of its UTF-8 bytes: "ab>é" gives "YWI+w6k=". Its "+" and "=" must
    // then be escaped, because a bare "+" in a query can be read as a space.
    expect(routeOf(call('Edit', input))).toBe('/session/s/file?path=YWI%2Bw6k%3D');
    expect(routeOf(call('Edit', input, asking))).toContain('/file?');
    expect(routeOf(call('Edit', input), true)).toBe('/session/s/message/m');
    expect(routeOf(call('Edit', input, failed))).toBe('/session/s/message/m');
    expect(routeOf(call('Edit', input, notRun))).toBe('/session/s/message/m');
    expect(routeOf(call('Read', input))).toBe('/session/s/message/m');
    // Without a session there is no page to lead to, so the header gets no route and cannot be
    // tapped.
    expect(routeOf(call('Edit', input), false, '')).toBeUndefined();
    expect(getMessageRoute('s/info?', 'm#')).toBe('/session/s%2Finfo%3F/message/m%23');
    // Half of a surrogate pair makes encodeURIComponent throw. It has to be replaced by U+FFFD
    // first, whose bytes are EF BF BD.
    expect(getMessageRoute('s', 'm', '😀\uD83D')).toBe('/session/s/message/m?file=%F0%9F%98%80%EF%BF%BD');
});

// A colon and digits at the end of a path could be taken for a line number. Here they belong to
// the file's name, so the link must come back with the same path and no line.
test.each([
    ['/home/ada/app/log:3', '/home/ada/app/log:3'],
    ['logs/12:30:05', '/home/ada/app/logs/12:30:05'],
    ['~/notes.md', '/home/ada/notes.md'],
])('the card of %s leads to that very file', (file_path, opened) => {
    const tool = call('Write', { file_path });
    const route = getCardRoute({ tool, metadata, messages: [], sessionId: 's' }, lookOf(tool));
    // Undoes the two encodings in reverse order. atob yields one character per byte, which is
    // enough for these plain ASCII paths.
    const path = atob(decodeURIComponent(route!.split('?path=')[1]!));
    expect(resolveSessionFilePath(path, '/home/ada/app')).toMatchObject({ absolutePath: opened, line: null });
});
