/*
 * Drives the reducer through its public entry: a case makes a state with createReducer, feeds it
 * records, agent states or both, and checks the messages and figures that come back. The state
 * lives on between the calls of a case, so their order is part of what is tested; a later call
 * often stands for an older page. A call returns just what it changed, which is why an empty list
 * of messages means that nothing new was learned. The first argument of the record helpers places
 * a record in the session.
 */
import { expect, it } from 'vitest';
import type { AgentState } from '@/wire/agentState';
import { call, event, findCall, fromAgent, fromUser, outcome, text } from '../testing/sampleRecords';
import { createReducer, reducer } from './reducer';

/**
 * The open request points at its call through toolUseId, so r1 and c1 end up in one message. Its
 * time, 1, lies before the records that bring the call.
 */
const asked: AgentState = {
    requests: { r1: { tool: 'Bash', arguments: { command: 'ls' }, createdAt: 1, toolUseId: 'c1' } },
};
/**
 * The same request after its answer. The time of the answer, 4, becomes the end of a refused call;
 * `more` is spread last, so a case can add a reason.
 */
const answered = (status: 'approved' | 'denied', more = {}): AgentState => ({
    completedRequests: {
        r1: {
            tool: 'Bash',
            arguments: { command: 'ls' },
            createdAt: 1,
            completedAt: 4,
            status,
            toolUseId: 'c1',
            ...more,
        },
    },
});

// The request alone has to give a message, because a person must answer it before the call can
// run. Until the record arrives there is no start, hence startedAt null.
it('shows a request for permission at once, and completes it with the record of its call', () => {
    const state = createReducer();
    const [request] = reducer(state, [], asked).messages;
    expect(request).toMatchObject({
        createdAt: 1,
        tool: { callId: 'c1', state: 'running', startedAt: null, permission: { id: 'r1', status: 'pending' } },
    });

    // Both sources give a command. The one in the request wins, and the record adds what the
    // request lacks: { command: 'ls' } and { command: 'rm', timeout: 5 } become { command: 'ls',
    // timeout: 5 }. The id stays while createdAt moves from 1 to 3, so a view replaces the message
    // instead of showing a second one.
    const input = { command: 'rm', timeout: 5 };
    const { messages } = reducer(state, [fromAgent(3, [call('c1', { input, title: 'List' })])], asked);
    expect(messages).toEqual([
        expect.objectContaining({
            id: request?.id,
            createdAt: 3,
            tool: expect.objectContaining({ title: 'List', startedAt: 3, input: { command: 'ls', timeout: 5 } }),
        }),
    ]);
});

it('ends a refused call with the reason, and only once', () => {
    const state = createReducer();
    reducer(state, [fromAgent(2, [call('c1')])], asked);
    const { messages } = reducer(state, [], answered('denied', { reason: 'Not now' }));
    expect(findCall(messages, 'c1')?.tool).toMatchObject({
        state: 'error',
        completedAt: 4,
        result: { error: 'Not now' },
        permission: { status: 'denied' },
    });
    // The same answer arrives again with later agent states and must not count as a change. A
    // result at 5 comes too late as well, since the refusal ended the call at 4.
    expect(reducer(state, [], answered('denied', { reason: 'Not now' })).messages).toEqual([]);
    expect(reducer(state, [fromAgent(5, [outcome('c1')])]).messages).toEqual([]);
});

// The two states use different keys, so the spread leaves r1 in both lists. Without a call nothing
// is shown; once the call is there, the answer counts and not the open request.
it('leaves a request alone that is both open and answered and has no call yet', () => {
    const state = createReducer();
    const both = { ...asked, ...answered('approved') };
    expect(reducer(state, [], both).messages).toEqual([]);
    const { messages } = reducer(state, [fromAgent(2, [call('c1')])], both);
    expect(findCall(messages, 'c1')?.tool).toMatchObject({ state: 'running', permission: { status: 'approved' } });
});

