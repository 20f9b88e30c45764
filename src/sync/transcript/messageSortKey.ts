import type { Message } from './messageTypes';

/**
 * Put on top of the creation time of a message that its agent has not accepted yet, so that it stands below all others.
 * The sum is still exact as a number.
 */
export const PENDING_SORT_OFFSET = 8_000_000_000_000_000;

/** When a message counts as said. */
export function messageSortKey(message: Message): number {
    return (message.kind === 'user-text' && message.sortAt) || message.createdAt;
}

/** The order of a transcript: negative when the first message is the newer one. */
export function compareByAge(first: Message, second: Message): number {
    return messageSortKey(second) - messageSortKey(first) || (second.order ?? 0) - (first.order ?? 0);
}

/** Someone else with access to the session wrote it. */
export function isOtherParticipantMessage(message: { author?: { owner?: boolean } }): boolean {
    return message.author !== undefined && message.author.owner !== true;
}
