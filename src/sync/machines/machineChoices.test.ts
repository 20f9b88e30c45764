/*
 * Checks how machines that link to each other become one computer, and which of its machines then
 * serves a harness or a new worktree. The helpers build machines with partial metadata,
 * `collectMachineChoices` groups them, and the later functions are asked about the resulting
 * choice. The cases centre on what decides between several machines: links, being online, readable
 * metadata and the Kez marker.
 */
import { describe, expect, it } from 'vitest';
import type { MachineMetadata } from '@/wire/metadata';
import type { Machine } from '../records';
import { sampleMachine } from '../storage/testing/sampleRecords';
import {
    collectMachineChoices,
    findMachineChoice,
    listMachineChoiceAvailableAgents,
    resolveChoiceAgent,
    resolveWorktreeCreationMachine,
} from './machineChoices';

type Given = Partial<Omit<Machine, 'metadata'>> & { metadata?: Partial<MachineMetadata> };

/**
 * The given metadata is laid over the sample's, so a test names only the fields it is about.
 * Spread with the other fields, it would replace the sample's metadata altogether.
 */
const machine = (id: string, { metadata, ...fields }: Given = {}) =>
    sampleMachine({ id, ...fields, metadata: { ...sampleMachine().metadata!, ...metadata } });
const kezMachine = (id: string, fields: Given = {}) =>
    machine(id, { ...fields, metadata: { machineKind: 'kez', ...fields.metadata } });
const joinedTo = (siblingMachineId: string) => ({ metadata: { siblingMachineId } });

const choiceOf = (...machines: Machine[]) => collectMachineChoices(machines)[0]!;

/**
 * A daemon that looked and found nothing. `detectedAt` is a number, so the search for another tool
 * that is `true` passes it by. With `kez: true` added, such a machine counts as Kez itself, unless
 * another machine of its group carries the marker.
 */
const found = { claude: false, codex: false, gemini: false, openclaw: false, detectedAt: 1 };

describe('the machines of one computer', () => {
    it.each([
        ['a link to nowhere', [machine('a', joinedTo('gone')), machine('b')], [['a'], ['b']]],
        ['a link from either side', [machine('a'), machine('x'), kezMachine('b', joinedTo('a'))], [['a', 'b'], ['x']]],
        [
            'a chain',
            [machine('a', joinedTo('b')), machine('c', joinedTo('a')), machine('b', joinedTo('c'))],
            [['a', 'b', 'c']],
        ],
    ])('are joined by %s', (_, machines, groups) => {
        const choices = collectMachineChoices(machines);
        // Ids stand in the order in which the group was collected, not in that of the list. In the
        // chain, `a` names `b` and is named by `c`, which gives a, b, c although `c` is listed
        // second. The link to `gone` matches no machine, so it adds no id.
        expect(choices.map(({ machineIds }) => machineIds)).toEqual(groups);
        for (const { id } of machines) expect(findMachineChoice(choices, id)?.machineIds).toContain(id);
        expect(findMachineChoice(choices, null)).toBeNull();
    });

    it('speak through the liveliest, and count all together', () => {
        const choice = choiceOf(
            machine('old', { active: false, activeAt: 9000, ...joinedTo('new') }),
            machine('new', { activeAt: 10, metadata: { displayName: 'Desk' } }),
            kezMachine('kez', { active: false, activeAt: 20, ...joinedTo('new') }),
        );
        // Being online outweighs a later sign of life: `new` at 10 beats `old` at 9000. The time
        // of the computer is still the maximum of 9000, 10 and 20, so it comes from a machine that
        // does not speak for it.
        expect(choice).toMatchObject({ id: 'new', name: 'Desk', online: true, activeAt: 9000 });
        expect([choice.jorviMachine?.id, choice.kezMachine?.id]).toEqual(['new', 'kez']);
    });

    it('are stood for by one that can be read, if there is any', () => {
        // Without metadata a machine cannot be told to be Kez, so it falls among the command-line
        // machines, where its late `activeAt` would win if readable ones did not go first.
        const silent = { ...machine('silent', { activeAt: 9000 }), metadata: null };
        const daemon = machine('m', joinedTo('silent'));
        const kez = kezMachine('k', joinedTo('silent'));
        expect(choiceOf(silent, kez, daemon)).toMatchObject({ id: 'm', jorviMachine: { id: 'm' } });
        // With no readable rival, `silent` becomes the command-line machine and gives the id. Its
        // name would be "Unknown machine", so the host of the Kez machine is used.
        expect(choiceOf(silent, kez)).toMatchObject({ id: 'silent', name: 'desk', kezMachine: { id: 'k' } });
    });

    it('bear the name of the computer, not of the harness', () => {
        const named = { displayName: 'Kez', host: 'desk' };
        expect(choiceOf(kezMachine('k', { metadata: named }))).toMatchObject({ id: 'k', name: 'desk' });
        // An empty host counts as missing, so the name falls back to the display name, even though
        // that is the harness's.
        expect(choiceOf(kezMachine('k', { metadata: { ...named, host: '' } })).name).toBe('Kez');
        expect(choiceOf(machine('m', { metadata: { host: '' } })).name).toBe('Unknown machine');
    });
});

