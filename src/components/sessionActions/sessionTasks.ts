import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tellActionFailure } from '@/hooks/useJorviAction';
import { createSingleFlight } from '@/utils/async/singleFlight';

/**
 * Longer actions on sessions, each running only once at a time. The running state belongs to the session, not to a
 * view: a list reuses its rows for other sessions, and the same action may be pressed on another screen.
 */

type SessionTask = 'resume' | 'fork' | 'archive';

const running = createStore<Record<string, boolean>>(() => ({}));
const flights: Record<string, ReturnType<typeof createSingleFlight>> = {};

const keyOf = (task: SessionTask, sessionId: string) => `${task}:${sessionId}`;

/** If the action fails, a dialog says so. */
export function startSessionTask(task: SessionTask, sessionId: string, run: () => Promise<unknown>): void {
    const key = keyOf(task, sessionId);
    flights[key] ??= createSingleFlight((isRunning) => running.setState({ [key]: isRunning }));
    void flights[key](run, tellActionFailure);
}

export const isSessionTaskRunning = (task: SessionTask, sessionId: string): boolean =>
    running.getState()[keyOf(task, sessionId)] === true;

/** Whether the session's agent is being started again, or the agent of a copy. */
export function useIsSessionStarting(sessionId: string): boolean {
    return useStore(running, (keys) => Boolean(keys[keyOf('resume', sessionId)] || keys[keyOf('fork', sessionId)]));
}

export function useIsSessionTaskRunning(task: SessionTask, sessionId: string): boolean {
    return useStore(running, (keys) => keys[keyOf(task, sessionId)] === true);
}
