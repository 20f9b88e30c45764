/*
 * Feeds records and agent states to one reducer step by step and checks what the tool call shows
 * at the end. The steps come in different orders, because a request, its answer, the call and its
 * results need not arrive in sequence. Most outcomes hinge on times: whether a request was made
 * after the last decision, and whether a result was written before the call asked again. The last
 * test follows which answered requests get listed while older pages are still to come.
 */
import { expect, it } from 'vitest';
import type { AgentState } from '@/wire/agentState';
import type { NormalizedBlock, ToolCall } from '../messageTypes';
import { normalizeRawMessage } from '../normalizeRawMessage';
import { call, findCall, fromAgent, outcome, text } from '../testing/sampleRecords';
import { createReducer, reducer } from './reducer';

type Requests = NonNullable<AgentState['requests']>;
type Decided = NonNullable<AgentState['completedRequests']>;

/**
 * The call is c1 whatever id the request has, so r1 and r2 compete for the same call.
 */
const asked = (createdAt: number | undefined, command = 'ls') => ({
    tool: 'Bash',
    arguments: { command },
    createdAt,
    toolUseId: 'c1',
});
/**
 * The answer follows 2 after the request: decided(2) is completed at 4, so a request made at 9 is
 * a new one, while one made at 2 is already answered.
 */
const decided = (createdAt: number, status: 'approved' | 'denied', command = 'ls') => ({
    ...asked(createdAt, command),
    completedAt: createdAt + 2,
    status,
});
const stated = (requests: Requests, completedRequests: Decided = {}): AgentState => ({ requests, completedRequests });

/**
 * Only the record has the timeout. It proves that a request's arguments are merged over the input:
 * asking for rm leaves the timeout of 5 in place.
 */
const record = fromAgent(1, [call('c1', { input: { command: 'ls', timeout: 5 } })]);
const ended = (seq: number, words: string) => fromAgent(seq, [outcome('c1', words, words === 'failed')]);

/**
 * The tool call after these steps. Each step is a new agent state, or a record that comes with the latest agent state.
 */
function follow(...steps: (AgentState | typeof record)[]): Partial<ToolCall> | undefined {
    const state = createReducer();
    let agentState: AgentState | undefined;
    let tool: ToolCall | undefined;
    for (const step of steps) {
        if (!('role' in step)) agentState = step;
        // A record is passed with the same agent state object as before, which foldPermissions
        // recognises by identity and does not fold a second time.
        const { messages } = reducer(state, 'role' in step ? [step] : [], agentState);
        // A step that leaves the call unchanged does not return it, so the tool from an earlier
        // step is kept.
        tool = findCall(messages, 'c1')?.tool ?? tool;
    }
    return tool;
}

const refusedThere = fromAgent(4, [{ ...outcome('c1', 'No', true), isRefused: true } as NormalizedBlock]);
const first = stated({ r1: asked(2) });
const refused = stated({}, { r1: decided(2, 'denied') });
const allowed = stated({}, { r1: decided(2, 'approved') });
const again = stated({ r2: asked(9, 'rm') }, { r1: decided(2, 'approved') });
/**
 * The newer request is listed first, so latestRequests has to compare times: r1 from 2 comes
 * second, but must not displace r2 from 9.
 */
const allowedAgain = stated({}, { r2: decided(9, 'approved', 'rm'), r1: decided(2, 'approved') });

