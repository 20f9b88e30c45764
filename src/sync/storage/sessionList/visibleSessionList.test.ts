/*
 * Sends one mixed home list through withoutArchived and asks hasArchivedSessions about it before
 * and after. Rows come from buildSessionRowData, so their archived flag follows from activity.
 */
import { expect, it } from 'vitest';
import { sampleSession } from '../testing/sampleRecords';
import type { SessionListSource, SessionListViewItem } from './sessionListViewData';
import { buildSessionRowData } from './sessionRowData';
import { hasArchivedSessions, withoutArchived } from './visibleSessionList';

const NONE: ReadonlySet<string> = new Set();

/** A session whose id begins with "x" is archived. */
const row = (id: string) => buildSessionRowData(sampleSession({ id, active: !id.startsWith('x') }), NONE, NONE, {});
/**
 * Each further argument is one workspace, given as a list of session ids. activeCount is fixed at
 * 0, so a 1 in the result shows that the filter counted again.
 */
const project = (source: SessionListSource, id: string, ...workspaces: string[][]): SessionListViewItem => ({
    type: 'project',
    source,
    project: {
        id,
        name: id,
        machineId: null,
        workspaces: workspaces.map((ids, index) => ({ id: `${index}`, name: null, sessions: ids.map(row) })),
        sessionCount: workspaces.flat().length,
        activeCount: 0,
    },
});

it('the archive leaves nothing behind: no row, no count, no heading', () => {
    const untouched = project('jorvi', 'site', ['a'], ['b']);
    const items: SessionListViewItem[] = [
        { type: 'bots', sessions: [row('bot')] },
        { type: 'projects-header', source: 'kez' },
        project('kez', 'old', ['x1']),
        { type: 'projects-header', source: 'jorvi' },
        untouched,
        project('jorvi', 'app', ['c', 'x2'], ['x3']),
        { type: 'header', title: 'Today' },
        { type: 'session', session: row('x4') },
    ];
    // The "kez" heading waits for a kept item, but "old" loses its only row, so the "jorvi"
    // heading replaces it. "Today" is still waiting when the list ends.
    const shown = withoutArchived(items);
    expect(shown).toEqual([
        items[0],
        items[3],
        untouched,
        { ...project('jorvi', 'app', ['c']), project: expect.objectContaining({ sessionCount: 1, activeCount: 1 }) },
    ]);
    // toEqual would accept a copy; only the same object spares its view a redraw.
    expect(shown[2]).toBe(untouched);
    expect(hasArchivedSessions(items)).toBe(true);
    expect(hasArchivedSessions(shown)).toBe(false);
    expect(hasArchivedSessions(null)).toBe(false);
});
