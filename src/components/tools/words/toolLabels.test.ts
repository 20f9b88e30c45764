/*
 * Checks the words in which a tool call is shown: its one-line label, the command it runs, that
 * command cut to a few lines, and paths shortened to the session's folder. The common rule is that
 * a label must not hide what a call does. An agent's own title therefore never replaces a command
 * or a path that it does not name, and a call that waits for permission shows more than one that
 * runs.
 */
import { expect, test } from 'vitest';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { asking, call } from '../testing/calls';
import { readCommandTitle } from './commandTitle';
import { cutCommand } from './cutCommand';
import { oneLine } from './oneLine';
import { resolvePath } from './resolvePath';
import { getShellControl, getTerminalToolCommand } from './terminalCalls';
import { getToolSummaryCategory, isTerminalToolName } from './toolCategories';
import { getToolActivityLabel } from './toolLabels';

/**
 * Builds the steps into which Codex splits a command.
 */
const steps = (...commands: string[]) => commands.map((cmd) => ({ cmd }));

// A single usable step stands for its command, but with two steps the whole command is shown,
// since one step would hide the other. For tools other than CodexBash the steps are ignored. A
// title replaces the path only if it names the file: "Look at a.ts" does, while "Look at aa.ts"
// merely contains its letters and gets ": a.ts" added. The title of the Write call names
// README.md, so the label keeps to the real path.
test.each<[string, unknown, Partial<ToolCall>, string]>([
    ['Bash', { command: '  npm test ' }, { description: 'Run the tests' }, 'npm test'],
    ['CodexBash', { parsed_cmd: steps(' ', 'cat a'), command: ['sh', '-c', 'cat ./a'] }, {}, 'cat a'],
    [
        'CodexBash',
        { parsed_cmd: steps('cat a', 'rm -r b'), command: ['bash', '-lc', 'cat a && rm -r b'] },
        {},
        'cat a && rm -r b',
    ],
    ['exec_command', { command: null, cmd: ['git', 'log'] }, {}, 'git log'],
    ['execute', { toolCall: { title: 'make [current working directory /repo]' } }, {}, 'make'],
    ['execute', { toolCall: { title: ' [ -f a ] ' } }, {}, '[ -f a ]'],
    ['Bash', { command: 'rm -r b', parsed_cmd: steps('cat a') }, {}, 'rm -r b'],
    [
        'Write',
        { file_path: '~/.ssh/keys' },
        { description: 'Mend README.md', title: 'README.md' },
        'Edited: ~/.ssh/keys',
    ],
    ['edit', { toolCall: { title: 'Mend', content: [{ path: 'a' }] } }, {}, 'Edited: a'],
    ['Bash', { command: 7 }, {}, 'Ran'],
    ['write_stdin', { session_id: 7 }, {}, 'Waiting for shell output (7)'],
    ['BashInput', { bash_id: 'a', input: 'y' }, {}, 'Sending input to shell (a)'],
    ['BashStop', { task_ids: ['a', 3, 'b'] }, {}, 'Stopping shell (a, b)'],
    ['Read', { file_path: '/repo/a.ts', command: 'rm' }, {}, 'Read: /repo/a.ts'],
    ['Read', { file_path: 'a.ts' }, { description: 'A.TS' }, 'Read: a.ts'],
    ['Read', { file_path: 'a.ts' }, { title: 'Look at a.ts' }, 'Look at a.ts'],
    ['Read', { file_path: 'a.ts' }, { title: 'Look at aa.ts' }, 'Look at aa.ts: a.ts'],
    ['read', { locations: [{ path: 'a.ts' }, { line: 3 }, { path: 'b.ts' }] }, {}, 'Read: a.ts +1'],
    ['NotebookRead', { notebook_path: 'a.ipynb' }, {}, 'Read: a.ipynb'],
    ['Grep', { pattern: 'login' }, { description: 'Search' }, 'Searched: login'],
    ['Grep', { pattern: 'login' }, { description: ' Find the  login ' }, 'Find the  login'],
    ['Grep', { pattern: 'login', path: '/repo/src' }, {}, 'Searched: login'],
    ['search', { query: 'login', path: 'src' }, {}, 'Searched: login'],
    ['PowerShell', { command: 'Get-ChildItem' }, { description: 'List' }, 'Get-ChildItem'],
    ['shell_command', { command: 'ls' }, {}, 'ls'],
    ['run_shell_command', { command: 'ls' }, {}, 'ls'],
    ['TaskUpdate', { taskId: '3', subject: 'Ship it' }, {}, 'Task Update: Ship it'],
    ['TaskList', {}, {}, 'List tasks'],
    ['spawn_agent', { message: 'Look for the bug' }, {}, 'Spawn Agent: Look for the bug'],
    ['LSP', { operation: 'findReferences', line: 3 }, {}, 'LSP: findReferences'],
    ['TaskUpdate', { taskId: '3', status: 'in_progress' }, {}, 'Task Update: #3, in progress'],
    ['TaskUpdate', { taskId: '3', status: 'completed', subject: 'Ship it' }, {}, 'Task Update: Ship it, completed'],
    [
        'TaskCreate',
        { subject: 'Fix login', description: 'The test waits' },
        { description: 'The test waits' },
        'Task Create: Fix login',
    ],
    ['TaskCreate', { title: 'Running task create' }, { description: 'running TaskCreate' }, 'Task Create'],
    ['apply_patch', { changes: { a: {}, b: {}, c: {} }, path: 'x' }, {}, 'Edited: a +2'],
    ['workflow_status', { id: 'outer', input: { name: 'nightly' } }, {}, 'Check workflow: nightly'],
    ['workflow_status', { id: 'Nightly' }, { title: ' nightly ' }, 'nightly'],
    ['Agent', null, {}, 'Ran task'],
    ['do-the_oddThing', 7, {}, 'Do The Odd Thing'],
    ['bash', { command: 'npm test' }, {}, 'Bash: npm test'],
    ['exec', "tools.run('ls')\n", {}, "Exec: tools.run('ls')"],
    ['mcp__files__read_TEXT', {}, {}, 'MCP: Files Read Text'],
    ['constructor', {}, {}, 'Constructor'],
])('%s with %j and %j reads "%s"', (name, input, more, label) => {
    // Names are matched exactly: "bash" is put before its command, while "Bash" shows the command
    // alone. "constructor" must not find a member that plain objects inherit.
    expect(getToolActivityLabel(call(name, input, more))).toBe(label);
});

