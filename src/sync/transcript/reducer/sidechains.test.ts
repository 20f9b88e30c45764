/*
 * Checks that the work of a sub-agent ends up under the call that started it, in whatever order
 * the pages come. Records can be tied to a call in three ways, and a group of helpers builds each:
 * a chain of uuids that begins at a prompt, a name for the sub-agent, or the id of the call
 * itself. The table feeds batches through `show`, which keeps a view as an app would and writes it
 * as one string. The cases after it look at requests, results, figures and very long or circular
 * work.
 */
import { expect, it } from 'vitest';
import type { AgentState } from '@/wire/agentState';
import type { Message, NormalizedBlock, NormalizedMessage } from '../messageTypes';
import { call, findCall, fromAgent, outcome, text } from '../testing/sampleRecords';
import { createReducer, reducer } from './reducer';

/**
 * Joins `task` and `opening`: nothing but these words links the start of a chain to its call.
 */
const prompt = 'Find the flaky test';
/**
 * Pads the position to twelve digits, so 3 ends in 000000000003 and a record can name its
 * neighbour by number alone.
 */
const uuid = (seq: number) => `00000000-0000-4000-8000-${String(seq).padStart(12, '0')}`;
const task = (seq: number, id = `task-${seq}`) =>
    fromAgent(seq, [call(id, { name: 'Task', input: { prompt: ` ${prompt}` } })]);

/** Work whose records each refer to the one before; the first one refers to nothing but its prompt. */
const opening = (seq: number) =>
    fromAgent(seq, [{ type: 'sidechain', uuid: uuid(seq), prompt: ` ${prompt}` }], { isSidechain: true });
/**
 * The parent is the record one position before unless a case says otherwise. Leaving out a
 * position thus breaks the chain, and passing a parent makes a branch.
 */
const next = (seq: number, block: NormalizedBlock, parent = seq - 1) =>
    fromAgent(seq, [{ ...block, uuid: uuid(seq), parentUUID: uuid(parent) } as NormalizedBlock], { isSidechain: true });

/** Work whose records also name the sub-agent, so that none needs the one before it. */
const named = (record: NormalizedMessage) => ({ ...record, agentId: 'a5c1f20' });
/**
 * Looks like an opening but has a parent, so it can be either a word to a sub-agent at work or the
 * prompt of a call that sets it to work again.
 */
const told = (seq: number, words: string) =>
    named(
        fromAgent(seq, [{ type: 'sidechain', uuid: uuid(seq), prompt: words, parentUUID: uuid(seq - 1) }], {
            isSidechain: true,
        }),
    );

/** Work whose records each refer to the call that started it. */
const AGENT = 'k7q2m9x4b1v8n3c6z5t0r2w8';
/**
 * Puts the id of the call where the other helpers put the uuid of a record, so these records need
 * no neighbours.
 */
const within = (seq: number, block: NormalizedBlock) =>
    fromAgent(seq, [{ ...block, parentUUID: AGENT } as NormalizedBlock], { isSidechain: true });

/** Everything on show after these batches, with the children in brackets. */
function show(batches: NormalizedMessage[][], agentState?: AgentState): string {
    // One state serves all batches, and each batch comes with the same agent state.
    const state = createReducer();
    const shown = new Map<string, Message>();
    for (const batch of batches) {
        // Removed ids go first, so a message that is both removed and returned by one batch stays
        // on show. Later versions replace earlier ones under the same id.
        const { messages, removedMessageIds = [] } = reducer(state, batch, agentState);
        for (const id of removedMessageIds) shown.delete(id);
        for (const message of messages) shown.set(message.id, message);
    }
    // Sorts the top level by time. Children keep the order in which the reducer gave them, so a
    // wrong order among them shows in the string.
    return [...shown.values()]
        .sort((left, right) => left.createdAt - right.createdAt)
        .map(describe)
        .join(' ');
}

/**
 * Calls itself for the children, so a call within a call nests its brackets, as in
 * task-1:running[inner:completed[a]].
 */
function describe(message: Message): string {
    if (message.kind === 'agent-event') return message.event.type;
    if (message.kind !== 'tool-call') return message.text;
    const { callId, state } = message.tool;
    return `${callId}:${state}[${message.children.map(describe).join(' ')}]`;
}

