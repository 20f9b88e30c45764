/*
 * Checks the home list, the flat list, the day titles and single rows. Most list tests turn
 * session records into items and then into short strings, so that an expectation shows order and
 * headings at once. Others compare object identity, because unchanged rows and groups must survive
 * a rebuild as the same objects. The clock is faked, since day headings and the age of a sleeping
 * computer depend on the current time.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import type { Machine, Session } from '../../records';
import { indexSessionsById } from '../sessionIndex';
import { sampleKezMetadata, sampleMachine, sampleMetadata, sampleSession } from '../testing/sampleRecords';
import {
    buildSessionListViewData,
    buildSessionsData,
    relativeDayTitle,
    type SessionListViewItem,
} from './sessionListViewData';
import { buildSessionRowData } from './sessionRowData';
import { withoutArchived } from './visibleSessionList';

const NONE: ReadonlySet<string> = new Set();
/**
 * No computers are passed, so a stopped session of the command line has no machine record to be
 * asleep with and goes to the archive.
 */
const build = (sessions: Session[], previous: SessionListViewItem[] | null = null, archiving = NONE) =>
    buildSessionListViewData(indexSessionsById(sessions), NONE, {}, archiving, {}, previous);

/** The list as a person reads it from top to bottom. */
function read(items: readonly SessionListViewItem[]): string[] {
    return items.flatMap((item) => {
        if (item.type === 'bots') return [`bots: ${item.sessions.map(({ id }) => id).join(' ')}`];
        if (item.type === 'projects-header') return [`== ${item.source}`];
        if (item.type === 'header') return [`-- ${item.title}`];
        if (item.type === 'session') return [item.session.id];
        const { name, workspaces } = item.project;
        return [`${name}: ${workspaces.flatMap(({ sessions }) => sessions.map(({ id }) => id)).join(' ')}`];
    });
}

const plain = (id: string, createdAt: number, fields: Partial<Session> = {}) =>
    sampleSession({ id, createdAt, ...fields });
const kez = (id: string, createdAt: number, metadata: Partial<Metadata> = {}, fields: Partial<Session> = {}) =>
    sampleSession({ id, createdAt, metadata: sampleKezMetadata(metadata), ...fields });
/**
 * `orderKey` doubles as id and name; the bots are sorted by computer first, then by this key.
 */
const bot = (orderKey: string) => ({ id: orderKey, name: orderKey, username: orderKey, workspaceId: 'w', orderKey });

// Months count from 0, so this is 10 March 2026 at 15:00 local time. Local dates keep the day
// headings the same in whatever time zone the tests run.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 10, 15) }));
afterEach(() => void vi.useRealTimers());