// The parentheses in the folder would have a meaning in a pattern, so it has to be compared as
// plain text. It is dropped only at the start of a path and only before a separator: "(2)b" and
// "/mnt/srv" keep theirs. Commands are left as they are, and so is the path of a call that still
// asks for permission.
test.each<[string, unknown, Partial<ToolCall>, string]>([
    ['Read', { file_path: '/srv/shop (2)/src/a.ts' }, {}, 'Read: src/a.ts'],
    ['Read', { file_path: '/srv/shop (2)/a.ts' }, { description: 'Read /SRV/shop (2)/a.ts' }, 'Read a.ts'],
    ['Edit', { file_path: '/srv/shop (2)/a.ts' }, {}, 'Edited: a.ts'],
    ['LS', { path: '/srv/shop (2)/' }, {}, 'Read: /srv/shop (2)/'],
    ['Read', { file_path: '/srv/shop (2)b/a.ts' }, {}, 'Read: /srv/shop (2)b/a.ts'],
    ['Read', { file_path: '/mnt/srv/shop (2)/a.ts' }, {}, 'Read: /mnt/srv/shop (2)/a.ts'],
    ['Read', { file_path: '/srv/shop (2)/a.ts' }, asking, 'Read: /srv/shop (2)/a.ts'],
    ['Bash', { command: 'rm /srv/shop (2)/a.ts' }, {}, 'rm /srv/shop (2)/a.ts'],
])('in a session of "/srv/shop (2)" %s with %j and %j reads "%s"', (name, input, more, label) => {
    expect(getToolActivityLabel(call(name, input, more), { path: '/srv/shop (2)/' })).toBe(label);
});

