/*
 * Starts `run.mjs` in a process of its own for each row, and checks that bad arguments end with
 * status 2 and a reason.
 */
import { spawnSync } from 'node:child_process';
import { expect, test } from 'vitest';

test.each([
    ['bench/run.ts', 'no such measurement'],
    ['dev/simulation/run.ts', 'mode'],
    ['dev/simulation/run.ts', 'modes', '0'],
])('%s %s: what it cannot run is no success', (...args) => {
    const { status, stderr } = spawnSync(process.execPath, ['scripts/run.mjs', ...args], { encoding: 'utf8' });
    expect({ status, stderr }).toEqual({ status: 2, stderr: expect.stringMatching(/^(No measurement|Usage)/m) });
});
