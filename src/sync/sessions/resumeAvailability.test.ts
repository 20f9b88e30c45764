/*
 * Checks when resuming is offered, merely explained or hidden, and when a session counts as ended
 * for good. Both tables vary a session's metadata and its machine. The two functions judge
 * differently: one goes by the conversation ids and what the machine reports, the other by whether
 * a resume command can be built.
 */
import { expect, it } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import type { Machine } from '../records';
import { sampleKezMetadata, sampleMachine, sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { getResumeAvailability, hasEndedForGood } from './resumeAvailability';

const claude = sampleMetadata({ claudeSessionId: 'c1' });
const unresumable = { ...claude, capabilities: { resume: false } } as Metadata;
/**
 * Leaving out rpcAvailable gives a machine that does not say it can resume, and that hides the
 * action: the value has to be exactly true.
 */
const machine = (active: boolean, rpcAvailable?: boolean): Machine => {
    const { metadata, ...rest } = sampleMachine({ active });
    return { ...rest, metadata: { ...metadata!, resumeSupport: { rpcAvailable } } };
};
const ready = machine(true, true);

// A pattern as the expected value means that the action is shown but cannot be used, with the
// reason in its subtitle. The offline machine lacks rpcAvailable as well, yet the offline reason
// wins because that check comes first.
it.each<[string, Metadata, Machine | null, boolean, 'hidden' | 'can' | RegExp]>([
    ['it runs', claude, ready, true, 'hidden'],
    ['Kez runs it', sampleKezMetadata({ claudeSessionId: 'c1' }), ready, false, 'hidden'],
    ['its harness refuses', unresumable, ready, false, 'hidden'],
    ['it has no machine', { ...claude, machineId: undefined }, null, false, /machine metadata/],
    ['its agent keeps no conversation', { ...claude, claudeSessionId: '' }, ready, false, /Claude or Codex/],
    ['only Codex knows it', sampleMetadata({ codexThreadId: 't1' }), ready, false, 'can'],
    ['its machine is offline', claude, machine(false), false, /offline/],
    ['its machine cannot do it', claude, machine(true), false, 'hidden'],
    ['its machine has left the account', claude, null, false, /same machine it started on/],
    ['its machine is ready', claude, ready, false, 'can'],
])('when %s', (_, metadata, itsMachine, isConnected, expected) => {
    const { canResume, canShowResume, subtitle } = getResumeAvailability({ metadata }, itsMachine, isConnected);
    expect([canShowResume, canResume]).toEqual([expected !== 'hidden', expected === 'can']);
    if (expected instanceof RegExp) expect(subtitle).toMatch(expected);
});

// The last row is final because its machine is online and there is no command to resume it. With a
// null or offline machine the same session would not count as ended.
it.each([
    ['it runs', sampleMetadata(), true, ready, false],
    ['it can be resumed', claude, false, ready, false],
    ['Kez starts it anew', sampleKezMetadata(), false, ready, false],
    ['its computer is offline too', sampleMetadata(), false, machine(false), false],
    ['its computer is unknown', sampleMetadata(), false, null, false],
    ['nothing brings it back', sampleMetadata({ flavor: 'agy' }), false, ready, true],
])('when %s', (_, metadata, active, itsMachine, hasEnded) => {
    expect(hasEndedForGood(sampleSession({ metadata, active }), itsMachine)).toBe(hasEnded);
});
