import { joinTexts, placeIn } from '@/sync/ops/sessionDraft';

/**
 * The text of the field when its chat has got a session. The session's draft then holds the messages that could not be
 * sent, the field's text at the hand-over, and what was typed in the session itself, in this order. The field may have
 * changed since the hand-over, so its present text replaces the one in the middle.
 */
export function handedOverText(sessionDraft: string, atHandOver: string, inField: string): string {
    const place = atHandOver.trim() ? placeIn(sessionDraft, atHandOver) : -1;
    if (place < 0) return joinTexts([sessionDraft, inField]);
    return sessionDraft.slice(0, place) + inField + sessionDraft.slice(place + atHandOver.length);
}
