import { t } from '@/text/t';
import { keepEntries } from '@/utils/values/keepEntries';
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { memoizeLast } from '@/utils/values/memoizeLast';
import { ownEntry } from '@/utils/values/ownEntry';
import { isKezMetadata } from '../../agents/kezMetadata';
import type { Machine, Project, Session } from '../../records';
import { getSessionActivityAt } from '../../sessions/lastSeen';
import { getSessionProjectId } from '../../sessions/sessionPicture';
import { isAsleep, isMachineGone, isSessionActive } from '../../sessions/sessionState';
import {
    buildPathProjectGroups,
    buildProjectGroups,
    isProjectSession,
    type SessionProjectGroup,
} from './projectGroups';
import { buildSessionRowData, isSessionArchived, type SessionRowData } from './sessionRowData';

/** "kez" marks sessions of the Kez harness, "jorvi" those of the command line's harnesses. */
export type SessionListSource = 'kez' | 'jorvi';

export type SessionListViewItem =
    | { type: 'bots'; sessions: SessionRowData[] }
    | { type: 'projects-header'; source: SessionListSource }
    | { type: 'project'; source: SessionListSource; project: SessionProjectGroup<SessionRowData> }
    /** The heading of a day in the archive. */
    | { type: 'header'; title: string }
    | { type: 'session'; session: SessionRowData };

/** The sessions, with the headings "online" and "offline" among them. */
export type SessionsData = ('online' | 'offline' | Session)[];

const DAY_MS = 86_400_000;

function startOfDay(time: number): number {
    return new Date(time).setHours(0, 0, 0, 0);
}

export function relativeDayTitle(time: number): string {
    // Rounded, because a day on which the clocks change has 23 or 25 hours.
    const days = Math.round((startOfDay(Date.now()) - startOfDay(time)) / DAY_MS);
    if (days <= 0) return t('sessionHistory.today');
    return days === 1 ? t('sessionHistory.yesterday') : t('sessionHistory.daysAgo', { count: days });
}

/**
 * All sessions but side chats, the latest activity first. Sessions of the same time keep their order. Both lists below
 * are built from this one.
 */
const listByActivity = memoizeLast((sessions: Readonly<Record<string, Session>>): readonly Session[] =>
    Object.values(sessions)
        .filter((session) => !session.metadata?.isSideChat)
        .map((session) => ({ session, at: getSessionActivityAt(session) }))
        .sort((first, second) => second.at - first.at)
        .map(({ session }) => session),
);

function activeFirst(sessions: readonly Session[]): Session[] {
    return [...sessions.filter(isSessionActive), ...sessions.filter((session) => !isSessionActive(session))];
}

export function buildSessionsData(sessions: Readonly<Record<string, Session>>): SessionsData {
    const shown = listByActivity(sessions);
    const online = shown.filter(isSessionActive);
    const offline = shown.filter((session) => !isSessionActive(session));
    return [
        ...(online.length > 0 ? (['online', ...online] as const) : []),
        ...(offline.length > 0 ? (['offline', ...offline] as const) : []),
    ];
}

function compareBots(first: Session, second: Session): number {
    const [left, right] = [first.metadata, second.metadata];
    const [leftKey, rightKey] = [left?.bot?.orderKey ?? '', right?.bot?.orderKey ?? ''];
    return (
        (left?.machineId ?? '').localeCompare(right?.machineId ?? '') ||
        (leftKey < rightKey ? -1 : leftKey > rightKey ? 1 : 0) ||
        first.id.localeCompare(second.id)
    );
}

/**
 * Whether the home list shows the session in the archive. One that went to sleep with its computer stays in its project:
 * users look for the sessions of a closed laptop where they were. Those of a laptop that was replaced would stay for
 * ever. Kez sessions say themselves whether they are archived.
 */
function isInArchive(
    session: Session,
    machines: Readonly<Record<string, Machine>>,
    archivingSessionIds: ReadonlySet<string>,
): boolean {
    const { id, metadata } = session;
    if (!isSessionArchived(session, archivingSessionIds)) return false;
    if (archivingSessionIds.has(id) || isKezMetadata(metadata)) return true;
    const machine = ownEntry(machines, metadata?.machineId ?? '');
    return !machine || isMachineGone(machine) || !isAsleep(session, machine);
}

/**
 * The home list: bots, the projects of both kinds of sessions, then the archive by day. Rows, groups and headings that
 * have not changed since the previous list stay the same objects, so that only the changed ones draw again.
 */
