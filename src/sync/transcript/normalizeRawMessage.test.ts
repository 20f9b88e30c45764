/*
 * Feeds handwritten records of several agents through normalizeRawMessage and checks the message
 * that comes out. Small builders wrap the interesting part of a record in the layers around it, so
 * that a row shows little more than what it is about. Three tables hold the three possible
 * outcomes: a message, silence for a well-formed record with nothing to show, and undefined with a
 * single warning for a malformed one. The last two return the same value, so the spy on
 * console.warn is what tells them apart.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { normalizeRawMessage } from './normalizeRawMessage';

/**
 * The fixed arguments turn up again in the expectations. m1 is the uuid of blocks whose entry has
 * none, and the id in the warnings; 5 is the relay's time, which an envelope with its own time
 * keeps as storedAt.
 */
const read = (record: unknown) => normalizeRawMessage('m1', null, 5, record);

// Without this, a spy would outlive its row and carry its calls into the next one, where the exact
// list of warnings would no longer match.
afterEach(() => vi.restoreAllMocks());

/**
 * The wrapper of Claude Code's records. The builders for answers, user entries and queued prompts
 * go through it.
 */
const output = (data: object) => ({ role: 'agent', content: { type: 'output', data } });
/**
 * The extra members are spread last and replace the defaults. A row that passes its own message
 * therefore leaves the content list empty, since that list is thrown away, and a row can set the
 * uuid to null to take it away.
 */
const said = (content: unknown[], more = {}) =>
    output({ type: 'assistant', uuid: 'u1', message: { role: 'assistant', model: 'm', content }, ...more });
/**
 * The content may be a string, as for a prompt typed in the terminal, or a list of blocks. The two
 * take different paths in normalizeClaudeOutput: a string is taken as words at once, while a list
 * first has to prove that a person typed it. One row passes the number 7 to get a malformed
 * record.
 */
const told = (content: unknown, more = {}) =>
    output({ type: 'user', uuid: 'u1', message: { role: 'user', content }, ...more });
/**
 * Records of this form name their provider beside the data; the rows vary the data alone.
 */
const acp = (data: object) => ({ role: 'agent', content: { type: 'acp', provider: 'gemini', data } });
/**
 * The row for a Codex record without data is written out by hand, because this builder puts the
 * data member in.
 */
const codex = (data: object) => ({ role: 'agent', content: { type: 'codex', data } });
/**
 * The extra members come before the event, so a row can change the role, the turn or the sub-agent
 * but not the event by accident. The time 9 differs from the 5 in read, which lets a row prove
 * that the envelope's own time wins. A turn is set by default because an agent's envelope without
 * one is dropped.
 */
const envelope = (ev: object, more = {}) => ({
    role: 'session',
    content: { type: 'session', data: { id: 'e1', time: 9, role: 'agent', turn: 't1', ...more, ev } },
});
/**
 * The least a tool result needs, with no content and no is_error. Rows spread it and add what they
 * test.
 */
const result = { type: 'tool_result', tool_use_id: 'c1' };
/**
 * A complete message to be spread, for rows that change something beside the content, such as the
 * model or the stop reason.
 */
const answer = { role: 'assistant', model: 'm', content: [{ type: 'text', text: 'Done' }] };
/**
 * Older versions wrote no origin. A row for them has to pass null, because undefined would bring
 * back the default and make the prompt a person's again.
 */
const queued = (prompt: unknown, origin: object | null = { kind: 'human' }) =>
    output({
        type: 'attachment',
        uuid: 'u1',
        attachment: { type: 'queued_command', commandMode: 'prompt', prompt, origin },
    });