// The third column is what the newer page shows by itself: no result without a call or request,
// the text of the approval, or the real result if the pending request already made a message to
// hold it.
it.each<[what: string, agentState: AgentState | undefined, shown: string | undefined]>([
    ['alone', undefined, undefined],
    ['after its approval', answered('approved'), 'Approved'],
    ['while its request still stands', asked, 'first'],
])('keeps a result that comes %s for the call on an older page', (_what, agentState, shown) => {
    // The newer page holds two results for c1, at 7 and 8, and the call at 6 comes afterwards. In
    // all three cases the call must end with the first of them, so completedAt is 7.
    const state = createReducer();
    const newer = reducer(state, [fromAgent(7, [outcome('c1', 'first')]), fromAgent(8, [outcome('c1')])], agentState);
    expect(findCall(newer.messages, 'c1')?.tool.result).toBe(shown);
    const older = reducer(state, [fromAgent(6, [call('c1')])], agentState);
    expect(findCall(older.messages, 'c1')?.tool).toMatchObject({ state: 'completed', result: 'first', completedAt: 7 });
});

// The call failed at 2, so the result at 3 changes nothing. The one message returned is the new
// call c2.
it('lets the first result of a call count', () => {
    const state = createReducer();
    reducer(state, [fromAgent(1, [call('c1')]), fromAgent(2, [outcome('c1', 'no', true)])]);
    const { messages } = reducer(state, [fromAgent(3, [outcome('c1')]), fromAgent(4, [call('c2')])]);
    expect(messages).toHaveLength(1);
});

it('makes one message of a call that is told twice, whichever record comes first', () => {
    const asking = fromAgent(1, [call('c1', { name: 'execute', input: { command: 'ls' } })]);
    const running = fromAgent(2, [call('c1', { input: { command: 'sh', cwd: '/' }, title: 'List' })]);
    // Feeds the records in separate calls and keeps the last version of the message. The id is
    // blanked because it may differ between two states, which would hide that the rest is equal.
    const read = (...batches: (typeof asking)[]) => {
        const state = createReducer();
        const [message] = batches.flatMap((record) => reducer(state, [record]).messages).slice(-1);
        return { ...message, id: '' };
    };
    expect(read(running, asking)).toEqual(read(asking, running));
    // The earlier record decides where both speak: name 'execute' and command 'ls'. The later one
    // fills the gaps with title and cwd, and its time, 2, is the start.
    expect(read(asking, running)).toMatchObject({
        createdAt: 1,
        tool: { name: 'execute', title: 'List', startedAt: 2, input: { command: 'ls', cwd: '/' } },
    });
});

// The three blocks share the time of their record, so a view can sort them by `order` alone.
it('keeps the blocks of one record in order', () => {
    const thinking = { type: 'thinking', thinking: 'plan', uuid: 'u', parentUUID: null } as const;
    const { messages } = reducer(createReducer(), [fromAgent(1, [thinking, call('c1'), text('Then this')])]);
    const inOrder = messages.sort((left, right) => left.order! - right.order!);
    expect(inOrder).toMatchObject([{ text: '*plan*', isThinking: true }, { kind: 'tool-call' }, { text: 'Then this' }]);
});

const todo = (content: string) => ({ content, status: 'pending' as const });
/**
 * Call and result travel in one record, with a call id made from the position so that two lists
 * never share a call. The entries are unknown, which lets a case pass a malformed one.
 */
const listed = (seq: number, ...newTodos: unknown[]) =>
    fromAgent(seq, [call(`c${seq}`, { name: 'TodoWrite' }), outcome(`c${seq}`, { newTodos })]);
/**
 * Has no blocks, just usage. The id is spelled out, so used(5, 8) counts as the same record as
 * used(5, 100).
 */
const used = (seq: number, input_tokens: number, more = {}) =>
    fromAgent(seq, [], { id: `usage-${seq}`, usage: { input_tokens, output_tokens: 50, ...more } });
const reset = (seq: number) => event(seq, { type: 'message', message: 'Context was reset' });

