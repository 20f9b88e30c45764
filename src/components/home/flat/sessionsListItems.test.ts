/*
 * Checks how sessions become the items of both lists: the names of places, the order, the
 * dividers, the ends of cards and the names of computers. `readOne` shortens each item to a
 * string, so that a whole list can be compared at a glance. The tests share the fixtures `live`,
 * `archive` and `state` and override single fields of `state` by spreading it.
 */
import { describe, expect, it } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import { collectMachineChoices } from '@/sync/machines/machineChoices';
import type { Machine } from '@/sync/records';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import { sampleMachine, sampleRow } from '@/sync/storage/testing/sampleRecords';
import { sampleProject } from '../testing/sampleRows';
import { buildFlatSessionRows, toFlatSessionRow } from './flatSessionRows';
import { buildFlatListItems, buildProjectListItems, type SessionsListItem } from './sessionsListItems';

/**
 * Uses the constant of the app, so the path stays a worktree if the name of that directory
 * changes.
 */
const tree = `/home/ada/app/${WORKTREE_DIR}/calm-ocean`;

// Each case lists its title, the fields of the session and the expected project and workspace. The
// paths that end in a separator must not give an empty name. The named project and the first bot
// also have a worktree path, to show that given names win over it and that a bot ignores it.
describe('where a session works', () => {
    it.each([
        ['a folder', { path: '/home/ada/app/' }, 'app', null],
        ['a folder of Windows', { path: 'C:\\Users\\ada\\app\\' }, 'app', null],
        ['a worktree', { path: tree }, 'app', 'calm-ocean'],
        ['a named project', { path: tree, projectName: 'Shop', workspaceName: 'Till' }, 'Shop', 'Till'],
        ['nowhere', { path: null }, '', null],
        ['a bot', { botId: 'b', botUsername: 'ada', path: tree }, '@ada', null],
        ['a bot without a name', { botId: 'b', botUsername: null }, '@', null],
    ])('%s', (_, fields, projectName, workspaceName) => {
        expect(toFlatSessionRow(sampleRow('s', fields))).toMatchObject({ projectName, workspaceName });
    });

    // The path alone would give "ada", so "Home" proves that the name of the group wins. The empty
    // id of the workspace must come out as null.
    it('comes from its group while it is not archived', () => {
        const [row] = buildFlatSessionRows([sampleProject('Home', { '': [sampleRow('a', { path: '/home/ada' })] })]);
        expect([row?.projectName, row?.workspaceName]).toEqual(['Home', null]);
    });
});

/** The list as a person reads it: "|" under a row is its divider, "*" marks the open session. */
function readOne(item: SessionsListItem): string {
    switch (item.type) {
        case 'flat-session':
            // Marks that do not apply are false and get filtered out, so an open session above a
            // divider reads "c*|".
            return [item.row.session.id, item.selected && '*', !item.last && '|'].filter(Boolean).join('');
        case 'compact-session':
            // The indent sets the sessions in a project's card apart from the full-width rows.
            return `  ${item.session.id}${item.selected ? '*' : ''}${item.last ? '' : '|'}`;
        case 'card-session':
            // The brackets stand for the rounded ends: "(x" and "y)" are one card of two rows,
            // "(z)" is a card of one.
            return `${item.first ? '(' : ''}${item.session.id}${item.last ? ')' : ''}`;
        case 'archive-toggle':
            return item.hidden ? 'show archived' : 'hide archived';
        case 'header':
            return `-- ${item.title}`;
        case 'machine-header':
            return `== ${item.machineName}`;
        case 'workspace':
            return `${item.projectName}/${item.workspace.name ?? ''}`;
    }
}

const read = (list: readonly SessionsListItem[]) => list.map(readOne);

/**
 * Leaves `active` to the sample, which has to be a running session for the expected order to hold.
 */
const active = (id: string, lastActivityAt: number) => sampleRow(id, { lastActivityAt });
const idle = (id: string, lastActivityAt: number) => sampleRow(id, { lastActivityAt, active: false });
/**
 * The numbers are chosen so that each rule of the order shows. `b` has the newest activity but is
 * idle, `a` and `c` tie at 3, and the bot comes first here but is the least recent of the running
 * ones. An empty key stands for a working copy without a name.
 */
