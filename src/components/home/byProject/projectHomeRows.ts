/*
 * Turns the session list's data into one flat, ordered list of rows for the home. collectSections
 * gathers bots and projects by machine and sorts the machines, with projectRows expanding each
 * project into its own row, its visible worktrees and perhaps a toggle. buildProjectHomeRows then
 * adds the headings and walks the same data again for the archive. Nothing is kept between calls:
 * which projects are expanded comes in as an option, so a toggle takes effect by building the rows
 * anew. projectHomeRowKey derives a key for each row from its type and content.
 */
import type { SessionState } from '@/sync/sessions/sessionState';
import type { SessionProjectGroup } from '@/sync/storage/sessionList/projectGroups';
import {
    type ActivityFlags,
    activityState,
    type ProjectWorktree,
    toWorktree,
} from '@/sync/storage/sessionList/projectWorktrees';
import {
    buildSessionProjectDisplayGroups,
    headingOf,
    type NamedMachine,
} from '@/sync/storage/sessionList/sessionDisplayGroups';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';

/** How many worktrees a project shows until it is asked for all. */
export const WORKTREE_PREVIEW_COUNT = 3;

/** A project's row. Its activity flags describe only the main folder, since each worktree has its own. */
export interface ProjectHomeEntry extends ActivityFlags {
    id: string;
    name: string;
    /** The session that a press opens. Null if all sessions are in worktrees. */
    session: SessionRowData | null;
    /** The session whose project picture is shown. */
    avatarSession: SessionRowData | null;
    /**
     * Counts hidden worktrees too, but not the main folder. ProjectRow starts the connecting line
     * only if it is above zero.
     */
    worktreeCount: number;
}

/** The row that shows and hides further worktrees. Its flags describe the worktrees that are hidden. */
export interface WorktreeToggle {
    projectId: string;
    worktreeCount: number;
    expanded: boolean;
    unread: boolean;
    blocked: SessionState | null;
}

export type ProjectHomeRow =
    | { type: 'machine'; machineId: string | null; machineName: string }
    | { type: 'section'; id: string; label: string }
    | { type: 'bot'; session: SessionRowData }
    | { type: 'project'; project: ProjectHomeEntry }
    /** The last worktree ends the line that connects the worktrees to their project. */
    | { type: 'worktree'; worktree: ProjectWorktree; last: boolean }
    | { type: 'worktreeToggle'; toggle: WorktreeToggle }
    | { type: 'archiveToggle'; hidden: boolean }
    | { type: 'archiveHeader'; title: string; position: number }
    | { type: 'archived'; session: SessionRowData };

interface Options {
    data: readonly SessionListViewItem[];
    machines: readonly NamedMachine[];
    unknownMachineText: string;
    /** By project id. */
    expanded: Readonly<Record<string, boolean>>;
    labels: { bots: string; projects: string };
    /**
     * These two only decide whether the archive's toggle is there and what it says. Archived
     * sessions are listed whenever data contains them, so hiding them means passing data without
     * them.
     */
    hasArchivedSessions?: boolean;
    archiveHidden?: boolean;
}

/**
 * Filled step by step while the data is read. The projects are already finished rows here, in the
 * order in which their groups arrive, and only the sections themselves are sorted.
 */
interface MachineSection {
    machineId: string | null;
    name: string;
    isAwakeKez: boolean;
    bots: SessionRowData[];
    projects: ProjectHomeRow[];
    latestActivity: number;
}

/**
 * Lower comes first: an active kez machine is 0, other computers are 1, and sessions without a
 * machine are 2, however recent they are.
 */
const machineRank = ({ machineId, isAwakeKez }: MachineSection) => (machineId === null ? 2 : isAwakeKez ? 0 : 1);

/**
 * A difference of 0 is falsy and passes on to the next criterion. With equal ranks, activity 50
 * against 5 gives a negative result and puts 50 first; the name decides only when activity is
 * equal too.
 */
function compareMachineSections(first: MachineSection, second: MachineSection): number {
    return (
        machineRank(first) - machineRank(second) ||
        second.latestActivity - first.latestActivity ||
        first.name.localeCompare(second.name)
    );
}

function collectSections({ data, machines, unknownMachineText, expanded }: Options): MachineSection[] {
    const known = new Map(machines.map((machine) => [machine.id, machine]));
    const sections = new Map<string | null, MachineSection>();
    // Finds or creates the section of a machine. The heading is worked out once, from the first
    // row that asks for it, and later rows of the same machine join that section unchanged.
    const sectionOf = (machineId: string | null, row: Pick<SessionRowData, 'machineName'>): MachineSection => {
        const existing = sections.get(machineId);
        if (existing) return existing;
        // An id that is not among the machines leaves this undefined. The section is still made,
        // but it cannot count as an awake kez.
        const machine = machineId === null ? undefined : known.get(machineId);
        const section = {
            machineId,
            name: headingOf(machineId, machine?.metadata, [row], unknownMachineText),
            isAwakeKez: machine?.active === true && machine.metadata?.machineKind === 'kez',
            bots: [],
            projects: [],
            latestActivity: 0,
        };
        sections.set(machineId, section);
        return section;
    };
    const raiseActivity = (section: MachineSection, { lastActivityAt }: SessionRowData) => {
        section.latestActivity = Math.max(section.latestActivity, lastActivityAt);
    };

    // Bots are read before projects, so a machine that has both takes its heading from a bot's
    // row.
    for (const session of data.flatMap((item) => (item.type === 'bots' ? item.sessions : []))) {
        // An empty id becomes null as well, so these bots share the one section for an unknown
        // machine.
        const section = sectionOf(session.machineId || null, session);
        section.bots.push(session);
        raiseActivity(section, session);
    }
    for (const group of buildSessionProjectDisplayGroups(data, machines, unknownMachineText)) {
        const { machineId, projects } = group;
        const section = sectionOf(machineId, group);
        for (const { project } of projects) {
            // A project without an entry in the record counts as collapsed.
            section.projects.push(...projectRows(project, expanded[project.id] === true));
            // Goes through all workspaces and not just the rows above, so activity in a hidden
            // worktree also moves its computer up.
            for (const { sessions } of project.workspaces) {
                for (const session of sessions) raiseActivity(section, session);
            }
        }
    }
    return [...sections.values()].sort(compareMachineSections);
}

