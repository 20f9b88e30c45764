/*
 * Builds a project item for a session list from workspace ids and their rows, with defaults for
 * the rest.
 */
import type { SessionProjectGroup } from '@/sync/storage/sessionList/projectGroups';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';

/** A project of one computer. The workspace without an id is the main one. */
export function sampleProject(
    name: string,
    workspaces: Record<string, SessionRowData[]>,
    fields: Partial<SessionProjectGroup<SessionRowData>> = {},
): Extract<SessionListViewItem, { type: 'project' }> {
    // Both counts stay 0 however many rows are given, so pass them in `fields` where they matter.
    // It is spread last and can replace any default, even `workspaces`.
    const project = {
        id: name,
        name,
        machineId: 'm1',
        workspaces: Object.entries(workspaces).map(([id, sessions]) => ({ id, name: id && `${id} name`, sessions })),
        sessionCount: 0,
        activeCount: 0,
        ...fields,
    };
    return { type: 'project', source: 'jorvi', project };
}
