import { memoizeLast } from '@/utils/values/memoizeLast';
import { filterProjectGroupSessions } from './projectGroups';
import type { SessionListViewItem } from './sessionListViewData';

const isShown = ({ archived }: { archived: boolean }) => !archived;

/**
 * The home list without its archived sessions. A heading stays only if something below it does. The list is built once
 * for all views.
 */
export const withoutArchived = memoizeLast((items: readonly SessionListViewItem[]): SessionListViewItem[] => {
    const shown: SessionListViewItem[] = [];
    let heading: SessionListViewItem | null = null;
    for (const item of items) {
        if (item.type === 'header' || item.type === 'projects-header') {
            heading = item;
            continue;
        }
        const kept = keepShown(item);
        if (!kept) continue;
        if (heading) shown.push(heading);
        heading = null;
        shown.push(kept);
    }
    return shown;
});

function keepShown(item: SessionListViewItem): SessionListViewItem | null {
    if (item.type === 'session') return isShown(item.session) ? item : null;
    // An item that loses nothing stays the same object, so that its view does not draw again.
    if (item.type !== 'project' || !hasArchived(item)) return item;
    const project = filterProjectGroupSessions(item.project, isShown);
    return project && { ...item, project };
}

function hasArchived(item: SessionListViewItem): boolean {
    if (item.type === 'session') return item.session.archived;
    if (item.type !== 'project') return false;
    return item.project.workspaces.some(({ sessions }) => sessions.some(({ archived }) => archived));
}

export const hasArchivedSessions = memoizeLast((items: readonly SessionListViewItem[] | null): boolean =>
    (items ?? []).some(hasArchived),
);
