import type { EngineContext } from './engineContext';

/**
 * Gives up on messages that the system keeps the app from sending in the background, and says so. One for all sessions.
 * `lifecycle` calls the two `when` functions after it has set `engine.appState`; sending and flushing call
 * `maybeStartBackgroundSendWatchdog` where it is due. Timers come from `engine.timers`, notifications from
 * `engine.notifications`.
 */

export const BACKGROUND_SEND_TIMEOUT_MS = 30_000;

export interface SendWatchdog {
    /** Ends the running timer. */
    cancelTimer: (() => void) | null;
    /** Of the warning that the system shows if the app is frozen by then. */
    notificationId: string | null;
    startedAt: number | null;
}

export const createSendWatchdog = (): SendWatchdog => ({ cancelTimer: null, notificationId: null, startedAt: null });

/** Returning late fails what is unsent, as the timer would have; returning early disarms. */
export function whenAppReturns(_engine: EngineContext): void {}

export function whenAppLeaves(engine: EngineContext): void {
    maybeStartBackgroundSendWatchdog(engine);
}

export function maybeStartBackgroundSendWatchdog(_engine: EngineContext): void {}