const live: SessionListViewItem[] = [
    { type: 'bots', sessions: [sampleRow('bot', { lastActivityAt: 1, botId: 'b' })] },
    { type: 'projects-header', source: 'jorvi' },
    sampleProject('app', { '': [active('a', 3), idle('b', 9)], tree: [active('c', 3)] }),
    sampleProject('site', { '': [active('d', 2)] }, { machineId: 'away' }),
    sampleProject('loose', { '': [idle('e', 1)] }, { machineId: null }),
];
/**
 * The archive arrives already divided into days, each heading followed by its sessions.
 */
const archive: SessionListViewItem[] = [
    { type: 'header', title: 'Today' },
    { type: 'session', session: idle('x', 3) },
    { type: 'session', session: idle('y', 2) },
    { type: 'header', title: 'Yesterday' },
    { type: 'session', session: idle('z', 1) },
];
const state = { computers: [], hasArchived: true, archiveHidden: false, selectedId: 'c' };

it('the flat list: running sessions by activity, then the others, then the archive', () => {
    // Running sessions come as 3, 3, 2, 1, then the idle ones as 9 and 1. `y` keeps its divider
    // although a heading follows, while `e` and `z` end their parts of the list and have none.
    expect(read(buildFlatListItems({ ...state, items: [...live, ...archive] }))).toEqual([
        ...['a|', 'c*|', 'd|', 'bot|', 'b|', 'e'],
        ...['hide archived', '-- Today', 'x|', 'y|', '-- Yesterday', 'z'],
    ]);
    // The items hold no archived session here, yet the toggle must stand at the end, because
    // `hasArchived` is still true.
    expect(read(buildFlatListItems({ ...state, items: live, archiveHidden: true })).slice(-2)).toEqual([
        'e',
        'show archived',
    ]);
    expect(read(buildFlatListItems({ ...state, items: live, hasArchived: false })).at(-1)).toBe('e');
});

it('names the computer of each session where there are several: a daemon and its Kez are one', () => {
    // Collects the computer's name from each session row. The sets below drop repeats, so a set of
    // one value means that all rows agree.
    const named = (...machines: Machine[]) => {
        const list = buildFlatListItems({ ...state, items: live, computers: collectMachineChoices(machines) });
        return list.flatMap((item) => (item.type === 'flat-session' ? [item.computerName] : []));
    };
    const machine = (id: string, metadata: object) =>
        sampleMachine({ id, metadata: { ...sampleMachine().metadata!, ...metadata } });
    const desk = machine('m1', { displayName: 'Desk' });
    const kez = machine('k1', { machineKind: 'kez', siblingMachineId: 'm1' });
    // Two records, but one choice: the second names the first as its sibling. With a single
    // computer no row names it.
    expect(new Set(named(desk, kez))).toEqual(new Set([null]));
    // The laptop makes a second choice, and now the rows do carry a name.
    expect(new Set(named(desk, kez, machine('m2', { displayName: 'Laptop' })))).toEqual(new Set(['Desk']));
});

it('the list by project: a card for each workspace under its computer', () => {
    const machines = [sampleMachine({ id: 'm1', metadata: { ...sampleMachine().metadata!, displayName: 'Desk' } })];
    const build = (items: SessionListViewItem[]) =>
        read(buildProjectListItems({ ...state, items, machines, unknownMachine: 'unknown' }));
    // Each workspace is a card of its own, so `b` has no divider although `c` belongs to the same
    // project. `b` also stays below `a` despite its newer activity. The archived sessions are
    // cards here, where the flat list has plain rows.
    expect(build([...live, ...archive])).toEqual([
        ...['-- Bots', 'bot'],
        // This session's computer is not in `machines`, so the heading is the name that the session reports.
        ...['== desk', 'site/', '  d'],
        ...['== Desk', 'app/', '  a|', '  b', 'app/tree name', '  c*'],
        ...['== <unknown>', 'loose/', '  e'],
        ...['hide archived', '-- Today', '(x', 'y)', '-- Yesterday', '(z)'],
    ]);
    // Bots alone bring no heading for a computer, and the toggle still follows them.
    expect(build([live[0]!])).toEqual(['-- Bots', 'bot', 'hide archived']);
});
