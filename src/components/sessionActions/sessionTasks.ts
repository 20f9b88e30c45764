import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tellActionFailure } from '@/hooks/useJorviAction';
import { createSingleFlight } from '@/utils/async/singleFlight';

/**
 * Longer actions on sessions, each running once at a time. It is the session that is busy, not the view: a list gives
 * its rows to other sessions meanwhile, and the same action may be pressed again on another screen.
 */

type SessionTask = 'resume' | 'fork' | 'archive';

const running = createStore<Record<string, boolean>>(() => ({}));
const flights: Record<string, ReturnType<typeof createSingleFlight>> = {};

const keyOf = (task: SessionTask, sessionId: string) => `${task}:${sessionId}`;

/** A failure is told in a dialog. */
export function startSessionTask(task: SessionTask, sessionId: string, run: () => Promise<unknown>): void {
    const key = keyOf(task, sessionId);
    flights[key] ??= createSingleFlight((isRunning) => running.setState({ [key]: isRunning }));
    void flights[key](run, tellActionFailure);
}

/** Its agent is being started again, or that of a copy. */
export function useIsSessionStarting(sessionId: string): boolean {
    return useStore(running, (keys) => Boolean(keys[keyOf('resume', sessionId)] || keys[keyOf('fork', sessionId)]));
}

export function useIsSessionTaskRunning(task: SessionTask, sessionId: string): boolean {
    return useStore(running, (keys) => keys[keyOf(task, sessionId)] === true);
}
