/*
 * Checks buildProjectHomeRows by turning its rows into short lines of text and comparing the whole
 * list in order. The build helper supplies default options and read makes the lines, so a test
 * states only its data and what it changes. The tests cover the order of computers, the preview of
 * worktrees with the flags on its toggle, and the archive at the end.
 */
import { expect, it } from 'vitest';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { sampleMachine, sampleRow } from '@/sync/storage/testing/sampleRecords';
import { sampleProject } from '../testing/sampleRows';
import { buildProjectHomeRows, type ProjectHomeRow } from './projectHomeRows';

const machine = (id: string, metadata: Record<string, unknown> = {}, active = true) => ({
    id,
    active,
    metadata: { ...sampleMachine().metadata!, ...metadata },
});
/**
 * Activity is a required argument because the order of computers depends on it.
 */
const at = (id: string, lastActivityAt: number, fields: Partial<SessionRowData> = {}) =>
    sampleRow(id, { lastActivityAt, ...fields });

/**
 * Shared by project, worktree and toggle rows. The toggle has no working flag, hence the optional
 * field. The order is fixed as unread, blocked, working, so expected lines must follow it.
 */
const flags = (of: { unread: boolean; blocked: unknown; working?: boolean }) =>
    `${of.unread ? ' unread' : ''}${of.blocked ? ' blocked' : ''}${of.working ? ' working' : ''}`;

/** The list as a person reads it from top to bottom. */
function readOne(row: ProjectHomeRow): string {
    // There is no default case: under strict null checks, a new row type without a line here fails
    // to compile instead of being read as undefined.
    switch (row.type) {
        case 'machine':
            return `== ${row.machineName}`;
        case 'section':
            return `${row.id} ${row.label}`;
        case 'project':
            return `${row.project.name} opens ${row.project.session?.id}${flags(row.project)}`;
        case 'worktree':
            return `${row.last ? '└' : '├'} ${row.worktree.workspaceName}${flags(row.worktree)}`;
        case 'worktreeToggle':
            return `└ ${row.toggle.expanded ? 'fewer' : `all ${row.toggle.worktreeCount}`}${flags(row.toggle)}`;
        case 'archiveToggle':
            return row.hidden ? 'show archived' : 'hide archived';
        case 'archiveHeader':
            return `-- ${row.title}`;
        case 'bot':
        case 'archived':
            return `${row.type} ${row.session.id}`;
    }
}

const read = (list: readonly ProjectHomeRow[]) => list.map(readOne);

/**
 * Options in more replace the defaults whole. A test that passes machines therefore has to list
 * both computers again.
 */
const build = (data: SessionListViewItem[], more: Partial<Parameters<typeof buildProjectHomeRows>[0]> = {}) =>
    read(
        buildProjectHomeRows({
            data,
            machines: [machine('m1', { displayName: 'Desk' }), machine('k', { machineKind: 'kez', host: 'kez-host' })],
            unknownMachineText: 'unknown',
            expanded: {},
            labels: { bots: 'Bots', projects: 'Projects' },
            ...more,
        }),
    );

it('computers by what runs there and by activity, each with its bots and its projects', () => {
    // The activity numbers work against the ranks: b1 has the lowest but sits on the active kez
    // machine, and b2 has the highest but no machine.
    const bots = [at('b1', 1, { machineId: 'k' }), at('b2', 99, { machineId: null })];
    const data = [
        { type: 'bots' as const, sessions: bots },
        sampleProject('web', { '': [at('w', 5)] }),
        sampleProject('app', { '': [at('a', 4)] }),
        sampleProject('old', { '': [at('o', 50)] }, { machineId: 'gone' }),
        sampleProject('empty', { '': [] }, { machineId: 'idle' }),
    ];
    // The kez machine leads with activity 1 and the unknown one ends with 99, since rank counts
    // before activity. Between the two ordinary computers, 50 comes before 5. The project without
    // sessions leaves no heading for its computer, and a machine that is not in the list still
    // gets a name.
    expect(build(data)).toEqual([
        ...['== kez-host', 'bots:k Bots', 'bot b1'],
        ...['== desk', 'projects:gone Projects', 'old opens o'],
        ...['== Desk', 'projects:m1 Projects', 'app opens a', 'web opens w'],
        ...['== <unknown>', 'bots:unknown Bots', 'bot b2'],
    ]);
    // Once inactive, the kez machine loses its rank and is sorted by activity like the others: 50,
    // 5, then 1.
    const machines = [machine('m1', { displayName: 'Desk' }), machine('k', { machineKind: 'kez' }, false)];
    expect(build(data, { machines }).filter((row) => row.startsWith('=='))).toEqual([
        ...['== desk', '== Desk', '== desk', '== <unknown>'],
    ]);
});

it('a project shows three worktrees, and says what the others ask for', () => {
    const blocked = { state: 'permission_required' } as const;
    const trees = {
        '': [at('main', 1, { hasUnread: true })],
        t1: [at('1', 1, { state: 'thinking' })],
        t2: [at('2', 1)],
        t3: [at('3', 1)],
    };
    // The fourth worktree has two sessions, and only the second is blocked, so the toggle must
    // look at all tabs and not just at the session that a press opens.
    const more = { ...trees, t4: [at('4', 1), at('5', 1, blocked)] };
    // Drops the headings of the computer and the section and the project's own row, which leaves
    // the worktrees and the toggle.
    const afterHeadings = (rows: string[]) => rows.slice(3);
    const shown = ['├ t1 name working', '├ t2 name'];
    // Exactly three worktrees fit the preview, so there is no toggle and the third one ends the
    // line.
    expect(afterHeadings(build([sampleProject('app', trees)]))).toEqual([...shown, '└ t3 name']);
    expect(afterHeadings(build([sampleProject('app', more)]))).toEqual([...shown, '├ t3 name', '└ all 4 blocked']);
    // When expanded, the blocked flag moves from the toggle to the row of t4, as nothing is hidden
    // any more.
    expect(afterHeadings(build([sampleProject('app', more)], { expanded: { app: true } }))).toEqual([
        ...shown,
        ...['├ t3 name', '├ t4 name blocked', '└ fewer'],
    ]);
    // The project's row takes unread from its main folder, but not working from t1 or blocked from
    // t4.
    expect(build([sampleProject('app', more)])[2]).toBe('app opens main unread');
    // Without a session in the main folder there is nothing to open, and t1's work still shows
    // only in its own row.
    expect(build([sampleProject('app', { t1: trees.t1 })]).slice(2)).toEqual([
        'app opens undefined',
        '└ t1 name working',
    ]);
});

it('the archive stands at the end, and its toggle even without it', () => {
    // "Nobody" has no session before the next header, so its heading must not appear.
    const data: SessionListViewItem[] = [
        { type: 'header', title: 'Nobody' },
        { type: 'header', title: 'Today' },
        { type: 'session', session: at('x', 1) },
        { type: 'session', session: at('y', 1) },
    ];
    // The toggle depends on the option alone, not on archived sessions being in the data.
    expect(build([], { hasArchivedSessions: true })).toEqual(['show archived']);
    expect(build(data, { hasArchivedSessions: true, archiveHidden: false })).toEqual([
        ...['hide archived', '-- Today', 'archived x', 'archived y'],
    ]);
});