describe('the home list', () => {
    // The archive is decided before the bots, so `kez-archived` lands there although it has a bot.
    // `archiving` counts as archived while it still runs, and the side chat appears nowhere.
    it('puts every session into its place', () => {
        const today = Date.now();
        const project = { id: 'p1', kind: 'git', name: 'Engine' };
        const items = build(
            [
                plain('stopped', today - 1000, { active: false }),
                plain('old', 1, { metadata: sampleMetadata({ path: '/home/ada/api' }) }),
                plain('new', 2),
                kez('kez-stopped', 9, {}, { active: false }),
                kez('kez-active', 3),
                kez('kez-project', 1, { project }),
                kez('kez-archived', today, { lifecycleState: 'archived', bot: bot('c') }),
                kez('bot-b', 1, { bot: bot('b') }),
                kez('bot-B', 1, { bot: bot('B') }),
                kez('bot-0', 1, { bot: bot('x'), machineId: 'm0' }),
                kez('side', 1, { isSideChat: true }),
                plain('archiving', new Date(2026, 2, 9, 23).getTime()),
                plain('future', today + 86_400_000, { active: false }),
            ],
            null,
            new Set(['archiving']),
        );
        // `bot-0` leads despite its key `x`, because `m0` sorts before the other computer. `B`
        // precedes `b` since keys compare by character code, not by locale. "Today" appears twice:
        // `future` lies on the next day, which gets the same title, but a heading is added
        // whenever the calendar day changes.
        expect(read(items)).toEqual([
            'bots: bot-0 bot-B bot-b',
            '== kez',
            'Engine: kez-project',
            'app: kez-active kez-stopped',
            '== jorvi',
            'app: new',
            'api: old',
            '-- Today',
            'future',
            '-- Today',
            'kez-archived',
            'stopped',
            '-- Yesterday',
            'archiving',
        ]);
        expect(build([])).toEqual([]);
    });

    // A session counts as asleep with its computer if their last signs of life lie close together:
    // five minutes before or after still qualifies, six minutes before does not. The remaining
    // cases fail for other reasons: put away by its own state, a computer that is awake, one with
    // no record, or archiving in progress.
    it('leaves a session that went with its computer where it ran', () => {
        const MINUTE = 60_000;
        const went = Date.now();
        const machines = {
            m1: sampleMachine({ active: false, activeAt: went }),
            awake: sampleMachine({ id: 'awake', activeAt: went }),
        };
        const at = (id: string, minutes: number, metadata: Partial<Metadata> = {}) =>
            plain(id, went, { active: false, activeAt: went + minutes * MINUTE, metadata: sampleMetadata(metadata) });
        const sessions = [
            at('before', -5),
            at('after', 5),
            at('ended', -6),
            at('put-away', 0, { lifecycleState: 'archived' }),
            at('ended-awake', 0, { machineId: 'awake' }),
            at('removed', 0, { machineId: 'gone' }),
            at('archiving', 0),
        ];
        const items = buildSessionListViewData(indexSessionsById(sessions), NONE, machines, new Set(['archiving']));
        expect(read(items)).toEqual([
            '== jorvi',
            'app: before after',
            '-- Today',
            ...['ended', 'put-away', 'ended-awake', 'removed', 'archiving'],
        ]);
        // The day heading goes along with the archived rows.
        expect(read(withoutArchived(items))).toEqual(['== jorvi', 'app: before after']);
    });

    it('puts the sessions of a computer that has been away for 30 days into the archive', () => {
        const away = { active: false, activeAt: Date.now() };
        const sessions = indexSessionsById([plain('asleep', 0, away), kez('kez', 0, {}, away)]);
        const machines = { m1: sampleMachine(away) };
        const readAfter = (days: number) => {
            // The extra millisecond moves the clock past the full number of days, so the result
            // does not hinge on how the exact boundary is treated.
            vi.setSystemTime(away.activeAt + days * 86_400_000 + 1);
            return read(withoutArchived(buildSessionListViewData(sessions, NONE, machines, NONE)));
        };
        expect(readAfter(29)).toEqual(['== kez', 'app: kez', '== jorvi', 'app: asleep']);
        // The Kez session stays because the age of its computer is not consulted. For the other,
        // the same session record must yield a new row, as `archived` is among the values that a
        // remembered row is checked against.
        expect(readAfter(30)).toEqual(['== kez', 'app: kez']);
    });

    it('keeps every row, group and heading that says the same', () => {
        const other = plain('other', 1, { metadata: sampleMetadata({ path: '/home/ada/api' }) });
        const archived = plain('archived', 1, { active: false });
        const before = build([plain('a', 1), plain('b', 2), other, archived]);
        // Fresh record objects bypass the rows remembered by record, so equality with the previous
        // rows has to do the work. A new `activeAt` does not reach the row of an active session;
        // hence even the list itself is the earlier one.
        expect(build([plain('a', 1, { activeAt: 7 }), plain('b', 2), { ...other }, { ...archived }], before)).toBe(
            before,
        );

        const after = build([plain('a', 1, { thinking: true }), plain('b', 2), { ...other }, { ...archived }], before);
        // The items are the source heading, `app`, `api`, the day heading and the archived row.
        // Only `app` contains the session that began thinking.
        expect(after.map((item, index) => item === before[index])).toEqual([true, false, true, true, true]);
        const rowsOf = (items: SessionListViewItem[]) =>
            items
                .flatMap((item) => (item.type === 'project' ? item.project.workspaces : []))
                .flatMap((it) => it.sessions);
        // `b` comes first as the later of the two. Its row stays the same object even though the
        // group around it was replaced.
        const [b, a] = rowsOf(after);
        expect(b).toBe(rowsOf(before)[0]);
        expect(a).toMatchObject({ id: 'a', state: 'thinking' });
    });
});