export function buildSessionListViewData(
    sessions: Readonly<Record<string, Session>>,
    unreadSessionIds: ReadonlySet<string>,
    machines: Readonly<Record<string, Machine>>,
    archivingSessionIds: ReadonlySet<string>,
    projects: Readonly<Record<string, Project>> = {},
    previous: SessionListViewItem[] | null = null,
): SessionListViewItem[] {
    const archive: Session[] = [];
    const bots: Session[] = [];
    const commandLine: Session[] = [];
    const kezProjects: Session[] = [];
    const kezFolders: Session[] = [];
    for (const session of listByActivity(sessions)) {
        if (isInArchive(session, machines, archivingSessionIds)) archive.push(session);
        else if (session.metadata?.bot) bots.push(session);
        else if (!isKezMetadata(session.metadata)) commandLine.push(session);
        else if (isProjectSession(session)) kezProjects.push(session);
        else kezFolders.push(session);
    }

    const buildRow = createRowBuilder(unreadSessionIds, machines, archivingSessionIds, projects, previous);
    const items: SessionListViewItem[] = [];

    if (bots.length > 0) items.push({ type: 'bots', sessions: bots.sort(compareBots).map(buildRow) });

    const addGroups = (source: SessionListSource, groups: SessionProjectGroup<SessionRowData>[]) => {
        if (groups.length > 0) items.push({ type: 'projects-header', source });
        for (const project of groups) items.push({ type: 'project', source, project });
    };
    addGroups('kez', [
        ...buildProjectGroups(activeFirst(kezProjects), buildRow, isSessionActive),
        ...buildPathProjectGroups(activeFirst(kezFolders), buildRow, isSessionActive, 'kez'),
    ]);
    // All of these count as active: they are running, or went to sleep with their computer.
    addGroups(
        'jorvi',
        buildPathProjectGroups(commandLine, buildRow, () => true, 'jorvi'),
    );

    let day: number | undefined;
    for (const session of archive) {
        const activityAt = getSessionActivityAt(session);
        if (startOfDay(activityAt) !== day) {
            day = startOfDay(activityAt);
            items.push({ type: 'header', title: relativeDayTitle(activityAt) });
        }
        items.push({ type: 'session', session: buildRow(session) });
    }

    return keepEntries(previous ?? [], items, keyOf);
}

function keyOf(item: SessionListViewItem): string {
    switch (item.type) {
        case 'bots':
            return 'bots';
        case 'projects-header':
            return `projects-header ${item.source}`;
        case 'project':
            return `project ${item.source} ${item.project.id}`;
        case 'header':
            return `header ${item.title}`;
        case 'session':
            return `session ${item.session.id}`;
    }
}

/** The row that was last built from a session record, and the other values that it was built from. */
interface KnownRow {
    row: SessionRowData;
    machine: Machine | undefined;
    project: Project | undefined;
    archived: boolean;
    isUnread: boolean;
}

/** The rows by session record. A record is replaced whenever it changes, so its row stays valid. */
const knownRows = new WeakMap<Session, KnownRow>();

function createRowBuilder(
    unreadSessionIds: ReadonlySet<string>,
    machines: Readonly<Record<string, Machine>>,
    archivingSessionIds: ReadonlySet<string>,
    projects: Readonly<Record<string, Project>>,
    previous: readonly SessionListViewItem[] | null,
): (session: Session) => SessionRowData {
    let previousRows: Map<string, SessionRowData> | undefined;
    return (session) => {
        const machine = machines[session.metadata?.machineId ?? ''];
        const project = projects[getSessionProjectId(session) ?? ''];
        const archived = isInArchive(session, machines, archivingSessionIds);
        const isUnread = unreadSessionIds.has(session.id);
        const known = knownRows.get(session);
        if (
            known?.machine === machine &&
            known?.project === project &&
            known?.archived === archived &&
            known?.isUnread === isUnread
        ) {
            return known.row;
        }
        // Most changes of a session, such as a sign of life, do not change its row. Then the earlier object is used.
        previousRows ??= new Map(rowsOf(previous).map((row) => [row.id, row]));
        const built = buildSessionRowData(session, archivingSessionIds, unreadSessionIds, machines, projects);
        built.archived = archived;
        const row = keepIfEqual(previousRows.get(session.id), built);
        knownRows.set(session, { row, machine, project, archived, isUnread });
        return row;
    };
}

function rowsOf(items: readonly SessionListViewItem[] | null): SessionRowData[] {
    return (items ?? []).flatMap((item) => {
        if (item.type === 'session') return [item.session];
        if (item.type === 'bots') return item.sessions;
        return item.type === 'project' ? item.project.workspaces.flatMap(({ sessions }) => sessions) : [];
    });
}
