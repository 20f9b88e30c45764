import { sessionOf } from './sessionOf';
import { storage } from './storage';

/**
 * Acts as soon as the session is here with its record, before anybody can touch it on this device. That may be at once, or
 * long after its computer has told of it. For a session that never comes it listens until the app ends.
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
