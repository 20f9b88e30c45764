/*
 * Checks which reported versions lead to a warning, given what was acknowledged on two computers.
 */
import { expect, it } from 'vitest';
import { acknowledgeCliVersion, shouldWarnOfCliVersion } from './cliVersion';

/**
 * Adds m1 and keeps m0, giving `{ m0: '0.1.0', m1: '0.9.9' }`.
 */
const acknowledged = acknowledgeCliVersion({ machineId: 'm1', version: '0.9.9' }, { m0: '0.1.0' });

it.each([
    ['m1', '0.9.9', false],
    ['m0', '0.1.0', false],
    ['m1', '0.9.10', true],
    ['m2', '0.9.9', true],
    [undefined, '0.9.9', true],
    ['m2', '0.10.0-beta', false],
    ['m2', undefined, false],
])('computer %s with version %s warns: %s', (machineId, version, warns) => {
    expect(shouldWarnOfCliVersion({ machineId, version }, acknowledged)).toBe(warns);
});
