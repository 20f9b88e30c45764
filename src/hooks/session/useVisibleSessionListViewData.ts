import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { selectSessionListViewData } from '@/sync/storage/hooks/sessionHooks';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import { hasArchivedSessions, withoutArchived } from '@/sync/storage/sessionList/visibleSessionList';
import { useStorageWhileShown } from '../navigation/useStorageWhileShown';

/** The home list, with or without its archive as the account's settings say. Null until the sessions were loaded. */
export function useVisibleSessionListViewData(): readonly SessionListViewItem[] | null {
    const items = useStorageWhileShown(selectSessionListViewData);
    const hidesArchived = useSetting('hideInactiveSessions');
    return items && hidesArchived ? withoutArchived(items) : items;
}

/** Whether there is an archive at all, also while it is hidden. */
export function useHasArchivedSessions(): boolean {
    return hasArchivedSessions(useStorageWhileShown(selectSessionListViewData));
}
