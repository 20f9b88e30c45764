/*
 * Checks the prompt that asks an agent to find out why a computer cannot be reached. Each row
 * gives computers and sessions and expects the whole sentence, so that the home directory, the
 * computer's name and the project are tested together with their fallbacks.
 */
import { expect, it } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import type { Machine } from '../records';
import { sampleMachine, sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { collectMachineChoices } from './machineChoices';
import { buildOfflineMachineTroubleshooting, projectNameFromPath } from './offlineMachineTroubleshooting';

const machine = (id: string, fields: object = {}, activeAt = 1): Machine => {
    const { metadata, ...rest } = sampleMachine({ id, activeAt });
    return { ...rest, metadata: { ...metadata!, host: `host ${id}`, ...fields } };
};
const session = (updatedAt: number, fields: Partial<Metadata>) =>
    sampleSession({ updatedAt, metadata: sampleMetadata(fields) });

/**
 * `m2` was active later, at 2 against 1, so it is the one chosen when no session points to a known
 * computer.
 */
const choices = collectMachineChoices([machine('m1'), machine('m2', {}, 2)]);
/**
 * The blank host and home of `m1` must count as absent. The home then comes from its Kez sibling,
 * but the name does not, because `m1` has metadata of its own.
 */
const paired = collectMachineChoices([
    machine('m1', { host: ' ', jorviHomeDir: ' ', siblingMachineId: 'k1' }),
    machine('k1', { machineKind: 'kez', jorviHomeDir: '/kez' }),
]);

// In the second row the newest session, at 3, belongs to no listed computer, so the one at 1
// decides: `m1` and `first`, although `m2` was active later.
it.each([
    ['nothing is known', [], null, '~/.jorvi', 'this machine', 'Ombrix'],
    [
        'the last session is of a computer that is gone',
        choices,
        [session(1, { machineId: 'm1', path: '/a/first' }), 'offline' as const, session(3, { machineId: 'gone' })],
        '/j',
        'host m1',
        'first',
    ],
    ['no session is of a known computer', choices, [session(3, { machineId: 'gone' })], '/j', 'host m2', 'Ombrix'],
    [
        'the daemon tells neither its name nor its home',
        paired,
        [session(1, { machineId: 'k1', project: { id: 'p', kind: 'git', name: ' Shop ' } })],
        '/kez',
        'this machine',
        'Shop',
    ],
])('when %s', (_, computers, sessions, home, name, project) =>
    expect(buildOfflineMachineTroubleshooting(computers, sessions).aiPrompt).toBe(
        `In ${home}, diagnose why Ombrix cannot reach "${name}" for project "${project}".`,
    ),
);

// Separators at the end and spaces around the path are ignored. A bare root has no last part and
// gives null, not an empty string, so that a caller's `??` can go on to its next fallback.
it.each([
    ['C:\\work\\app\\', 'app'],
    [' /home/ada/app// ', 'app'],
    ['/', null],
    [undefined, null],
])('the project in %s is %s', (path, name) => expect(projectNameFromPath(path)).toBe(name));
