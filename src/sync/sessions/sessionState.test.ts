/*
 * Checks which state wins when several could apply, and how a state turns into the text and flags
 * of a status.
 */
import { expect, it } from 'vitest';
import { describeSessionState, resolveSessionState } from './sessionState';

const request = { requests: { r: { tool: 'Bash' } } };
/**
 * The question has no options to pick, so it counts as pending only if a custom answer is allowed.
 */
const question = (allowCustom: boolean) => ({
    communications: {
        c: { kind: 'form', form: { questions: [{ id: 'q', header: '', question: '', options: [], allowCustom }] } },
    },
});

// Thinking is true in the first four rows, yet only the fourth reports it: being offline, a tool
// request and an answerable question each come first.
it.each([
    ['disconnected', { agentState: request, thinking: true, isOnline: false }],
    ['permission_required', { agentState: { ...request, ...question(true) }, thinking: true, isOnline: true }],
    ['input_required', { agentState: question(true), thinking: true, isOnline: true }],
    ['thinking', { agentState: question(false), thinking: true, isOnline: true }],
    ['waiting', { agentState: { requests: {} }, thinking: false, isOnline: true }],
])('a session is %s', (state, session) => expect(resolveSessionState(session)).toBe(state));

it('an offline session says when it was last seen; a working one says its word', () => {
    const now = Date.now();
    const hour = 3_600_000;
    // The exact comparison also shows that an offline status does not pulse.
    expect(describeSessionState('disconnected', now - hour, 'Baking')).toEqual({
        state: 'disconnected',
        isConnected: false,
        statusText: 'last seen 1 hour ago',
        shouldShowStatus: true,
        statusColor: '#999',
        statusDotColor: '#999',
    });
    expect(describeSessionState('thinking', now, 'Baking')).toMatchObject({
        statusText: 'baking…',
        isPulsing: true,
    });
});
