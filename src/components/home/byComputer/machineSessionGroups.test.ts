/*
 * Checks how sessions are grouped by computer, how the groups are ordered and named, and how they
 * become rows. The machines go through the real `collectMachineChoices`, so the joining of sibling
 * machines is tested along with the grouping. `summary` reduces a group to its key, name, online
 * state and session ids, which lets one comparison cover names and order together.
 */
import { describe, expect, it } from 'vitest';
import { collectMachineChoices } from '@/sync/machines/machineChoices';
import { sampleMachine, sampleRow } from '@/sync/storage/testing/sampleRecords';
import { sampleProject } from '../testing/sampleRows';
import { buildMachineHomeRows, buildMachineSessionGroups, collectMachineHomeSessions } from './machineSessionGroups';

const machine = (id: string, active: boolean, metadata: Record<string, unknown> = {}) =>
    sampleMachine({ id, active, metadata: { ...sampleMachine().metadata!, ...metadata } });
/**
 * Three machines give two computers, because the second names the first as its sibling. The spaces
 * around "Laptop" are there to be trimmed.
 */
const [desk, laptop] = collectMachineChoices([
    machine('desk', true),
    machine('desk-kez', true, { machineKind: 'kez', siblingMachineId: 'desk' }),
    machine('laptop', false, { displayName: ' Laptop ' }),
]);
/**
 * The offline laptop stands first on purpose, so that the expected order can only come from
 * sorting.
 */
const choices = [laptop!, desk!];
const row = (id: string, machineId: string | null, lastActivityAt = 0, machineName: string | null = null) =>
    sampleRow(id, { machineId, lastActivityAt, machineName });
const summary = (groups: ReturnType<typeof buildMachineSessionGroups>) =>
    groups.map(({ key, name, online, sessions }) => [key, name, online, sessions.map(({ id }) => id).join()]);

describe('sections by computer', () => {
    it('join the machines of a computer, and put last what belongs to none', () => {
        const sessions = [
            row('a', 'desk', 1),
            row('b', 'gone', 9, 'old name'),
            row('c', 'desk-kez', 5),
            row('d', 'gone', 10, ' Studio '),
            row('e', null, 11),
            row('f', 'laptop', 7),
            row('g', 'gone-kez', 4, 'Studio'),
        ];
        // The desk precedes the laptop although its newest activity is 5 against 7, since being
        // online counts first. Session "d" (10) is the newest of "gone", so its trimmed name
        // "Studio" also covers "b", and "g" joins by that name under the key of the first id.
        // Session "e" has no machine id, hence the bare key "unknown-" and the fallback name; with
        // 11 it precedes "Studio".
        expect(summary(buildMachineSessionGroups(choices, sessions, 'My computer'))).toEqual([
            ['desk', 'desk', true, 'c,a'],
            ['laptop', 'Laptop', false, 'f'],
            ['unknown-', 'My computer', null, 'e'],
            ['unknown-gone', 'Studio', null, 'd,b,g'],
        ]);
    });

    it('are there before any session is, and newer ones come first', () => {
        // A single computer without a display name gets the fallback, whereas beside the laptop
        // the same desk was named after its host.
        expect(summary(buildMachineSessionGroups([desk!], [], 'Mine'))).toEqual([['desk', 'Mine', true, '']]);
        const [other] = collectMachineChoices([machine('other', true)]);
        // The activity of 0 equals that of an empty group, so the stable sort keeps the order of
        // the choices. With 1 in the next case, "other" moves ahead.
        const groups = buildMachineSessionGroups([desk!, other!], [row('a', 'other')], 'Mine');
        expect(groups.map(({ key }) => key)).toEqual(['desk', 'other']);
        const newer = buildMachineSessionGroups([desk!, other!], [row('a', 'other', 1)], 'Mine');
        expect(newer.map(({ key }) => key)).toEqual(['other', 'desk']);
    });

    it('hold every session of the list once, wherever it stands', () => {
        const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((id) => sampleRow(id));
        // One item of each type: those with sessions give them up in order, a project workspace by
        // workspace, and the two kinds of header add nothing.
        const items = [
            { type: 'bots' as const, sessions: [a!] },
            { type: 'projects-header' as const, source: 'jorvi' as const },
            sampleProject('app', { '': [b!], tree: [c!] }),
            { type: 'header' as const, title: 'Today' },
            { type: 'session' as const, session: d! },
        ];
        expect(collectMachineHomeSessions(items)).toEqual([a, b, c, d]);
    });
});

describe('the rows of the sections', () => {
    const [a, b, c] = [row('a', 'desk', 3), row('b', 'desk', 2), row('c', 'laptop', 1)];

    it('a closed section tells how many it holds, and that one of them waits', () => {
        // The waiting session is the second of the desk, so the search has to look past the newest
        // one.
        const rows = buildMachineHomeRows(
            buildMachineSessionGroups(choices, [a, { ...b!, state: 'input_required' }, c], 'Mine'),
            new Set(['desk']),
        );
        // Three rows in all: "a" and "b" are only counted. The laptop is open, and its single
        // session is both ends of its card.
        expect(rows).toMatchObject([
            { key: 'desk', hidden: 2, attention: 'input_required' },
            { key: 'laptop', hidden: null, attention: null },
            { session: c, first: true, last: true },
        ]);
    });
});
