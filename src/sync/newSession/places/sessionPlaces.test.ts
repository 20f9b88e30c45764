/*
 * Checks how places and workspaces are derived from the metadata of sessions. Each test builds a
 * short list of sessions and compares the whole result, because the order of the sessions decides
 * which name and path win.
 */
import { expect, it } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import { sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import {
    collectSessionPlaces,
    collectSessionWorkspaces,
    completeChosenPlace,
    projectPlaceKey,
    readProjectPlaceKey,
} from './sessionPlaces';

const machineIds = ['m1', 'm2'];
const shop = { id: 'p1', kind: 'git', name: 'Shop' };
const blog = { id: 'p2', kind: 'git', name: 'Blog' };
const workspace = (id: string) => ({ id, kind: 'worktree', name: id });
const bot = { id: 'b', name: 'B', username: 'b', workspaceId: 'w', orderKey: 'a' };

const sessions = (...metadata: Partial<Metadata>[]) =>
    metadata.map((fields, index) => sampleSession({ id: `s${index}`, metadata: sampleMetadata(fields) }));

it('lists each folder once, as its project where one is known', () => {
    // '/shop' is first seen without a project, then gets Shop and keeps its position; Blog comes
    // too late to replace it. The session without a machine counts, and an empty project id is
    // treated as no project.
    const places = collectSessionPlaces({
        machineIds,
        selectedPath: ' /typed ',
        sessions: sessions(
            { path: '/shop' },
            { path: ' /shop ', project: shop },
            { path: '/shop', project: blog },
            { path: '/any', machineId: undefined },
            { path: '/shop/w', project: shop, workspace: workspace('w1') },
            { path: '/blog/w', project: { ...blog, name: 'Old' }, workspace: workspace('w2') },
            { path: '/blog/v', project: { ...blog, id: 'p3', name: 'Diary' }, workspace: workspace('w3') },
            { path: '/blog/u', project: { ...blog, id: 'p3' }, workspace: workspace('w4') },
            { path: '/nobody', project: { ...shop, id: '' } },
        ),
    });
    // Project p3 is known only from workspaces, so it follows the folders under a key of its own,
    // with the name from its last session, 'Blog' and not 'Diary'. Project p2 is not added that
    // way, since one of its sessions has no workspace.
    expect(places).toEqual([
        { key: '/typed', name: '/typed', path: '/typed' },
        { key: '/shop', name: 'Shop', path: '/shop', projectId: 'p1' },
        { key: '/any', name: '/any', path: '/any' },
        { key: '/nobody', name: '/nobody', path: '/nobody' },
        { key: 'project:p3', name: 'Blog', path: null, projectId: 'p3' },
    ]);
});

it('a folder on Windows is one place, whichever way it was typed', () => {
    const given = sessions(
        { path: 'C:\\work\\app' },
        { path: 'c:\\work\\app', project: shop },
        { path: 'C:/Work/app' },
    );
    // The typed path is recorded first, but the session with a project replaces the entry, and its
    // spelling with it. The other two spellings add nothing.
    const places = collectSessionPlaces({ machineIds, selectedPath: 'c:/work/app', sessions: given });
    expect(places.map(({ path }) => path)).toEqual(['c:\\work\\app']);
    // The folder stays as it was typed; only the project is filled in from the matching place.
    const chosen = { folder: 'c:/work/app', projectId: null };
    expect(completeChosenPlace(places, chosen)).toEqual({ ...chosen, projectId: 'p1' });
});

it.each([
    ['archived', { lifecycleState: 'archived' }],
    ['a bot', { bot }],
    ['on another computer', { machineId: 'm9' }],
    ['nowhere', { path: ' ' }],
])('a session that is %s tells no place and no workspace', (_, fields) => {
    // Without the field under test, this session would give both a place for project p1 and the
    // workspace 'w', so two empty lists show that it was skipped.
    const given = { machineIds, sessions: sessions({ project: shop, workspace: workspace('w'), ...fields }) };
    expect(collectSessionPlaces({ ...given, selectedPath: null })).toEqual([]);
    expect(collectSessionWorkspaces({ ...given, projectId: 'p1' })).toEqual([]);
});

it('the workspaces of a project, each as its first session has it', () => {
    const given = {
        machineIds,
        sessions: sessions(
            { path: '/shop', project: shop },
            { path: ' /shop/a', project: shop, workspace: workspace('a') },
            { path: '/later', project: shop, workspace: workspace('a') },
            { path: '/blog/b', project: blog, workspace: workspace('b') },
        ),
    };
    // The id is trimmed before comparing. The main folder has no workspace, '/later' repeats the
    // id 'a', and 'b' belongs to another project, which leaves one entry.
    expect(collectSessionWorkspaces({ ...given, projectId: ' p1 ' })).toEqual([
        { id: 'a', key: '/shop/a', name: 'a', path: '/shop/a', projectId: 'p1' },
    ]);
    // A blank id means no project and gives an empty list.
    expect(collectSessionWorkspaces({ ...given, projectId: ' ' })).toEqual([]);
});

it('a key for a project without a folder', () => {
    // The prefix must stand at the very start and be followed by an id, so a bare 'project:' and a
    // folder named '/project:x' both read as null.
    expect([projectPlaceKey('p1'), 'project:', '/project:x'].map(readProjectPlaceKey)).toEqual(['p1', null, null]);
});
