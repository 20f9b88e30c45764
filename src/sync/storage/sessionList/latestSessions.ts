import type { Session } from '../../records';
import type { SessionsData } from './sessionListViewData';

const changedAt = ({ updatedAt }: Session) => updatedAt || 0;

/** The sessions without the headings, the last changed first. */
export function sortByChange(sessions: SessionsData | null): Session[] {
    return (sessions ?? [])
        .filter((entry) => typeof entry !== 'string')
        .sort((first, second) => changedAt(second) - changedAt(first));
}

/** The few latest sessions of a computer that its page has room for. */
export function latestSessionsOf(machineId: string, sessions: SessionsData | null): Session[] {
    return sortByChange(sessions)
        .filter(({ metadata }) => metadata?.machineId === machineId)
        .slice(0, 5);
}