// `b` is more recent than `a`, yet follows it: activity orders the sessions only within each part.
// A part without sessions gets no heading.
it('the flat list separates the active sessions from the others', () => {
    const sessions = [
        plain('a', 1),
        plain('b', 2, { active: false }),
        plain('c', 3),
        kez('side', 4, { isSideChat: true }),
    ];
    const [a, b, c] = sessions;
    expect(buildSessionsData(indexSessionsById(sessions))).toEqual(['online', c, a, 'offline', b]);
    expect(buildSessionsData({})).toEqual([]);
});

// Calendar days count, not hours: 23:59 yesterday is only about 15 hours ago. From midnight on 7
// March to midnight on 10 March is 72 hours, or 71 where the clocks go forward in between, and
// rounding gives 3 either way. Later dates give a negative count and read as today.
it.each([
    [new Date(2026, 2, 10, 0), 'Today'],
    [new Date(2026, 2, 9, 23, 59), 'Yesterday'],
    [new Date(2026, 2, 7, 0), '3 days ago'],
    [new Date(2026, 2, 12), 'Today'],
])('%s is "%s"', (date, title) => expect(relativeDayTitle(date.getTime())).toBe(title));

describe('a row', () => {
    // `s1` is in the unread set, while the archiving set stays empty.
    const row = (session: Session, machines: Record<string, Machine> = {}) =>
        buildSessionRowData(session, NONE, new Set(['s1']), machines);

    it('sums up what runs in a Kez session', () => {
        const activity = {
            subagents: { running: 2, queued: 1, total: 3 },
            workflows: { running: 0, total: 0 },
            processes: { running: 0 },
            tasks: { pending: 0, inProgress: 3, completed: 0, total: 3 },
        };
        // Queued subagents follow the running ones after a plus sign, and kinds with a count of
        // zero are left out.
        expect(row(kez('s1', 1, { activity }))).toMatchObject({
            activitySummary: '2+1 subagents · 3 tasks',
            hasUnread: true,
            gitCountsExact: true,
            gitChangedFiles: null,
        });
    });

    // A time in the row of an active session would change with each sign of life and force the row
    // to be drawn again.
    it('tells the last sign of life only of a session that is not active', () => {
        expect(row(plain('s1', 1))).not.toHaveProperty('activeAt');
        // `archived` is judged here without regard to a sleeping computer; the home list
        // overwrites it with its own decision.
        expect(row(plain('s1', 1, { active: false, activeAt: 7, presence: 7 }))).toMatchObject({
            activeAt: 7,
            state: 'disconnected',
            archived: true,
        });
    });

    it('names the computer as the user does', () => {
        const offline = sampleMachine({ active: false, metadata: null });
        // With no machine record the name can only come from the session itself, and the computer
        // is not reported as offline. A record without metadata leaves that name in place but does
        // tell that the computer is offline.
        expect(row(plain('s1', 1))).toMatchObject({ machineName: 'desk', machineOffline: false });
        expect(row(plain('s1', 1), { m1: offline })).toMatchObject({ machineName: 'desk', machineOffline: true });
    });

    it('counts the todos', () => {
        const todos = [
            { content: 'a', status: 'completed' as const },
            { content: 'b', status: 'pending' as const },
        ];
        expect(row(plain('s1', 1, { todos }))).toMatchObject({ completedTodosCount: 1, totalTodosCount: 2 });
    });
});