// Where a call asks again at 9, the time of its result decides. A failure from 5 is older than the
// request, so the call goes back to running, but a result from 12 belongs to the new run and
// stays, even if the agent state still lists the request as open.
it.each<[what: string, steps: Parameters<typeof follow>, tool: object]>([
    [
        'what the request asks for, where the record says something else',
        [record, stated({ r1: asked(2, 'rm') })],
        { state: 'running', input: { command: 'rm', timeout: 5 }, permission: { id: 'r1', status: 'pending' } },
    ],
    [
        'what was allowed, where only the answer was seen',
        [record, stated({}, { r1: decided(2, 'approved', 'rm') })],
        { state: 'running', input: { command: 'rm' }, permission: { status: 'approved' } },
    ],
    [
        'the request that a call makes after it was allowed',
        [record, first, allowed, again],
        { state: 'running', input: { command: 'rm' }, permission: { id: 'r2', status: 'pending', askedAt: 9 } },
    ],
    [
        'the request that a call makes after it was refused',
        [record, first, refused, stated({ r2: asked(9) }, { r1: decided(2, 'denied') })],
        { state: 'running', completedAt: null, result: undefined, permission: { id: 'r2', status: 'pending' } },
    ],
    [
        'the request that a call makes under the same id',
        [record, refused, stated({ r1: asked(9, 'rm') }, { r1: decided(2, 'denied') })],
        { state: 'running', input: { command: 'rm' }, permission: { id: 'r1', status: 'pending', askedAt: 9 } },
    ],
    [
        'the answer, while its request is still listed as open',
        [record, stated({ r1: asked(2) }, { r1: decided(2, 'denied') })],
        { state: 'error', permission: { status: 'denied' } },
    ],
    [
        'the answer, where the open request does not say when it was made',
        [record, stated({ r1: asked(undefined) }, { r1: decided(2, 'denied') })],
        { state: 'error', permission: { status: 'denied' } },
    ],
    [
        'the last of several answers',
        [record, stated({}, { r2: decided(9, 'denied'), r1: decided(2, 'approved') })],
        { state: 'error', permission: { id: 'r2', status: 'denied' } },
    ],
    [
        'a call at work that was refused first and allowed then',
        [record, refused, stated({}, { r1: decided(2, 'denied'), r2: decided(9, 'approved') })],
        { state: 'running', result: undefined, permission: { id: 'r2', status: 'approved' } },
    ],
    [
        'a call that has failed and asks again as one at work',
        [record, allowed, ended(5, 'failed'), again, allowedAgain],
        { state: 'running', result: undefined, permission: { id: 'r2', status: 'approved' } },
    ],
    [
        'what was refused at the computer, though the agent state still asks',
        [record, first, refusedThere, stated({ r1: asked(2) })],
        { state: 'error', permission: { id: 'r1', status: 'denied' } },
    ],
    [
        'nothing to answer where the agent has forgotten its request',
        [record, first, stated({})],
        { state: 'running', permission: undefined },
    ],
    [
        'the earlier answer where the agent has forgotten a second request',
        [record, allowed, again, allowed],
        { state: 'running', permission: { id: 'r1', status: 'approved' } },
    ],
    [
        'what the agent asks for once more after it had forgotten its request',
        [record, first, stated({}), first],
        { state: 'running', permission: { id: 'r1', status: 'pending' } },
    ],
    [
        'the result of the last run',
        [record, allowed, ended(5, 'failed'), again, allowedAgain, ended(12, 'ok'), ended(13, 'more')],
        { state: 'completed', result: 'ok' },
    ],
    [
        'the result of the last run, where the records came newest first',
        [allowedAgain, ended(12, 'ok'), ended(5, 'failed'), record],
        { state: 'completed', result: 'ok' },
    ],
    [
        'the result of the last run, where the agent state tells of that run later',
        [record, allowed, ended(5, 'failed'), ended(12, 'ok'), ended(13, 'more'), allowedAgain],
        { state: 'completed', result: 'ok', permission: { id: 'r2', status: 'approved' } },
    ],
    [
        'the result of the last run, where the agent state still asks for it',
        [record, allowed, ended(5, 'failed'), ended(12, 'ok'), again],
        { state: 'completed', result: 'ok' },
    ],
    [
        'the only result, though the call asked again after it',
        [allowedAgain, ended(5, 'failed'), record],
        { state: 'error', result: 'failed' },
    ],
])('shows %s', (_what, steps, tool) => {
    expect(follow(...steps)).toMatchObject(tool);
});

it.each([
    ['behind, live', -4_000, false],
    ['ahead, in pages', 4_000, true],
])('shows the result of the last run also with the clock of the computer %s', (_, off, isPaged) => {
    const time = 1_000_000;
    // The time inside the data is the computer's clock, shifted by the offset, while the one
    // passed beside it is not shifted. Request times below carry the same shift as the data.
    const told = (at: number, ev: object) => {
        const data = { id: `e${at}`, time: time + at + off, role: 'agent', turn: 't1', ev };
        return normalizeRawMessage(data.id, null, time + at, { role: 'session', content: { type: 'session', data } })!;
    };
    const begun = told(0, { t: 'tool-call-start', call: 'c1', name: 'Bash', title: '', description: '', args: {} });
    const failed = told(1_000, { t: 'tool-call-end', call: 'c1', result: 'failed', isError: true });
    const worked = told(3_000, { t: 'tool-call-end', call: 'c1', result: 'ok' });
    const before = { r1: decided(time + off, 'approved') };
    // On the computer's clock this lies 10 after the failure and before the success. With an
    // offset of -4000 it is 997010, and the failure was written at 997000 but received at 1001000.
    // Comparing the request with the time of receipt would take the failure for the result of the
    // second run.
    const askedAt = time + off + 1_010;
    const openAgain = stated({ r2: asked(askedAt) }, before);
    const decidedAgain = stated({}, { ...before, r2: decided(askedAt, 'approved') });
    // Paged loading starts from the final agent state and meets the success before the failure, so
    // the last result to arrive is not the one to show.
    const steps = isPaged
        ? [decidedAgain, worked, failed, begun]
        : [begun, stated({}, before), failed, openAgain, decidedAgain, worked];
    expect(follow(...steps)).toMatchObject({ state: 'completed', result: 'ok' });
});

it('lists an answered request without its call only among loaded records', () => {
    const state = createReducer();
    // All reads share this one object, so requests that are not listed at first have to wait in
    // the reducer's state, sorted by time: c1 at 2, c3 at 4, c2 at 6.
    const agentState = stated(
        {},
        {
            r1: decided(2, 'approved'),
            r2: { ...decided(6, 'approved'), toolUseId: 'c2' },
            r3: { ...decided(4, 'denied'), toolUseId: 'c3' },
        },
    );
    const read = (records: Parameters<typeof reducer>[1], hasMoreOlder: boolean) =>
        reducer(state, records, agentState, { hasMoreOlder }).messages.flatMap((message) =>
            message.kind === 'tool-call' ? `${message.tool.callId}:${message.tool.state}` : [],
        );
    expect(read([], true)).toEqual([]);
    // The oldest loaded record is from 5, so only c2 is recent enough. It shows as completed
    // because approval is all that is known of it.
    expect(read([fromAgent(5, [text('Newest page')])], true)).toEqual(['c2:completed']);
    // The page brings the call c3 itself, which takes on its refusal instead of being listed
    // separately. The request of c1 is older than 3 and still waits.
    expect(read([fromAgent(3, [text('Older page'), call('c3')])], true)).toEqual(['c3:error']);
    // With no older pages left, the time limit falls away and c1 is listed without its call.
    expect(read([], false)).toEqual(['c1:completed']);
});
