/*
 * Feeds small transcripts and request states to messagePlanMode and checks the plan step that it
 * derives. Helpers build the messages and requests, with 'in' and 'out' as the ids that tie calls,
 * results and decisions together. The second part passes each result into the next call, because
 * the plan that is returned carries all the state.
 */
import { describe, expect, it } from 'vitest';
import type { AgentState } from '@/wire/agentState';
import type { NormalizedMessage } from '../transcript/messageTypes';
import { messagePlanMode } from './messagePlanMode';

const base = { id: 'm', localId: null, createdAt: 1_000, isSidechain: false, uuid: '', parentUUID: null };
const call = (name: string, id = name): NormalizedMessage => ({
    ...base,
    role: 'agent',
    content: [{ ...base, type: 'tool-call', id, name, input: {}, description: null }],
});
const result = (id: string, is_error = false): NormalizedMessage => ({
    ...base,
    role: 'agent',
    content: [{ ...base, type: 'tool-result', tool_use_id: id, content: '', is_error }],
});
/**
 * The text equals the name of the tool, yet must not count as entering plan mode: that takes a
 * tool-call block from the agent.
 */
const write = (permissionMode?: string): NormalizedMessage => ({
    ...base,
    role: 'user',
    content: { type: 'text', text: 'EnterPlanMode' },
    meta: { permissionMode },
});
const enter = call('EnterPlanMode', 'in');
const ask = call('exit_plan_mode', 'out');
const tool = 'ExitPlanMode';
const open = (at = 900): AgentState => ({ requests: { out: { tool, createdAt: at } } });
const decided = (status: 'approved' | 'denied' | 'canceled', mode?: string): AgentState => ({
    completedRequests: { out: { tool, createdAt: 900, status, mode } },
});

// Where a request exists, its decision settles the step and not the tool's result: the "Yes" with
// a mode would otherwise end in 'default' instead of 'acceptEdits'. At the computer there is no
// request, so a result without an error means that leave was given.
it.each<[string, NormalizedMessage[], AgentState, object]>([
    ['nothing of it', [write(), call('Bash')], {}, { step: 'unknown' }],
    ['that it went in', [write('auto'), enter, write()], {}, { step: 'entered', sentMode: 'auto' }],
    ['that a part of its work did', [{ ...enter, isSidechain: true }], {}, { step: 'unknown' }],
    ['the wish to leave', [enter, ask], {}, { step: 'asking' }],
    ['a refusal', [enter, ask, result('out', true)], decided('denied'), { step: 'asking' }],
    ['a turn that ended before the answer', [enter, ask], decided('canceled'), { step: 'asking' }],
    ['a refusal, and words in the same mode', [ask, write('plan')], decided('denied'), { step: 'asking' }],
    ['words in another mode', [enter, ask, write('auto')], decided('denied'), { step: 'told' }],
    ['words in another mode, though the request still waits', [ask, write('auto')], open(), { step: 'told' }],
    ['a plain "Yes"', [enter, ask], decided('approved'), { step: 'left', nextMode: 'default' }],
    ['a "Yes" with a mode', [ask, result('out')], decided('approved', 'acceptEdits'), { nextMode: 'acceptEdits' }],
    ['a "Yes" at the computer', [enter, ask, result('out')], {}, { step: 'left', nextMode: 'default' }],
    ['a "No" at the computer', [enter, ask, result('out', true)], {}, { step: 'asking' }],
    ['another plan since', [ask, enter], decided('approved'), { step: 'entered', callId: 'in' }],
    ['an open request before the transcript', [], open(), { step: 'asking', callId: 'out' }],
])('the agent tells of %s', (_, messages, agentState, expected) => {
    expect(messagePlanMode(messages, agentState)).toMatchObject(expected);
});

describe('a request that came before its transcript', () => {
    // No message has named the call 'out' yet, so this plan is marked as ahead, with 900 as the
    // time of its request.
    const asked = messagePlanMode([], open());
    const late = [write('auto'), enter, ask];

    it.each([
        ['still waits', open(), 'asking'],
        ['was allowed by then', decided('approved'), 'left'],
    ])('and %s is not told of again', (_, agentState, step) => {
        // The messages come one by one, as the relay pushes them.
        let plan = messagePlanMode([], agentState, asked);
        for (const message of late) {
            plan = messagePlanMode([message], agentState, plan);
            // Messages at 1000 lie within a minute of 900, so 'auto' and the call 'in' are taken
            // as older than the request and leave the step alone. The call 'out' then ends the
            // wait without being counted twice.
            expect(plan).toMatchObject({ step, callId: 'out' });
        }
        expect(messagePlanMode([call('EnterPlanMode', 'next')], agentState, plan).step).toBe('entered');
    });

    it('does not hide for ever what follows, where the transcript never names it', () => {
        // 100000 is past 900 + 60000 = 60900, so the wait for the call 'out' is given up and this
        // call counts.
        const next = { ...enter, createdAt: 100_000 };
        expect(messagePlanMode([next], decided('approved'), asked)).toMatchObject({ step: 'entered', callId: 'in' });
    });
});