// While a call asks, each distinct command it gives is listed, in the order command, cmd, title.
// The list ["git", "log"] and the text "git log" come out the same and are shown once. Steps
// appear only where no full command is given, since "cat a" alone would hide "rm b".
test.each<[string, unknown, string]>([
    ['CodexBash', { command: ['sh', '-c', 'cat a; rm b'], parsed_cmd: steps('cat a') }, 'cat a; rm b'],
    ['CodexBash', { parsed_cmd: steps('cat a', 'rm b') }, 'cat a\nrm b'],
    ['exec_command', { command: 'git log', cmd: 'rm -r b' }, 'git log\nrm -r b'],
    ['Bash', { command: 'git log', cmd: ['git', 'log'] }, 'git log'],
    ['execute', { toolCall: { title: 'git log' }, command: 'rm -r b' }, 'rm -r b\ngit log'],
])('while %s asks with %j it reads %j', (name, input, command) => {
    expect(getTerminalToolCommand(call(name, input, asking))).toBe(command);
});

// Only a folder note at the end of the title is taken off. One in the middle stays with all that
// follows it, or "rm c" would vanish from view, and the brackets of a shell test are no note.
test.each([
    ['if [ -f a ]; then rm b; fi', 'if [ -f a ]; then rm b; fi'],
    [
        'cat [current working directory a]; rm b [current working directory /repo]',
        'cat [current working directory a]; rm b',
    ],
    ['cat a [current working directory b]; rm c', 'cat a [current working directory b]; rm c'],
])('the title %j stands for the command %j', (title, command) => {
    expect(readCommandTitle({ toolCall: { title } }).command).toBe(command);
});

// A command that does not fit shows one line fewer than allowed: "a", "b", "c", "d" in three lines
// leave "a" and "b". A wide letter takes two columns, so "echo " with four of them needs 13 and
// breaks after "echo". A run of blanks shrinks to one, or it could push "; rm b" out of sight. The
// million line breaks also show that the work must not grow out of hand with the input.
test.each([
    ['a short one', 'git push\n  --force', 'git push\n--force', true],
    ['one that fits to its last letter', `${'a'.repeat(20)}\nb`, `${'a'.repeat(10)}\n${'a'.repeat(10)}\nb`, true],
    ['one line too many', 'a\nb\nc\nd', 'a\nb', false],
    ['one letter too many', 'a'.repeat(31), `${'a'.repeat(10)}\n${'a'.repeat(10)}`, false],
    ['words that leave half a line free', 'rm -r a longer longer', 'rm -r a\nlonger\nlonger', true],
    ['letters twice as wide', 'echo 猫猫猫猫', 'echo\n猫猫猫猫', true],
    ['a run of blanks', `cat a${' '.repeat(60)}; rm b`, 'cat a ; rm\nb', true],
    ['blanks without end', `cat a${'\n'.repeat(1e6)}; rm b`, 'cat a', false],
    ['a turned text', 'echo \u202Eda', 'echo \uFFFDda', true],
    // Without the mark at their start, these lines would be drawn from right to left: the first would look like a
    // comment that begins with "#".
    ['Hebrew letters', 'א; rm ab; ב #', '\u200Eא; rm ab;\n\u200Eב #', true],
    ['a Hebrew letter behind one without direction', '\u02B9א; rm b #', '\u200E\u02B9א; rm b #', true],
    ['Arabic letters behind signs', 'a\n./ب; rm c', 'a\n\u200E./ب; rm c', true],
    ['lines that part at a return', '# a\rrm -r b', '# a\nrm -r b', true],
])('three lines of ten letters show of %s', (_, command, text, isWhole) => {
    expect(cutCommand(command, '', { lines: 3, columns: 10 })).toEqual({ command: text, notes: '', isWhole });
});

