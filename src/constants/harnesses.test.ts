/*
 * Checks how harness keys become names, which choices a computer offers, and which harness really
 * starts. The tables set daemons that send no availability map against those that send one, even
 * an empty one.
 */
import { expect, it } from 'vitest';
import { getHarnessName, listAvailableHarnesses, resolveMachineAgent } from './harnesses';

/**
 * Without keys this gives an empty map: a daemon that reports, but has found nothing.
 */
const only = (...keys: string[]) => Object.fromEntries(keys.map((key) => [key, true]));

it('names a harness, and one that it does not know by its key', () => {
    // Every plain object inherits `constructor`, so a lookup that did not check for own keys would
    // return a function here.
    expect(['kez', 'openclaw', 'opencode', 'constructor'].map(getHarnessName)).toEqual([
        'Ombrix',
        'OpenClaw',
        'opencode',
        'constructor',
    ]);
});

// An old daemon never gets `agy`, even when selected. `kez` in the map counts for nothing without
// `jorviAgentAvailable`.
it.each([
    { computer: 'an old daemon', selected: 'agy', keys: ['claude', 'codex'] },
    { computer: 'an old daemon with Kez', jorviAgentAvailable: true, keys: ['claude', 'codex', 'kez'] },
    { computer: 'Antigravity alone', availability: only('agy', 'kez'), keys: ['agy'] },
    {
        computer: 'one without the selected',
        availability: only('codex'),
        selected: 'claude',
        keys: ['claude', 'codex'],
    },
    { computer: 'nothing at all', availability: {}, selected: 'agy', keys: ['claude', 'codex', 'kez'] },
])('offers on $computer $keys', ({ keys, selected = 'agy', jorviAgentAvailable = false, availability }) => {
    const listed = listAvailableHarnesses({ availability, jorviAgentAvailable, selected });
    expect(listed).toEqual(keys.map((key) => ({ key, name: getHarnessName(key) })));
});

// A retired key is replaced even if found. With nothing found, `codex` stays, but `gemini` becomes
// `claude`.
it.each([
    ['gemini', undefined, 'claude'],
    ['gemini', only('codex', 'gemini'), 'codex'],
    ['gemini', only(), 'claude'],
    ['claude', only('agy'), 'agy'],
    ['codex', only(), 'codex'],
    ['agy', undefined, 'agy'],
])('starts for %s on a daemon with %j: %s', (key, availability, started) => {
    expect(resolveMachineAgent(key, availability)).toBe(started);
});