// Some rows turn on one number. The prompt at 3 is dropped as an echo of the opening, but the same
// words at 5 are shown. The opening at 5 fits the calls at 1, 3, 4 and 7 and goes to 4, the last
// one before it; where no call lies before it, a later one will do. A text at 4 whose parent 3
// never came is not shown at all, whereas a name bridges such gaps. If a result names the
// sub-agent, that outweighs the guess by prompt.
it.each<[what: string, batches: NormalizedMessage[][], shown: string]>([
    [
        'without repeating its prompt',
        [[task(1), opening(2), next(3, text(`${prompt}\n`)), next(4, text('Found')), next(5, text(prompt))]],
        `task-1:running[Found ${prompt}]`,
    ],
    [
        'that is loaded before its call',
        [[next(4, text('c'))], [next(3, text('b'))], [opening(2)], [task(1)]],
        'task-1:running[b c]',
    ],
    ['that was stored before its call', [[opening(1)], [next(2, text('a'))], [task(3)]], 'task-3:running[a]'],
    [
        'under the last call with its prompt before it',
        [
            [opening(5), next(6, text('b')), task(7)],
            [task(3), task(4)],
            [task(1), opening(2)],
        ],
        'task-1:running[] task-3:running[] task-4:running[b] task-7:running[]',
    ],
    [
        'within the work of another',
        [
            [task(1), opening(2), next(3, call('inner', { name: 'Agent', input: { prompt: 'Deeper' } }))],
            [fromAgent(4, [{ type: 'sidechain', uuid: uuid(4), prompt: 'Deeper' }], { isSidechain: true })],
            [next(5, text('a'))],
            [next(6, outcome('inner'), 3)],
        ],
        'task-1:running[inner:completed[a]]',
    ],
    ['never, when an entry is missing', [[task(1), opening(2), next(4, text('a'))]], 'task-1:running[]'],
    [
        'with a name, although entries are missing',
        [
            [named(next(7, text('c')))],
            [task(1), named(opening(2)), named(next(4, text('a')))],
            [named(next(9, text('d')))],
        ],
        'task-1:running[a c d]',
    ],
    [
        'with a name, under the call that set it to work again, and with what it was told at work',
        [
            [named(next(9, text('c')))],
            [told(7, 'Go on'), named(next(8, text('b')))],
            [
                told(4, 'Quicker'),
                named(next(5, text('a'))),
                fromAgent(6, [call('on', { name: 'Agent', input: { prompt: 'Go on' } })]),
            ],
            [task(1), named(opening(2))],
        ],
        'task-1:running[Quicker a] on:running[b c]',
    ],
    [
        'with a name that only the result of its call tells',
        [
            [named(next(9, text('c')))],
            [task(1), fromAgent(2, [outcome('task-1', { status: 'async_launched', agentId: 'a5c1f20' })])],
            [task(10), named(next(11, text('d')))],
        ],
        'task-1:completed[c d] task-10:running[]',
    ],
    [
        'under its own call, though another one with the same prompt was made after it',
        [
            [task(1), task(2), named(opening(3)), named(next(4, text('a')))],
            [fromAgent(5, [outcome('task-1', { status: 'completed', agentId: 'a5c1f20' })])],
        ],
        'task-1:completed[a] task-2:running[]',
    ],
    [
        'in the main transcript until its call is loaded',
        [
            [within(4, outcome('c1')), within(5, text('b'))],
            [within(3, call('c1')), within(2, text('a'))],
        ],
        'a c1:completed[] b',
    ],
    [
        'under its call as soon as that is loaded',
        [
            [within(3, call('c1')), within(4, text('b'))],
            [fromAgent(5, [outcome('c1')])],
            [task(1, AGENT), within(2, text('a'))],
        ],
        `${AGENT}:running[a c1:completed[] b]`,
    ],
    [
        'under the last call of the same agent before it',
        [
            [within(5, text('b'))],
            [fromAgent(3, [call('again', { input: { sessionSubagent: AGENT } })])],
            [task(1, AGENT), within(2, text('a'))],
        ],
        `${AGENT}:running[a] again:running[b]`,
    ],
])('shows the work of a sub-agent %s', (_what, batches, shown) => {
    expect(show(batches)).toBe(shown);
});

