/*
 * Checks how project items are gathered under computer names, and how that order decides which
 * sessions get a shortcut. One shared list feeds both tests, with its projects deliberately out of
 * order. The second test therefore depends on the sorting that the first one checks.
 */
import { expect, it } from 'vitest';
import { sampleMachine, sampleRow } from '../testing/sampleRecords';
import { buildSessionProjectDisplayGroups, getSessionShortcutIdsInDisplayOrder } from './sessionDisplayGroups';
import type { SessionListViewItem } from './sessionListViewData';

/**
 * Each session gets a workspace of its own under the same id, so a project with two sessions also
 * shows that workspaces are joined in order.
 */
function project(machineId: string | null, name: string, id: string, ...sessions: string[]): SessionListViewItem {
    // A computer that was removed is still named by its sessions.
    const machineName = machineId === 'removed' ? 'old tower' : null;
    const workspaces = sessions.map((session) => ({
        id: session,
        name: null,
        sessions: [sampleRow(session, { machineName })],
    }));
    const counts = { sessionCount: sessions.length, activeCount: sessions.length };
    return { type: 'project', source: 'jorvi', project: { id, name, machineId, workspaces, ...counts } };
}

const machine = (id: string, host: string, displayName?: string) => {
    const plain = sampleMachine({ id });
    return { ...plain, metadata: plain.metadata && { ...plain.metadata, host, displayName } };
};

/**
 * These cover the steps by which a name is found: `m1` has a display name, `m2` falls back to its
 * host, and `m3` has neither, so its id stands in. The host of `m4` equals the display name of
 * `m1`, which makes a tie.
 */
const machines = [
    machine('m1', 'tower', 'Zeta'),
    machine('m2', 'anvil', ''),
    machine('m3', '', ''),
    machine('m4', 'Zeta'),
];
const items: SessionListViewItem[] = [
    { type: 'bots', sessions: [sampleRow('bot')] },
    { type: 'projects-header', source: 'jorvi' },
    project(null, 'lost', 'p0', 'lost1'),
    project('m4', 'app', 'p1', 's1'),
    project('m1', 'site', 'p3', 's2'),
    project('m1', 'site', 'p2', 's3', 's4'),
    project('m1', 'api', 'p9', 's5'),
    project('removed', 'app', 'p4', 's6'),
    project('m2', 'app', 'p5', 's7'),
    project('m3', 'app', 'p6', 's8'),
    project(null, 'also lost', 'p7', 'lost2'),
    { type: 'header', title: 'Today' },
    { type: 'session', session: sampleRow('archived') },
];

it('heads projects by their computer, the nameless ones last', () => {
    const groups = buildSessionProjectDisplayGroups(items, machines, 'unknown');
    // Within the second `Zeta`, `api` (p9) precedes both `site` projects, whose equal names leave
    // the ids to decide: p2, then p3.
    expect(groups.map((group) => [group.machineName, group.projects.map((item) => item.project.id).join(' ')])).toEqual(
        [
            ['anvil', 'p5'],
            ['m3', 'p6'],
            ['old tower', 'p4'],
            // Two computers of the same name stay in the order of the list.
            ['Zeta', 'p1'],
            ['Zeta', 'p9 p2 p3'],
            ['<unknown>', 'p7 p0'],
        ],
    );
});

it('numbers the first nine sessions as the list shows them', () => {
    const number = (list: SessionListViewItem[] | null) =>
        getSessionShortcutIdsInDisplayOrder(list, machines, 'unknown').join(' ');
    // The list holds twelve sessions. Bots come first, then projects by heading, so `lost2`,
    // `lost1` and `archived` fall beyond the ninth place.
    expect(number(items)).toBe('bot s7 s8 s6 s1 s5 s3 s4 s2');
    expect(number(items.slice(-2))).toBe('archived');
    expect(number(null)).toBe('');
});