// Each row gives a title, a record and the part of the message that matters. Some rows guard an
// order of steps. The hand-back report is also marked isMeta and still shows, because
// normalizeClaudeOutput looks for a report before it drops such entries. There the line with the
// opening tag and everything up to the introduction are cut off, and the common indent of two
// spaces goes, which leaves the nested item indented by two instead of four.
it.each<[what: string, record: unknown, message: object]>([
    [
        'the blocks of a Claude message, with their other keys',
        said([
            { type: 'thinking', thinking: 'Hm', signature: 's' },
            { type: 'tool_use', id: 'c1', name: 'Bash', input: { description: 'List' } },
        ]),
        {
            role: 'agent',
            content: [
                { type: 'thinking', thinking: 'Hm', signature: 's', uuid: 'u1', parentUUID: null },
                { type: 'tool-call', id: 'c1', name: 'Bash', description: 'List', uuid: 'u1' },
            ],
        },
    ],
    [
        "older spellings of Claude's tool blocks",
        said([{ type: 'tool-call', callId: 'c1', name: 'Bash', input: 1 }]),
        { content: [{ type: 'tool-call', id: 'c1', description: null }] },
    ],
    [
        'an older result without any content',
        told([{ type: 'tool-call-result', callId: 'c1' }]),
        { content: [{ type: 'tool-result', tool_use_id: 'c1', content: '', is_error: false }] },
    ],
    [
        'an older result with structure',
        told([{ type: 'tool-call-result', callId: 'c1', output: { stdout: 'ok' } }]),
        { content: [{ content: '{"stdout":"ok"}' }] },
    ],
    [
        "a record's own result rather than what the model was told",
        told([{ ...result, content: 'ok' }], { toolUseResult: { stdout: 'ok' } }),
        { content: [{ content: { stdout: 'ok' } }] },
    ],
    [
        'what the model was told, when the own result is empty',
        told([{ ...result, content: [{ type: 'text', text: 'ok' }], is_error: true }], { toolUseResult: '' }),
        { content: [{ content: 'ok', is_error: true }] },
    ],
    [
        'all texts of a result, without the reminders for the model at its end',
        told([
            {
                ...result,
                content: [
                    { type: 'text', text: 'row 1' },
                    { type: 'text', text: 'row 2\n\n<system-reminder>\nHm\n</system-reminder>\n' },
                ],
            },
        ]),
        { content: [{ content: 'row 1\nrow 2' }] },
    ],
    [
        'what a command in the background has printed, and that it goes on',
        told([{ ...result, content: 'a\nb\nIt was moved to the background.' }], {
            toolUseResult: { stdout: 'a\n', stderr: 'b', backgroundTaskId: 'b2' },
        }),
        { content: [{ content: { stdout: 'a\n', stderr: 'b', note: 'It was moved to the background.' } }] },
    ],
    [
        'the report of a sub-agent that comes as a message, as its last words',
        told(
            'Another session sent a message:\n<agent-message from="a5">\n[Hand-back] The report follows:\n  **Two**:\n    - one\n</agent-message>',
            { origin: { kind: 'peer', from: 'a5', handback: true }, isMeta: true },
        ),
        { role: 'agent', isSidechain: true, agentId: 'a5', content: [{ type: 'text', text: '**Two**:\n  - one' }] },
    ],
    [
        'an answer beside blocks of unknown kinds',
        said([{ type: 'image' }, { type: 'text', text: 'Hi' }, { type: 'text' }, null]),
        { content: [{ text: 'Hi' }] },
    ],
    [
        'a result with nothing to read, in an entry without a name',
        told([{ ...result, content: [{ type: 'image' }] }], { uuid: undefined }),
        { content: [{ type: 'tool-result', tool_use_id: 'c1', content: '', uuid: 'm1' }] },
    ],
    [
        "an entry of a sub-agent's work that shows nothing, for the sake of those that follow it",
        output({ type: 'unheard-of', uuid: 'u2', parentUuid: 'u1', isSidechain: true }),
        { isSidechain: true, content: [{ type: 'link', uuid: 'u2', parentUUID: 'u1' }] },
    ],
    ['a prompt typed in the terminal', told('Hi'), { role: 'user', content: { text: 'Hi' }, claudeUuid: 'u1' }],
    [
        'what a person pastes, though it looks like a note',
        told('<system-reminder>Mine</system-reminder> too'),
        { content: { text: '<system-reminder>Mine</system-reminder> too' } },
    ],
    [
        'what a person pastes, without the tags around it',
        told(
            'Why?\n<pasted_content id="e0">\n<pasted_content id="a">\nError\n</pasted_content id="e0">\nAnd <pasted_content id="b">',
        ),
        { content: { text: 'Why?\n<pasted_content id="a">\nError\nAnd <pasted_content id="b">' } },
    ],
    [
        'what was typed while the agent worked, which it may have from this app',
        queued([{ type: 'text', text: 'Also fix the footer' }, { type: 'image' }]),
        { role: 'user', content: { text: 'Also fix the footer' }, claudeUuid: 'u1', mayRepeat: true },
    ],
    ['a queued prompt of an older version', queued('And this', null), { content: { text: 'And this' } }],
    [
        'what a person says behind a note of the program',
        told('<task-notification>a</task-notification>\nAnd the footer', { promptSource: 'system' }),
        { content: { text: 'And the footer' } },
    ],
    [
        'a prompt in blocks, where it is told whose it is, which may be from this app',
        told([{ type: 'text', text: 'Hi' }], { origin: { kind: 'human' } }),
        { role: 'user', content: { text: 'Hi' }, mayRepeat: true },
    ],
    [
        'a prompt that was typed in an editor, without the note on its open file',
        told([
            { type: 'text', text: '<ide_opened_file>The user opened a.ts.</ide_opened_file>' },
            { type: 'text', text: 'Why?' },
        ]),
        { role: 'user', content: { text: 'Why?' } },
    ],
    ['words of an unknown kind', told('Hi', { origin: { kind: 'unheard-of' } }), { content: { text: 'Hi' } }],
    [
        "an answer that ends the agent's turn",
        said([{ type: 'text', text: 'Done' }], { message: { ...answer, stop_reason: 'end_turn' } }),
        { content: [{ type: 'text', text: 'Done', endsTurn: true }] },
    ],
    [
        'what the program says in place of the agent',
        said([], { message: { ...answer, model: '<synthetic>' } }),
        { content: [{ type: 'text', text: 'Done' }] },
    ],
    [
        'nothing of what it says after a turn that was cut off',
        said([], {
            message: { ...answer, model: '<synthetic>', content: [{ type: 'text', text: 'No response requested.' }] },
        }),
        { content: [] },
    ],
    [
        "a sub-agent's prompt",
        told('Look', { isSidechain: true }),
        { role: 'agent', isSidechain: true, content: [{ type: 'sidechain', uuid: 'u1', prompt: 'Look' }] },
    ],
    ['a final answer', output({ type: 'result', result: 'Done' }), { content: [{ text: 'Done', uuid: 'm1' }] }],
    [
        'an event',
        { role: 'agent', content: { type: 'event', id: 'v1', data: { type: 'ready' } } },
        { id: 'm1', role: 'event', content: { type: 'ready' } },
    ],
    [
        'a Codex call without a name',
        codex({ type: 'tool-call', callId: 'c1', name: '', id: 'i1' }),
        { content: [{ type: 'tool-call', id: 'c1', name: 'unknown', uuid: 'i1' }] },
    ],
    [
        'what Codex says, without its notes for programs',
        codex({
            type: 'message',
            message: '<proposed_plan>\n# Plan\n</proposed_plan>\n<oai-mem-citation>\na.md\n</oai-mem-citation>\n',
        }),
        { content: [{ type: 'text', text: '# Plan\n' }] },
    ],
    [
        'a patch of Codex that is a text alone',
        codex({ type: 'tool-call', callId: 'c1', name: 'apply_patch', input: '*** Begin Patch', id: 'i1' }),
        { content: [{ type: 'tool-call', input: { input: '*** Begin Patch' } }] },
    ],
    [
        'a request for permission without options',
        acp({ type: 'permission-request', permissionId: 'p1', toolName: 'execute', description: 'Run' }),
        { content: [{ type: 'tool-call', id: 'p1', name: 'execute', input: {}, description: 'Run' }] },
    ],
    [
        'a file edit',
        acp({ type: 'file-edit', id: 'f1', description: 'Edit', filePath: 'a.txt', newContent: '2' }),
        { content: [{ id: 'f1', name: 'file-edit', input: { filePath: 'a.txt', newContent: '2' } }] },
    ],
    [
        'an envelope, under its own id and time',
        envelope({ t: 'text', text: 'Hi' }, { subagent: 'k7q2m9x4b1v8n3c6z5t0r2w8' }),
        {
            id: 'e1',
            createdAt: 9,
            storedAt: 5,
            isSidechain: true,
            content: [{ type: 'text', text: 'Hi', uuid: 'e1', parentUUID: 'k7q2m9x4b1v8n3c6z5t0r2w8' }],
        },
    ],
    [
        'an envelope without its wrapper',
        { role: 'session', content: { id: 'e1', time: 9, role: 'agent', turn: 't1', ev: { t: 'text', text: 'Hi' } } },
        { id: 'e1', content: [{ text: 'Hi' }] },
    ],
    [
        'the text behind task notifications',
        envelope({
            t: 'text',
            text: '<task-notification>a<task-notification>b</task-notification></task-notification>\n Hi',
        }),
        { content: [{ text: 'Hi' }] },
    ],
    [
        'token counts without a turn',
        envelope({ t: 'service', text: ' ' }, { turn: undefined, usage: { input_tokens: 1.5, output_tokens: 0 } }),
        { role: 'agent', content: [], usage: { input_tokens: 1.5 } },
    ],
    [
        'a receipt without a turn',
        envelope({ t: 'user-message-rejected', ref: 'm0', reason: 'Full' }, { turn: '' }),
        { role: 'event', content: { type: 'user-message-rejected', ref: 'm0', reason: 'Full' } },
    ],
    ['the end of a turn', envelope({ t: 'turn-end', status: 'failed' }), { content: { type: 'ready' }, turn: 't1' }],
    [
        'a call that ended without a result',
        envelope({ t: 'tool-call-end', call: 'c1' }),
        { content: [{ type: 'tool-result', tool_use_id: 'c1', content: null, is_error: false }] },
    ],
    [
        'a result with structure',
        envelope({ t: 'tool-call-end', call: 'c1', result: { failed: 1 } }),
        { content: [{ type: 'tool-result', content: { failed: 1 } }] },
    ],
    [
        'a picture from the user, as a finished call',
        envelope(
            { t: 'file', ref: 'r1', name: 'a.png', size: 3, mimeType: 'image/png', image: { width: 640, height: 480 } },
            { role: 'user', turn: undefined },
        ),
        {
            role: 'agent',
            content: [
                {
                    type: 'tool-call',
                    id: 'e1',
                    name: 'file',
                    input: { ref: 'r1', name: 'a.png', size: 3, image: { width: 640, height: 480 } },
                    description: 'Attached image: a.png (640x480)',
                },
                { type: 'tool-result', tool_use_id: 'e1', content: null, uuid: 'e1:result', parentUUID: 'e1' },
            ],
        },
    ],
])('reads %s', (_what, record, message) => {
    // Kept for the comparison with a second reading of the same object, which would differ if the
    // first had altered the record.
    const first = read(record);
    // Members that a row does not list are ignored, but lists must agree in length. Four blocks
    // that expect one therefore prove that the other three are gone, and an empty content list
    // means that nothing was let through.
    expect(first).toMatchObject(message);
    // Decrypted records are cached and read again, which has to give the same message.
    expect(read(record)).toEqual(first);
});