describe('harnesses of a computer', () => {
    // Offline on purpose: a harness is listed because its machine exists in the choice, whether or
    // not that machine is online.
    const kez = kezMachine('k', { active: false, ...joinedTo('m') });

    it.each([
        ['without a map', [machine('m')], ['claude', 'codex']],
        ['with a map', [machine('m', { metadata: { cliAvailability: { ...found, agy: true } } })], ['agy']],
        ['with Kez, even offline', [machine('m'), kez], ['claude', 'codex', 'kez']],
        [
            'whose daemon has found Kez too',
            [machine('m', { metadata: { cliAvailability: { ...found, claude: true, kez: true } } }), kez],
            ['claude', 'kez'],
        ],
        [
            'whose daemon has found only Kez, which is there',
            [machine('m', { metadata: { cliAvailability: { ...found, kez: true } } }), kez],
            ['kez'],
        ],
        // Such a daemon is a Kez machine itself.
        ['whose daemon is Kez', [machine('m', { metadata: { cliAvailability: { ...found, kez: true } } })], ['kez']],
    ])('%s', (_, machines, keys) => {
        // In the row where Kez is there beside a daemon that found only Kez, the marker on `k`
        // settles which machine is Kez, and `m` stays the command-line machine. In the last row
        // nothing is marked, so `m` itself is taken for Kez and no command-line machine is left to
        // offer another harness.
        expect(listMachineChoiceAvailableAgents(choiceOf(...machines))).toEqual(keys);
    });

    it.each([
        ['kez', [machine('m')], 'claude'],
        ['kez', [machine('m'), kez], 'kez'],
        ['gemini', [machine('m')], 'gemini'],
        ['gemini', [machine('m', { metadata: { cliAvailability: { ...found, gemini: true, codex: true } } })], 'codex'],
        ['codex', [machine('m', { metadata: { cliAvailability: found } })], 'codex'],
    ])('for %s on %# it starts %s', (wanted, machines, started) => {
        // In the last row the map offers nothing at all. There is no first available harness to
        // fall back on, so the wanted one is returned unchanged.
        expect(resolveChoiceAgent(choiceOf(...machines), wanted)).toBe(started);
    });
});

it.each([
    ['kez', 'both online', true, true, false, 'm'],
    ['kez', 'the daemon offline', false, true, true, 'k'],
    ['kez', 'the daemon offline, Kez without worktrees', false, true, false, undefined],
    ['claude', 'both online', true, true, true, 'm'],
    ['claude', 'the daemon offline', false, true, true, undefined],
])('a new worktree for %s with %s', (key, _, daemonIsOnline, kezIsOnline, supportsWorktrees, id) => {
    const choice = choiceOf(
        machine('m', { active: daemonIsOnline }),
        kezMachine('k', { active: kezIsOnline, ...joinedTo('m') }),
    );
    // An online daemon makes the worktree for Kez even when `supportsWorktrees` is false, since
    // that flag is read only after the daemon has been ruled out. Kez never steps in for `claude`:
    // with the daemon offline the result is null, and `?.id` turns it into undefined.
    expect(resolveWorktreeCreationMachine(choice, key, supportsWorktrees)?.id).toBe(id);
});