it('knows the latest list of todos and the latest usage', () => {
    const state = createReducer();
    // The context size adds the input and both cache counts, 100 + 20 + 300 = 420, and leaves out
    // the 50 output tokens. A window of 1000.5 is cut to 1000.
    const caches = { cache_creation_input_tokens: 20, cache_read_input_tokens: 300, context_window: 1000.5 };
    const latest = reducer(state, [listed(5, todo('Now')), used(5, 100, caches)]);
    expect(latest).toMatchObject({ todos: [todo('Now')], usage: { contextSize: 420, contextWindow: 1000 } });

    // Nothing here may replace the figures: two records are older, the list at 9 has an entry
    // without a status, and the last record repeats an id that is known.
    const older = [listed(2, todo('Before')), used(2, 7), listed(9, { content: 'No todo' }), used(5, 8)];
    const { todos, usage } = reducer(state, older);
    expect({ todos, usage }).toEqual({ todos: latest.todos, usage: latest.usage });
    expect(reducer(state, [used(10, 1, { context_window: 0 })]).usage).not.toHaveProperty('contextWindow');
});

it('forgets them when the context is reset, but not for a reset on an older page', () => {
    const state = createReducer();
    reducer(state, [listed(5, todo('Now')), used(5, 100)]);
    // The reset at 3 lies before the figures at 5, so they stand although it is read after them.
    const older = reducer(state, [listed(2, todo('Before')), reset(3)]);
    expect(older).toMatchObject({ todos: [todo('Now')], usage: { contextSize: 100 } });

    // After a reset the figures are present but empty, which tells a view to clear what it shows;
    // a missing key would tell it nothing. The reset also guards against older pages: the list at
    // 4 stays out because the reset came at 6.
    const live = reducer(state, [reset(6)]);
    expect(live).toMatchObject({ todos: [], usage: { contextSize: 0 }, messages: [{ kind: 'agent-event' }] });
    expect(reducer(state, [listed(4, todo('Between'))]).todos).toEqual([]);
});

it('tells the end of a turn once and hides its start', () => {
    const state = createReducer();
    const batch = [event(1, { type: 'message', message: 'Turn started' }), event(2, { type: 'ready' })];
    expect(reducer(state, batch)).toEqual({ messages: [], hasReadyEvent: true });
    // The second time both ids are known, so the key for the end of the turn is missing
    // altogether.
    expect(reducer(state, batch)).toEqual({ messages: [] });
});

it('changes nothing for records that it has seen', () => {
    const state = createReducer();
    // Shows as one line, and its call c9 is left out with the rest of the record. That makes five
    // messages: Hi, Hello, c1, the reset and the limit.
    const limit = fromAgent(4, [text('Claude AI usage limit reached|1760010000'), call('c9')]);
    const batch = [fromUser(1, 'Hi'), fromAgent(2, [text('Hello'), call('c1')]), reset(3), limit];
    expect(reducer(state, batch, asked).messages).toHaveLength(5);
    expect(reducer(state, batch, asked).messages).toEqual([]);
});

// With equal times, createdAt cannot tell which list is newer, so the place in the session must
// decide. Older first, newer first and both in one page have to end with the values written at 3.
it('tells the latest todos and usage, also where the relay gives all records one time', () => {
    const write = (seq: number) => [
        fromAgent(seq, [call(`c${seq}`, { name: 'TodoWrite' })], { createdAt: 1 }),
        fromAgent(seq + 1, [outcome(`c${seq}`, { newTodos: [{ content: `Step ${seq}`, status: 'pending' }] })], {
            createdAt: 1,
            usage: { input_tokens: seq, output_tokens: 1 },
        }),
    ];
    const [older, newer] = [write(1), write(3)];
    for (const pages of [[older, newer], [newer, older], [[...older, ...newer]]]) {
        const state = createReducer();
        const { todos, usage } = pages.map((page) => reducer(state, page)).at(-1)!;
        expect([todos, usage]).toMatchObject([[{ content: 'Step 3' }], { inputTokens: 3 }]);
    }
});
