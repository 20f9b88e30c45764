import type { SessionProjectGroup } from '@/sync/storage/sessionList/projectGroups';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import { buildSessionRowData, type SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { sampleSession } from '@/sync/storage/testing/sampleRecords';

/** For tests: a row as the store makes it, changed where the caller says so. */
export function sampleRow(id: string, fields: Partial<SessionRowData> = {}): SessionRowData {
    return { ...buildSessionRowData(sampleSession({ id }), new Set(), new Set(), {}), ...fields };
}

/** A project of one computer. The workspace without an id is the main one. */
export function sampleProject(
    name: string,
    workspaces: Record<string, SessionRowData[]>,
    fields: Partial<SessionProjectGroup<SessionRowData>> = {},
): Extract<SessionListViewItem, { type: 'project' }> {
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
