/*
 * Pins down how messages are ordered, whose messages count as another participant's, and when a
 * memoized selector keeps its earlier result.
 */
import { expect, it } from 'vitest';
import { isOtherParticipantMessage, messageSortKey, PENDING_SORT_OFFSET } from '../../transcript/messageSortKey';
import type { Message } from '../../transcript/messageTypes';
import { memoizeDeepEqual } from '../deepMemo';

it('sorts only the messages of users by their place in the queue', () => {
    const user: Message = { kind: 'user-text', id: 'u', localId: null, text: 'hi', createdAt: 1_790_000_000_001 };
    // Has a `sortAt` of 9 that must be ignored: the expected key is its `createdAt`, 7.
    const event = { kind: 'agent-event', id: 'e', event: { type: 'message', message: '' }, createdAt: 7, sortAt: 9 };
    expect(messageSortKey(user)).toBe(1_790_000_000_001);
    // The sum stays below `Number.MAX_SAFE_INTEGER`, so the final 1 survives and pending messages
    // keep their millisecond order.
    expect(messageSortKey({ ...user, sortAt: user.createdAt + PENDING_SORT_OFFSET })).toBe(8_001_790_000_000_001);
    expect(messageSortKey(event as Message)).toBe(7);
});

// A missing author counts as this user, but an author without `owner` does not.
it.each([
    [undefined, false],
    [{ owner: true }, false],
    [{ owner: false }, true],
    [{}, true],
])('a message by %o is from another participant: %s', (author, expected) => {
    expect(isOtherParticipantMessage({ author })).toBe(expected);
});

it('gives the same result again while the selector builds an equal one', () => {
    const select = memoizeDeepEqual((name: string) => [{ name }], { current: undefined });
    const first = select('a');
    // `toBe` compares identity, and the selector builds a new array on each call.
    expect(select('a')).toBe(first);
    expect(select('b')).toEqual([{ name: 'b' }]);
});
