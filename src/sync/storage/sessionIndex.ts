/*
 * Turns a session list into a lookup by id, where the last of several duplicates wins.
 */
import type { Session } from '../records';

export function indexSessionsById(sessions: readonly Session[]): Record<string, Session> {
    return Object.fromEntries(sessions.map((session) => [session.id, session]));
}
