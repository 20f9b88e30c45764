import { sessionOf } from './sessionOf';
import { storage } from './storage';

/**
 * Runs the action as soon as the session and its metadata are in the store, before the user can do anything with it on
 * this device. That may be at once, or long after its computer has reported it. For a session that never comes, it
 * listens until the app ends.
 */
export function whenKnown(sessionId: string, action: () => void): void {
    const isKnown = () => !!sessionOf(sessionId)?.metadata;
    if (isKnown()) {
        action();
        return;
    }
    const unsubscribe = storage.subscribe(() => {
        if (!isKnown()) return;
        unsubscribe();
        action();
    });
}
