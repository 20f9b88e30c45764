/*
 * Checks how sessions are gathered into projects and workspaces, either by computer and path or by
 * the project that their metadata names. The helpers number the sessions by position and make all
 * but the first active, so the expected rows and counts follow from the order of the list. The
 * groups hold what toRow returns, not the sessions themselves.
 */
import { expect, it } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import type { Metadata } from '@/wire/metadata';
import type { Session } from '../../records';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '../testing/sampleRecords';
import { buildPathProjectGroups, buildProjectGroups, filterProjectGroupSessions } from './projectGroups';

const toRow = ({ id, active }: Session) => ({ id, active });
const isActive = (session: Session) => session.active;
/**
 * With four records this gives s0 to s3, of which s0 is inactive, hence an activeCount of 3 below.
 */
const sessions = (...metadata: Metadata[]) =>
    metadata.map((record, index) => sampleSession({ id: `s${index}`, active: index > 0, metadata: record }));
const at = (path: string, machineId?: string) => sampleMetadata({ path, machineId });
const row = (index: number) => ({ id: `s${index}`, active: index > 0 });

it('makes each worktree a workspace of its repository', () => {
    const tree = (name: string) => `/code/shop/${WORKTREE_DIR}/${name}`;
    // The repository itself comes third and has spaces around its path, to show that paths are
    // trimmed and that its workspace still leads.
    const list = sessions(
        at(tree('calm-river'), 'm'),
        at(tree('bold-star'), 'm'),
        at(' /code/shop ', 'm'),
        at(tree('calm-river'), 'm'),
    );
    const [group, ...others] = buildPathProjectGroups(list, toRow, isActive, 'jorvi');
    expect(others).toEqual([]);
    // The workspace with the empty id is the repository's own directory. The worktrees follow in
    // the order first seen, and s3 joins s0 because their paths are the same.
    expect(group).toStrictEqual({
        id: 'jorvi:["m","/code/shop"]',
        name: 'shop',
        machineId: 'm',
        workspaces: [
            { id: '', name: null, sessions: [row(2)] },
            { id: tree('calm-river'), name: 'calm-river', sessions: [row(0), row(3)] },
            { id: tree('bold-star'), name: 'bold-star', sessions: [row(1)] },
        ],
        sessionCount: 4,
        activeCount: 3,
    });

    // The repository's workspace held only s2, so it disappears once that is filtered out. The
    // counts are taken anew: of s0 and s1 only s1 is active.
    expect(filterProjectGroupSessions(group!, ({ id }) => id === 's0' || id === 's1')).toStrictEqual({
        ...group,
        workspaces: [
            { id: tree('calm-river'), name: 'calm-river', sessions: [row(0)] },
            { id: tree('bold-star'), name: 'bold-star', sessions: [row(1)] },
        ],
        sessionCount: 2,
        activeCount: 1,
    });
    // A group without any session left becomes null rather than an empty group.
    expect(filterProjectGroupSessions(group!, () => false)).toBeNull();
});

it('keeps computers apart and names directories', () => {
    const groups = buildPathProjectGroups(
        sessions(at('/a/b/'), at('/a/b', 'm'), at('~'), at('/home/ada/'), at(' '), at('C:\\work\\app\\')),
        toRow,
        isActive,
        'kez',
    );
    // The id is a prefix and a JSON pair of computer and path, with null for an unknown computer.
    // So a trailing slash stays in the id though not in the name, a blank path becomes "", and
    // JSON doubles the backslashes.
    expect(groups.map(({ id, name }) => [id, name])).toEqual([
        ['kez:[null,"/a/b/"]', 'b'],
        ['kez:["m","/a/b"]', 'b'],
        ['kez:[null,"~"]', 'Home'],
        ['kez:[null,"/home/ada/"]', 'Home'],
        ['kez:[null,""]', 'Home'],
        ['kez:[null,"C:\\\\work\\\\app\\\\"]', 'app'],
    ]);
});

it('a folder on Windows is one project however it is written, under the key that is stored for it', () => {
    // Reduces each group to its key and the number of sessions in each workspace.
    const group = (...paths: string[]) =>
        buildPathProjectGroups(sessions(...paths.map((path) => at(path))), toRow, isActive, 'jorvi').map(
            ({ id, workspaces }) => [id, workspaces.map((workspace) => workspace.sessions.length)],
        );
    const tree = 'c:/work/app/.ombrix/worktrees/calm-star';
    // Three spellings of the project and two of one worktree, which gives the counts 3 and 2.
    const app = ['c:/work/app', 'C:\\work\\app', 'C:\\Work\\App', tree, tree.replaceAll('/', '\\')];
    expect(group(...app)).toEqual([['jorvi:[null,"C:\\\\work\\\\app"]', [3, 2]]]);
    // Whether a project is folded open is stored by its key, so that must not follow the latest session.
    expect(group('C:\\Work\\App', ...app)).toEqual([['jorvi:[null,"C:\\\\work\\\\app"]', [4, 2]]]);
    // On other systems case and backslashes tell paths apart, so these stay three projects.
    expect(group('/work/app', '/work/App', '/work\\app')).toHaveLength(3);
});

it('groups by project across computers, under the name first seen', () => {
    const inProject = (name: string, machineId: string, workspace?: string) =>
        sampleKezMetadata({
            machineId,
            project: { id: 'p', kind: 'k', name },
            workspace: workspace ? { id: workspace, kind: 'k', name: workspace } : undefined,
        });
    // The two sessions share the project id but differ in computer and project name. Only the
    // first names a workspace.
    const list = sessions(inProject('Shop', 'm1', 'w'), inProject('Store', 'm2'));
    // Name and computer come from s0, the first session. The unnamed workspace leads even though
    // its session s1 came later.
    expect(buildProjectGroups(list, toRow, isActive)).toStrictEqual([
        {
            id: 'p',
            name: 'Shop',
            machineId: 'm1',
            workspaces: [
                { id: '', name: null, sessions: [row(1)] },
                { id: 'w', name: 'w', sessions: [row(0)] },
            ],
            sessionCount: 2,
            activeCount: 1,
        },
    ]);
});
