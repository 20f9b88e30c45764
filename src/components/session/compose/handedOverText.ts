import { joinTexts } from '@/sync/ops/sessionDraft';

/**
 * What the field holds once its chat has a session. The session's draft ends with what the field held at the hand-over,
 * after the messages that could not be sent; keystrokes may have come since.
 */
export function handedOverText(sessionDraft: string, atHandOver: string, inField: string): string {
    const unsent =
        atHandOver.trim() && sessionDraft.endsWith(atHandOver) ? sessionDraft.slice(0, -atHandOver.length) : null;
    return unsent === null ? joinTexts([sessionDraft, inField]) : unsent + inField;
}
