/*
 * Checks how the gate opens, settles and forgets confirmations, on a fake clock so that the
 * timeout passes without waiting. Each test gets a new gate, so no open confirmation or session
 * approval carries over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VoiceGateCheckPending } from '@/wire/voice';
import { VoiceGate } from './voiceGate';

let gate: VoiceGate;
beforeEach(() => {
    vi.useFakeTimers();
    gate = new VoiceGate();
});
afterEach(() => {
    gate.close();
    vi.useRealTimers();
});

/**
 * The cast holds only while no confirmation is open and the session has no approval for the rule;
 * other answers carry no ref.
 */
const ask = (text = 'Delete everything') => gate.check('session', text) as VoiceGateCheckPending;

test('one confirmation at a time; the first answer stands', () => {
    const { ref } = ask();
    expect(gate.check('other', 'Show the log')).toMatchObject({ decision: 'deny', code: 'CONFIRM_DENIED' });
    expect(gate.respond(ref, 'reject')).toEqual({ ref, status: 'denied', reason: 'rejected' });
    expect(gate.respond(ref, 'approve_once')).toEqual({ ref, status: 'denied', reason: 'rejected' });
    expect(gate.check('other', 'Show the log')).toMatchObject({ decision: 'allow', level: 'readonly' });
});

test('nobody answers: it says no by itself', () => {
    const { ref, timeout_s } = ask();
    // With the default 30 seconds this advances 29,000 ms, which leaves 1,000.
    vi.advanceTimersByTime(timeout_s * 1000 - 1000);
    expect(gate.status(ref)).toEqual({ ref, status: 'pending', remaining_ms: 1000 });
    vi.advanceTimersByTime(1000);
    expect(gate.status(ref)).toEqual({ ref, status: 'denied', reason: 'timeout' });
    gate.close();
    expect(gate.status(ref)).toEqual({ ref, status: 'denied', reason: 'unknown' });
});

test('leave for a session covers this rule in this session only', () => {
    expect(gate.respond(ask().ref, 'approve_session')).toMatchObject({ status: 'approved', session_registered: true });
    expect(ask('Wipe the disk')).toMatchObject({ decision: 'allow', via_session_bypass: true });
    // "Reboot" falls under a different rule from "Delete" and "Wipe", so it still asks. Rejecting
    // it frees the single slot; otherwise the next check would be denied, not pending.
    gate.respond(ask('Reboot it').ref, 'reject');
    expect(gate.check('other', 'Delete it')).toMatchObject({ decision: 'pending' });
});
