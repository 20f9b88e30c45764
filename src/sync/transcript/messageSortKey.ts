import type { Message } from './messageTypes';

/**
 * Added to the creation time of a message that its agent has not accepted yet, so that it stands below all others. The
 * sum still fits into a number without rounding.
 */
export const PENDING_SORT_OFFSET = 8_000_000_000_000_000;

/**
 * Added to the time of a message that the relay has not sent back yet. That time is by the clock of this device, and the
 * message stands below all that have come from the relay. If it also waits for its agent, it stands below those that
 * waited before it.
 */
export const UNSENT_SORT_OFFSET = PENDING_SORT_OFFSET / 8;

/** The time by which a message is sorted. */
export function messageSortKey(message: Message): number {
    const { kind, createdAt, isUnsent } = message;
    const sortAt = (kind === 'user-text' || kind === 'tool-call') && message.sortAt;
    return (sortAt || createdAt) + (isUnsent ? UNSENT_SORT_OFFSET : 0);
}

const sortOrder = (message: Message): number =>
    (message.kind === 'user-text' ? message.sortOrder : undefined) ?? message.order ?? 0;

/** The order of a transcript: negative when the first message is the newer one. */
export function compareByAge(first: Message, second: Message): number {
    return messageSortKey(second) - messageSortKey(first) || sortOrder(second) - sortOrder(first);
}

/** Whether the message was written by another person than the session's owner. */
export function isOtherParticipantMessage(message: { author?: { owner?: boolean } }): boolean {
    return message.author !== undefined && message.author.owner !== true;
}
