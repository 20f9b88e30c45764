import { joinTexts, placeIn } from '@/sync/ops/sessionDraft';

/**
 * What the field holds once its chat has a session. The session's draft has what the field held at the hand-over, between
 * the messages that could not be sent and what was typed in the session itself; keystrokes may have come since.
 */
export function handedOverText(sessionDraft: string, atHandOver: string, inField: string): string {
    const place = atHandOver.trim() ? placeIn(sessionDraft, atHandOver) : -1;
    if (place < 0) return joinTexts([sessionDraft, inField]);
    return sessionDraft.slice(0, place) + inField + sessionDraft.slice(place + atHandOver.length);
}