// The request has no toolUseId; its own id, c1, is that of the call. After the move the call shows
// twice, among the work and in the main transcript, where a person can still find and answer it.
it('leaves a request for permission in the main transcript when its call moves', () => {
    const agentState = { requests: { c1: { tool: 'Bash', createdAt: 9 } } };
    expect(show([[within(3, call('c1'))]], agentState)).toBe('c1:running[]');
    expect(show([[within(3, call('c1'))], [task(1, AGENT)]], agentState)).toBe(
        `${AGENT}:running[c1:running[]] c1:running[]`,
    );
});

it.each(['before', 'after'])('shows a call that asks %s its record comes among its work, and at its time', (when) => {
    // The request is made at 9 and the record at 3. Either the request is known from the first
    // batch, or it turns up with the third, when the call is already among the work.
    const state = createReducer();
    const asking = { requests: { c1: { tool: 'Bash', createdAt: 9, arguments: { command: 'rm' } } } };
    const early = when === 'before' ? asking : {};
    // Turned round so that the latest version of a message comes before its earlier ones when
    // findCall searches the list.
    const shown = [
        ...reducer(state, [task(1, AGENT)], early).messages,
        ...reducer(state, [within(3, call('c1', { input: { command: 'ls' } }))], early).messages,
        ...reducer(state, [within(4, text('Meanwhile'))], asking).messages,
    ].reverse();
    const work = findCall(shown, AGENT)?.children ?? [];
    // The command of the request, 'rm', has to win over the 'ls' of the record here too, since a
    // person decides on what the request shows.
    expect(findCall(work, 'c1')?.tool).toMatchObject({ permission: { status: 'pending' }, input: { command: 'rm' } });
    // The message stands at 3, the time of its record, and not at 9, when permission was asked.
    expect(findCall(shown, 'c1')).toMatchObject({ createdAt: 3, tool: { startedAt: 3 } });
});

it('keeps the result of a call that asked twice when the call moves', () => {
    const state = createReducer();
    // Both requests name c1 through toolUseId, one before the call at 3 and one after it, so two
    // requests lay claim to a single call.
    const asked = (createdAt: number) => ({ tool: 'Bash', status: 'approved' as const, createdAt, toolUseId: 'c1' });
    reducer(state, [within(3, call('c1')), fromAgent(5, [outcome('c1')])]);
    reducer(state, [], { completedRequests: { first: asked(2), second: asked(4) } });
    // Loading the task moves c1 from the main transcript into the work. The result from the first
    // batch must move along, or the call would seem to run forever.
    const { messages } = reducer(state, [task(1, AGENT)]);
    expect(findCall(findCall(messages, AGENT)?.children ?? [], 'c1')?.tool).toMatchObject({ state: 'completed' });
});

it('does not count what a sub-agent reads or plans as the session its own', () => {
    const usage = { input_tokens: 5, output_tokens: 1 };
    const plan = [call('c1', { name: 'TodoWrite' }), outcome('c1', { newTodos: [] })];
    const result = reducer(createReducer(), [
        fromAgent(1, [], { usage, isSidechain: true }),
        ...plan.map((block, index) => within(2 + index, block)),
    ]);
    // The call that started this work is never loaded, so c1 stands in the main transcript. Even
    // there its list must not pass for the plan of the session.
    expect(findCall(result.messages, 'c1')?.tool.state).toBe('completed');
    expect(result).not.toHaveProperty('usage');
    expect(result).not.toHaveProperty('todos');
});

it('survives a long piece of work that was waiting and a call that is part of its own work', () => {
    const state = createReducer();
    const length = 20_000;
    // Each record refers to the one before it, and none can be placed until the opening at 2
    // arrives. Then all 20,000 are released at once, which would overflow the stack if each record
    // took a nested call.
    const late = Array.from({ length }, (_, index) => next(3 + index, text('a')));
    reducer(state, late);
    const { messages } = reducer(state, [task(1), opening(2)]);
    expect(findCall(messages, 'task-1')?.children).toHaveLength(length);

    // The work of AGENT contains a call that continues AGENT and a call with the id AGENT itself,
    // so following parents or children could go round without end. The check asks just that the
    // reducer returns and the call is still on show, not where it stands.
    const loop = [task(1, AGENT), within(2, call('c1', { input: { sessionSubagent: AGENT } })), within(3, call(AGENT))];
    expect(show([loop])).toContain(AGENT);
}, 30_000);
