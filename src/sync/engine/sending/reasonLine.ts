import type { EngineContext } from '../engineContext';

/** The id of the line that tells why a session's messages were not sent, and asks to send them again. */
export const reasonLineId = (sessionId: string) => `not-sent-${sessionId}`;

/** It goes with the first message of which it is not true any more. The others say so themselves. */
export function withdrawReasonLine({ storage }: EngineContext, sessionId: string): void {
    storage.getState().withdrawMessages(sessionId, new Set([reasonLineId(sessionId)]));
}