it('keeps of the options only those it knows', () => {
    const meta = { serviceTier: 'fast', colour: 'red' };
    // The comparison has to be exact here; toMatchObject would accept a message that still had the
    // colour.
    expect(read({ role: 'user', content: { type: 'text', text: 'Hi' }, meta })?.meta).toEqual({ serviceTier: 'fast' });
});

// These records are well formed, and most have a counterpart above that does show. "Hi" with the
// prompt source "system" is hidden, for example, while the same source with words behind a task
// notification gives a message, since personsMessage asks who is speaking only when no note was
// removed. Likewise a text envelope needs its turn, but a receipt does not.
it.each<[what: string, record: unknown]>([
    ['a Claude message without an id', said([{ type: 'text', text: 'Hi' }], { uuid: null })],
    ['what Claude Code only tells the model', told('Hi', { isMeta: true })],
    ['the summary of a compaction', told('Hi', { isCompactSummary: true })],
    ['the same from another version', told('Hi', { isSynthetic: true })],
    ['what the program says to go on', told('Hi', { origin: { kind: 'auto-continuation' } })],
    ['what another agent says', told('Hi', { origin: { kind: 'peer' } })],
    ['what the program tells the agent', told('Hi', { promptSource: 'system' })],
    ['what others put into the queue', queued('Hi', { kind: 'task-notification' })],
    ['another attachment', output({ type: 'attachment', uuid: 'u1', attachment: { type: 'todo_reminder' } })],
    ['an empty final answer', output({ type: 'result', result: '' })],
    ['the result of a turn that was cut off', output({ type: 'result', result: 'No response requested.' })],
    ["an agent's envelope without a turn", envelope({ t: 'text', text: 'Hi' }, { turn: undefined })],
    ['nothing but a task notification', envelope({ t: 'text', text: '<task-notification>a</task-notification> ' })],
    ['the start of a turn', envelope({ t: 'turn-start' })],
    ['the end of a task', acp({ type: 'task_complete', id: 'a1' })],
])('shows nothing for %s', (_what, record) => {
    // This spy only watches: a warning would still reach the console and can be read there when a
    // row fails.
    const warn = vi.spyOn(console, 'warn');
    // Undefined alone would not do, because a malformed record gives the same.
    expect(read(record)).toBeUndefined();
    expect(warn).not.toHaveBeenCalled();
});

