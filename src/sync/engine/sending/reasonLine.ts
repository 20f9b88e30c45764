import type { EngineContext } from '../engineContext';

/** The id of the line that tells why a session's messages were not sent, and asks to send them again. */
export const reasonLineId = (sessionId: string) => `not-sent-${sessionId}`;

/**
 * Removes the line that `reasonLineId` names. It goes as soon as one of its messages has arrived or was taken back; the
 * others are still marked as not sent.
 */
export function withdrawReasonLine({ storage }: EngineContext, sessionId: string): void {
    storage.getState().withdrawMessages(sessionId, new Set([reasonLineId(sessionId)]));
}
