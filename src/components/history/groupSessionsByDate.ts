import { relativeDayTitle } from '@/sync/storage/sessionList/sessionListViewData';

type HistoryItem<Session> = { type: 'date-header'; date: string } | { type: 'session'; session: Session };

/** A relay whose clock runs ahead may give a day that has not come yet. It reads as today. */
export const formatDateHeader = (day: Date): string => relativeDayTitle(day.getTime());

/** Newest first, under a header for each day of the device's calendar. */
export function groupSessionsByDate<Session extends { updatedAt: number }>(
    sessions: readonly Session[],
): HistoryItem<Session>[] {
    const items: HistoryItem<Session>[] = [];
    let dayStart = Number.POSITIVE_INFINITY;
    for (const session of [...sessions].sort((first, second) => second.updatedAt - first.updatedAt)) {
        if (session.updatedAt < dayStart) {
            const day = new Date(Math.min(session.updatedAt, Date.now()));
            dayStart = day.setHours(0, 0, 0, 0);
            items.push({ type: 'date-header', date: formatDateHeader(day) });
        }
        items.push({ type: 'session', session });
    }
    return items;
}
