/*
 * Turns a timestamp into words for its age, and picks the timestamp that counts for a session.
 * Ages are floored to whole minutes and days; from seven days on, formatLastSeen changes to a
 * calendar date, while formatRelativeTime keeps counting days.
 */
import { t } from '@/text/t';
import type { Session } from '../records';

/** When something last happened that the user would care about. */
export function getSessionActivityAt(session: Session): number {
    // The fallback is for null and undefined, so a stored 0 would be kept rather than replaced by
    // the next time.
    return session.metadata?.lastMeaningfulMessageAt ?? session.lastMessageSentAt ?? session.createdAt;
}

export function formatLastSeen(time: number, active = false): string {
    if (active) return t('status.activeNow');
    const days = daysSince(time);
    if (days < 1) return formatRelativeTime(time);
    if (days < 7) return t('sessionHistory.daysAgo', { count: days });

    const date = new Date(time);
    const isThisYear = date.getFullYear() === new Date().getFullYear();
    return date.toLocaleDateString(undefined, {
        month: 'short',
        day: 'numeric',
        ...(!isThisYear && { year: 'numeric' }),
    });
}

/**
 * A time in the future gives a negative number, which both formatters treat as less than a minute:
 * one hour ahead is -60.
 */
const minutesSince = (time: number) => Math.floor((Date.now() - time) / 60_000);
const daysSince = (time: number) => Math.floor(minutesSince(time) / (24 * 60));

/** How old something is, in its largest whole unit. */
export function formatRelativeTime(time: number): string {
    const minutes = minutesSince(time);
    const hours = Math.floor(minutes / 60);
    const days = daysSince(time);
    if (minutes < 1) return t('time.justNow');
    if (hours < 1) return t('time.minutesAgo', { count: minutes });
    if (days < 1) return t('time.hoursAgo', { count: hours });
    return t('time.daysAgo', { count: days });
}
