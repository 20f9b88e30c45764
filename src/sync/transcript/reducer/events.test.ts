/*
 * Pins down which agent records turn into a one-line event, and how a tool's command is reduced to
 * a single line.
 */
import { expect, it } from 'vitest';
import { call, fromAgent, text } from '../testing/sampleRecords';
import { parseMessageAsEvent, stringifyToolCommand } from './events';

const limit = 'Claude AI usage limit reached|1760010000';
const title = (input: unknown) => call('c1', { name: 'mcp__jorvi__change_title', input });
const plan = call('c1', { name: 'EnterPlanMode' });

// A later block can still decide for the whole record, as the limit after "Oh" does. The pattern
// has to match the entire text, so a trailing newline or missing digits give no event.
it.each([
    [fromAgent(1, [text('Oh'), text(limit)]), { type: 'limit-reached', endsAt: 1760010000 }],
    [fromAgent(1, [text(`${limit}\n`)]), undefined],
    [fromAgent(1, [text('Claude AI usage limit reached|')]), undefined],
    [fromAgent(1, [title({ title: 'Tests' })]), { type: 'message', message: 'Title changed to "Tests"' }],
    [fromAgent(1, [title({ title: 1 })]), undefined],
    [fromAgent(1, [plan]), { type: 'message', message: 'Entering plan mode' }],
    [fromAgent(1, [plan], { isSidechain: true }), undefined],
])('tells what shows as a line (%#)', (record, event) => {
    expect(parseMessageAsEvent(record)).toEqual(event);
});

// Blank words and non-strings go first. The shell is then cut off only if at least three words
// remain, so "bash -c" stays whole.
it.each([
    [' ls ', 'ls'],
    [['/bin/zsh', '-lc', 'make test'], 'make test'],
    [['/usr/bin/zsh', '-lc', 'cd web && npm test'], 'cd web && npm test'],
    [['./sh', '-c', 'ls'], './sh -c ls'],
    [['bash', '-c'], 'bash -c'],
    [['ls', '', 5, '-la'], 'ls -la'],
    [' ', undefined],
    [[' '], undefined],
    [{ command: 'ls' }, undefined],
])('puts the command %j in one line', (command, line) => {
    expect(stringifyToolCommand(command)).toBe(line);
});
