import type { Message } from '@/sync/transcript/messageTypes';
import { isConfirmedUserMessage } from '../turns/assignTurns';

/**
 * Of all loaded messages only the newest are grouped and listed. That window grows at both ends, by new messages and
 * as the person scrolls back, and never shrinks.
 */

const STEP = 60;

/** A turn is never cut in two: the end moves on to the user message that opened it. */
export function windowEndForTurn(messages: readonly Message[], proposed: number): number {
    let end = Math.min(proposed, messages.length);
    while (end > 0 && end < messages.length && !isConfirmedUserMessage(messages[end - 1]!)) end += 1;
    return end;
}

/**
 * Where the previous window ends in the new messages. Its oldest message may be gone: a sub-agent's messages move into
 * the sub-agent's tool call as soon as an older page brings that call.
 */
function endOf(previous: readonly Message[], messages: readonly Message[]): number {
    const anchorId = previous.at(-1)?.id;
    if (anchorId === undefined) return STEP;
    const anchor = messages.findIndex(({ id }) => id === anchorId);
    if (anchor >= 0) return anchor + 1;
    const members = new Set(previous.map(({ id }) => id));
    return messages.findLastIndex(({ id }) => members.has(id)) + 1 || STEP;
}

/** Returns the previous array if the next one holds the same messages, so that nothing is worked out again. */
export function keepMembers(previous: readonly Message[], next: readonly Message[]): readonly Message[] {
    return previous.length === next.length && next.every((message, at) => message === previous[at]) ? previous : next;
}

/** The window over the messages, newest first, that follows the previous one. */
export function nextWindow(
    previous: readonly Message[],
    messages: readonly Message[],
    isWidened: boolean,
): readonly Message[] {
    const end = windowEndForTurn(messages, endOf(previous, messages));
    return keepMembers(previous, messages.slice(0, isWidened ? windowEndForTurn(messages, end + STEP) : end));
}

/**
 * Remembers the window from one rendering to the next. To ask for more, a caller passes the window that was too short.
 * The same window passed again is the same request, and does not widen the window once more. The window's length would
 * not do for this: a window that loses messages may have the same length a second time.
 */
export function createWindowKeeper() {
    let window: readonly Message[] = [];
    let served: readonly Message[] | null = null;
    return (messages: readonly Message[], tooShort: readonly Message[] | null) => {
        window = nextWindow(window, messages, tooShort !== served);
        served = tooShort;
        return window;
    };
}