// The first column is the kind that the warning names. It is the type of the inner data for
// Claude's records, the type of the content for Codex, and "unknown" where there is nothing to
// read it from. A single wrong member is enough to lose the record: an assistant message without a
// model, a sub-agent's id that is no cuid, a service event in the user's name, or a turn that
// ended as "canceled", although "failed" is accepted above.
it.each<[kind: string, record: unknown]>([
    ['unknown', null],
    ['codex', { role: 'agent', content: { type: 'codex' } }],
    ['assistant', said([], { message: { role: 'assistant', content: [] } })],
    ['user', told(7)],
    ['session', envelope({ t: 'text', text: 'Hi' }, { subagent: 'No cuid' })],
    ['session', envelope({ t: 'service', text: 'Hi' }, { role: 'user' })],
    ['session', envelope({ t: 'turn-end', status: 'canceled' })],
])('skips a malformed record of kind %s as a whole, with one line in the log', (kind, record) => {
    // Here the warning is expected, so the spy also swallows it and keeps the test output short.
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    expect(read(record)).toBeUndefined();
    // The outer list holds the calls and the inner one the arguments, so this fails on a second
    // warning as well as on an extra argument, such as the record itself.
    expect(warn.mock.calls).toEqual([[`Unrecognized message type: ${kind} (id: m1)`]]);
});
