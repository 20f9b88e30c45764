/*
 * Checks on a fake clock that an armed voice start answers once, for its own machines and within
 * its time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { armVoiceAutostart, consumeVoiceAutostart, disarmVoiceAutostart } from './voiceAutostart';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
    ['m2', 60_000, true],
    ['m2', 60_001, false],
    ['m3', 0, false],
    [undefined, 0, false],
])('asked for %s after %s ms: %s, and never again', (machineId, wait, answer) => {
    armVoiceAutostart(['m1', 'm2']);
    vi.advanceTimersByTime(wait);
    expect(consumeVoiceAutostart(machineId)).toBe(answer);
    // 'm2' was armed in each row, so false here shows that even a refused first call used it up.
    expect(consumeVoiceAutostart('m2')).toBe(false);
});

it('a start that came to nothing leaves nothing armed', () => {
    armVoiceAutostart(['m1']);
    disarmVoiceAutostart();
    expect(consumeVoiceAutostart('m1')).toBe(false);
});
