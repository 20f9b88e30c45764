/*
 * Pins down the order in which the main button's possible actions win over each other, one row for
 * each combination of content and state.
 */
import { expect, it } from 'vitest';
import { resolveAgentInputPrimaryAction } from './primaryAction';

/**
 * Stop and voice are both possible here, so the rows show which one wins.
 */
const busy = { showAbortButton: true, canAbort: true, canVoice: true };

it.each([
    [false, { ...busy, isSendBlocked: true, isSendDisabled: true }, 'stop'],
    [true, busy, 'send'],
    [true, { ...busy, isSendBlocked: true, isSendDisabled: true }, 'blocked'],
    [true, { ...busy, isSendDisabled: true }, 'idle'],
    [true, { ...busy, isSending: true }, 'sending'],
    [false, { ...busy, isSending: true }, 'stop'],
    [false, { ...busy, canAbort: false, isSendBlocked: true }, 'voice'],
    [false, { canAbort: true, canVoice: true, isSendDisabled: true }, 'idle'],
    [false, {}, 'idle'],
])('with content: %s and %j the main button is "%s"', (hasComposerContent, state, action) => {
    expect(resolveAgentInputPrimaryAction({ hasComposerContent, ...state })).toBe(action);
});
