/*
 * Checks which goals and tasks of an agent are visible for a given presence and metadata, and
 * which steps a goal action takes. The sessions are partial objects cast to `Session`, holding
 * just the fields that the functions read.
 */
import { expect, it } from 'vitest';
import type { Session } from '../records';
import { performAgentGoalAction, resolveVisibleAgentGoalStatus, resolveVisibleTaskStatus } from './agentProgress';

// The third row has a matching id, but under the other agent's field, so it must not count.
it.each([
    ['claude', 'online', { claudeSessionId: 'a' }, true],
    ['codex', 'online', { codexThreadId: 'a' }, true],
    ['claude', 'online', { codexThreadId: 'a', claudeSessionId: 'b' }, false],
    ['claude', 'online', {}, false],
    ['claude', 5, { claudeSessionId: 'a' }, false],
])('a goal of %s in a session that is %s with %j shows: %s', (source, presence, metadata, shows) => {
    const agentState = { agentGoalStatus: { status: 'active', source, sourceSessionId: 'a', text: 'Green' } };
    expect(resolveVisibleAgentGoalStatus({ agentState, presence, metadata } as Session) !== null).toBe(shows);
});

it.each([
    ['running', 'online', true],
    ['needs_input', 'online', true],
    ['running', 5, false],
    ['needs_input', 5, false],
    ['done', 5, true],
    ['failed', 5, true],
])('a task that is %s in a session that is %s shows: %s', (state, presence, shows) => {
    const agentState = { taskStatus: { ref: 'a', state } };
    expect(resolveVisibleTaskStatus({ agentState, presence } as Session) !== null).toBe(shows);
});

// An empty list means that nothing was sent or marked as in flight: ' Green ' equals the current
// goal once trimmed.
it.each([
    ['edit', ' New ', ['edit', ['edit', 'New'], 'failed', null]],
    ['edit', ' Green ', []],
    ['edit', '  ', []],
    ['edit', null, []],
    ['clear', null, ['clear', ['clear', undefined], 'failed', null]],
    ['stop', null, []],
] as const)('%s with the answer %j', async (action, answer, expected) => {
    const steps: unknown[] = [];
    await performAgentGoalAction({
        action,
        currentGoalText: 'Green',
        promptEditGoal: async () => answer,
        // The argument is evaluated first, so the call is logged before the promise rejects.
        dispatchGoalAction: (...sent) => Promise.reject(steps.push(sent)),
        setInFlight: (inFlight) => steps.push(inFlight),
        onError: () => steps.push('failed'),
    });
    // The closing null proves that the in-flight mark is cleared even after a failure.
    expect(steps).toEqual(expected);
});