function projectRows(project: SessionProjectGroup<SessionRowData>, expanded: boolean): ProjectHomeRow[] {
    // toWorktree can give nothing for a workspace. A project left without places gets no row at
    // all.
    const places = project.workspaces.map((workspace) => toWorktree(project, workspace)).filter((place) => !!place);
    if (places.length === 0) return [];
    // Stays undefined if everything runs in worktrees; the filter below then keeps all places.
    const main = places.find(({ workspaceId }) => workspaceId === '');
    const worktrees = places.filter((place) => place !== main);
    const shown = expanded ? worktrees : worktrees.slice(0, WORKTREE_PREVIEW_COUNT);
    const hasToggle = worktrees.length > WORKTREE_PREVIEW_COUNT;
    // With four worktrees, the collapsed project shows three and slice(3) leaves the fourth for
    // the flags. Expanded, slice(4) leaves none, so the toggle has nothing to report.
    const { unread, blocked } = activityState(worktrees.slice(shown.length).flatMap(({ tabs }) => tabs));
    // Only the picture falls back to the first worktree. The session stays null, so that a press
    // on the project does not open a worktree.
    const entry: ProjectHomeEntry = {
        id: project.id,
        name: project.name,
        session: main?.session ?? null,
        avatarSession: (main ?? worktrees[0])?.session ?? null,
        worktreeCount: worktrees.length,
        ...activityState(main?.tabs ?? []),
    };
    return [
        { type: 'project', project: entry },
        ...shown.map((worktree, index): ProjectHomeRow => {
            // Of three worktrees, the one at index 2 ends the line. With four there is a toggle,
            // which ends it instead, whether expanded or not.
            return { type: 'worktree', worktree, last: !hasToggle && index === shown.length - 1 };
        }),
        ...(hasToggle
            ? [
                  {
                      type: 'worktreeToggle' as const,
                      toggle: {
                          projectId: project.id,
                          worktreeCount: worktrees.length,
                          expanded,
                          unread,
                          blocked,
                      },
                  },
              ]
            : []),
    ];
}

/** The home by computer, then by project with its worktrees, then the archive by day. */
export function buildProjectHomeRows(options: Options): ProjectHomeRow[] {
    const { data, labels, hasArchivedSessions = false, archiveHidden = true } = options;
    const rows: ProjectHomeRow[] = [];
    for (const { machineId, name, bots, projects } of collectSections(options)) {
        // A section can be created for a project that then gives no rows; its heading would stand
        // over nothing.
        if (bots.length === 0 && projects.length === 0) continue;
        const place = machineId ?? 'unknown';
        rows.push({ type: 'machine', machineId, machineName: name });
        if (bots.length > 0) rows.push({ type: 'section', id: `bots:${place}`, label: labels.bots });
        for (const session of bots) rows.push({ type: 'bot', session });
        if (projects.length > 0) rows.push({ type: 'section', id: `projects:${place}`, label: labels.projects });
        rows.push(...projects);
    }
    if (hasArchivedSessions) rows.push({ type: 'archiveToggle', hidden: archiveHidden });

    // Holds a heading that has been read but not yet written. It is written only when a session
    // follows: for the headers "Nobody" and "Today" and then two sessions, "Today" replaces
    // "Nobody" and appears once, before the first session.
    let day: string | null = null;
    // Several days may be called "Today": times from a clock that is ahead count as today, too. The position tells them
    // apart.
    let position = 0;
    for (const item of data) {
        if (item.type === 'header') day = item.title;
        // Bots and projects are skipped here, because collectSections has already placed them.
        if (item.type !== 'session') continue;
        // The position rises only for headings that are written, so two days called "Today" get
        // the keys archive-header-0-Today and archive-header-1-Today.
        if (day !== null) rows.push({ type: 'archiveHeader', title: day, position: position++ });
        day = null;
        rows.push({ type: 'archived', session: item.session });
    }
    return rows;
}

/**
 * The type in front keeps rows apart that share an id, such as a bot and an archived session.
 */
export function projectHomeRowKey(row: ProjectHomeRow): string {
    switch (row.type) {
        case 'machine':
            return `machine-${row.machineId ?? 'unknown'}`;
        case 'section':
            return `section-${row.id}`;
        case 'bot':
        case 'archived':
            return `${row.type}-${row.session.id}`;
        case 'project':
            return `project-${row.project.id}`;
        case 'worktree':
            return `worktree-${row.worktree.id}`;
        case 'worktreeToggle':
            return `worktree-toggle-${row.toggle.projectId}`;
        case 'archiveToggle':
            return 'archive-toggle';
        case 'archiveHeader':
            return `archive-header-${row.position}-${row.title}`;
    }
}
