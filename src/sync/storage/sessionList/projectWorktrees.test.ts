/*
 * Checks where a new workspace beside a session starts, and how a session id leads through the
 * list's project items to its workspace and tabs.
 */
import { expect, it } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import { sampleRow } from '../testing/sampleRecords';
import { findProjectWorktree, tabOrder, workspaceOrigin } from './projectWorktrees';
import type { SessionListViewItem } from './sessionListViewData';

// The sample row supplies `m1` unless a case overrides it. A project id wins over the path, and a
// path of blanks counts as none once trimmed.
it.each([
    ['a project', { projectId: 'p', path: '/home/ada/app' }, { machineId: 'm1', projectId: 'p', path: null }],
    ['a folder', { path: ' /home/ada/app ' }, { machineId: 'm1', projectId: null, path: '/home/ada/app' }],
    [
        'a worktree, in its repository',
        { path: `/home/ada/app/${WORKTREE_DIR}/calm-ocean` },
        { machineId: 'm1', projectId: null, path: '/home/ada/app' },
    ],
    ['nowhere without a folder', { path: ' ' }, null],
    ['nowhere without a computer', { machineId: null, projectId: 'p' }, null],
])('a new workspace begins in %s', (_, fields, origin) => {
    expect(workspaceOrigin(sampleRow('s', fields))).toEqual(origin);
});

it('the sessions of one place are its tabs, oldest first', () => {
    const sessions = [
        sampleRow('c', { createdAt: 2 }),
        sampleRow('b', { createdAt: 1 }),
        sampleRow('a', { createdAt: 2 }),
    ];
    // Both names are null: the empty id marks the main workspace, whose name stays null, while the
    // other falls back to its id, `tree`.
    const workspaces = [
        { id: '', name: null, sessions: [sampleRow('main')] },
        { id: 'tree', name: null, sessions },
    ];
    const project = { id: 'p', name: 'App', machineId: 'm1', workspaces, sessionCount: 4, activeCount: 4 };
    const items: SessionListViewItem[] = [
        { type: 'session', session: sampleRow('old') },
        { type: 'project', source: 'kez', project },
    ];
    // `b` is oldest; `a` and `c` share time 2, so their ids decide. `session` is still `c`, the
    // first in the list's order.
    expect(findProjectWorktree(items, 'a')).toMatchObject({
        id: 'p\0tree',
        workspaceName: 'tree',
        session: sessions[0],
        tabs: [{ id: 'b' }, { id: 'a' }, { id: 'c' }],
    });
    expect(findProjectWorktree(items, 'main')?.workspaceName).toBeNull();
    expect(findProjectWorktree(items, 'old')).toBeNull();
    // Sorting in place would reorder the array that the list itself holds.
    expect(tabOrder(sessions)).not.toBe(sessions);
});
