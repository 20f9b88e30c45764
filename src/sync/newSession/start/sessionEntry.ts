import { createStore } from 'zustand/vanilla';
import { without } from '../../storage/collections';

/**
 * Sessions that are shown while they are still starting. The start of a session reports its progress here, and the
 * session's screen shows it in place of the transcript.
 */

export interface SessionEntryState {
    phase: 'connecting' | 'initializing';
    /** Stays until a retry has succeeded. */
    error: string | null;
}

export const sessionEntries = createStore<Readonly<Record<string, SessionEntryState>>>(() => ({}));

/** For each session whose entry has failed: how to try again. */
const retries = new Map<string, () => Promise<void>>();
const retrying = new Set<string>();

function update(sessionId: string, changes: Partial<SessionEntryState>): boolean {
    const entry = sessionEntries.getState()[sessionId];
    if (entry) sessionEntries.setState({ [sessionId]: { ...entry, ...changes } });
    return entry !== undefined;
}

export function beginSessionEntry(sessionId: string): void {
    retries.delete(sessionId);
    sessionEntries.setState({ [sessionId]: { phase: 'connecting', error: null } });
}

export function setSessionEntryPhase(sessionId: string, phase: SessionEntryState['phase']): void {
    update(sessionId, { phase, error: null });
}

export function failSessionEntry(sessionId: string, error: string, retry: () => Promise<void>): void {
    if (update(sessionId, { error })) retries.set(sessionId, retry);
}

/** Runs one retry at a time for each session, so that a second press does not send the first message twice. */
export async function retrySessionEntry(sessionId: string): Promise<void> {
    const retry = retries.get(sessionId);
    if (!retry || retrying.has(sessionId)) return;
    retrying.add(sessionId);
    try {
        await retry();
    } finally {
        retrying.delete(sessionId);
    }
}

export function clearSessionEntry(sessionId: string): void {
    retries.delete(sessionId);
    sessionEntries.setState((entries) => without(entries, sessionId), true);
}