// Five command lines and one note need six, so of the five allowed, three go to the command and
// one to the note. The command keeps its first line even where only one line is allowed, and then
// the note goes.
test.each([
    ['a\nb', 'x\ny', 4, 'a\nb', 'x\ny', true],
    ['a\nb\nc\nd\ne', 'x', 5, 'a\nb\nc', 'x', false],
    ['a', 'x\ny\nz\nz', 4, 'a', 'x\ny', false],
    ['a\nb', 'x', 1, 'a', '', false],
])('what else a call says does not push its command away: %j and %j in %i lines', (...row) => {
    const [command, notes, lines, shown, shownNotes, isWhole] = row;
    expect(cutCommand(command, notes, { lines, columns: 10 })).toEqual({
        command: shown,
        notes: shownNotes,
        isWhole,
    });
});

test('the display table decides a category before the name sets, and names are exact', () => {
    expect(['workflow_status', 'workflow', 'Grep', 'GREP'].map(getToolSummaryCategory)).toEqual([
        'read',
        'task',
        'search',
        'other',
    ]);
    // Ending a shell counts as a terminal call too, though it has no command and takes its label
    // from getShellControl.
    expect(['kill_session', 'shell', 'python'].map(isTerminalToolName)).toEqual([true, true, false]);
});

// Both fields are filled, so reading the wrong one would show. "Bash" starts a command rather than
// steering a shell and gives undefined.
test('what is typed into a shell is taken from the field of its tool', () => {
    const input = { chars: 'one', input: 'two' };
    expect(
        ['write_stdin', 'send_command_input', 'Bash'].map((name) => getShellControl({ name, input })?.chars),
    ).toEqual(['one', 'two', undefined]);
});

test("a command's title also names its folder and its purpose", () => {
    // The parentheses of "$(date)" stand before the folder note and so belong to the command. The
    // purpose runs from the first parenthesis after the note to the last one, which leaves its
    // inner "(" unpaired.
    const title = 'echo $(date) [current working directory /repo] (Tell (all of it)';
    expect(readCommandTitle({ toolCall: { title } })).toEqual({
        command: 'echo $(date)',
        cwd: '/repo',
        description: 'Tell (all of it',
    });
});

// The folder is compared without regard to case, but what remains keeps its spelling. "project"
// begins with "proj" and yet lies outside, so the separator after the folder has to be checked.
test.each([
    ['/home/u/proj/src/A.py', 'src/A.py'],
    ['/HOME/U/PROJ/Src', 'Src'],
    ['/home/u/proj', '<root>'],
    ['/home/u/proj/', '<root>'],
    ['/home/u/project/x', '/home/u/project/x'],
])('%s shows as %s', (path, shown) => {
    expect(resolvePath(path, { path: '/home/u/proj' })).toBe(shown);
    // Turns each case into its Windows twin. The pattern ignores case for the sake of "/HOME", and
    // "<root>" has no slash and passes unchanged.
    const onWindows = (unix: string) => unix.replace(/^\/home/i, 'C:/Users').replaceAll('/', '\\');
    expect(resolvePath(onWindows(path), { path: 'C:\\Users\\u\\proj' })).toBe(onWindows(shown));
});

test('a single line hides neither a second command nor the end of a long one, nor what turned signs and blanks hide', () => {
    // The 150 blanks become one, so the second command stays in view, and signs that turn the
    // direction of text become visible marks.
    expect(oneLine(`echo \u202Ehi${' '.repeat(150)}; rm b\t\u2069c`)).toBe('echo \uFFFDhi ; rm b \uFFFDc');
    // A line break may separate two commands, so it leaves a sign instead of a mere blank. "\r\n"
    // counts as one break, and the indentation after it goes.
    expect(oneLine('cat a\r\n  rm -r b')).toBe('cat a ↵ rm -r b');
    // A long line is cut in its middle, because a command at its end matters as much as its start.
    expect(oneLine(`cat ${'a'.repeat(1e6)}; rm b`)).toMatch(/^cat a{1,200}…a{1,200}; rm b$/);
});
