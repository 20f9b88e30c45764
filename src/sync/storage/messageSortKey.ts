import type { Message } from '../transcript/messageTypes';

/**
 * Put on top of the creation time of a message that its agent has not accepted yet, so that it stands below all others.
 * The sum is still exact as a number.
 */
export const PENDING_SORT_OFFSET = 8_000_000_000_000_000;

/** The transcript is ordered by this, newest first. */
export function messageSortKey(message: Message): number {
    return (message.kind === 'user-text' && message.sortAt) || message.createdAt;
}

/** Someone else with access to the session wrote it. */
export function isOtherParticipantMessage(message: { author?: { owner?: boolean } }): boolean {
    return message.author !== undefined && message.author.owner !== true;
}
