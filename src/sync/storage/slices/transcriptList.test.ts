/*
 * Checks `updateTranscriptList` in two ways. The first test walks through chosen cases of order,
 * moving and duplicate ids, and makes sure that an earlier list stays untouched. The second feeds
 * seeded random batches to the list and to a plain `Map` side by side, and after each call
 * compares the list with the map's values sorted from scratch. The seed appears in the failure
 * message, so a failing run can be repeated.
 */
import { expect, it } from 'vitest';
import { seededRandom } from '@/utils/seededRandom';
import type { Message } from '../../transcript/messageTypes';
import { MessageIndex, type TranscriptList, updateTranscriptList } from './transcriptList';

const text = (id: string, createdAt: number, fields: object = {}): Message => ({
    kind: 'user-text',
    id,
    localId: null,
    createdAt,
    text: '',
    ...fields,
});
const empty: TranscriptList = { messages: [], messagesMap: MessageIndex.empty };
const ids = (list: TranscriptList) => list.messages.map(({ id }) => id);

it('shows the newest first, by time, then by order, then as they came', () => {
    const held = text('held', 2, { sortAt: 100 });
    const first = updateTranscriptList(empty, [text('a', 1), held, text('b', 2, { order: 1 }), text('c', 2)]);
    expect(ids(first)).toEqual(['held', 'b', 'c', 'a']);
    // `held` now sorts at 1 instead of 100, so it leaves the front. It ties with `a` there and
    // lands behind it, because `a` was in the list first; `d` goes behind `b` and `c` for the same
    // reason.
    const second = updateTranscriptList(first, [text('d', 2), text('held', 2, { sortAt: 1 })]);
    expect(ids(second)).toEqual(['b', 'c', 'd', 'a', 'held']);
    expect(ids(first)).toEqual(['held', 'b', 'c', 'a']);
    // The first `a` has the held age and is noted as a replacement; the second moves to 9 and must
    // cancel that note. Otherwise `indexOf` would give -1 and the message would be stored under
    // the key "-1", which `Object.keys` counts but `length` does not.
    const twice = updateTranscriptList(first, [text('a', 1), text('a', 9)]);
    expect(Object.keys(twice.messages)).toHaveLength(4);
    expect([first, second].map((list) => list.messagesMap.get('held'))).toEqual([held, second.messages[4]]);
});

it('holds the same as a list that is sorted anew each time', () => {
    for (let seed = 1; seed <= 20; seed++) {
        const next = seededRandom(seed);
        const random = (limit: number) => Math.floor(next() * limit);
        const expected = new Map<string, Message>();
        let list = empty;
        for (let call = 0; call < 40; call++) {
            const removed = [...expected.keys()].filter(() => random(20) === 0);
            const changed = Array.from({ length: random(6) }, () => {
                const number = random(60);
                // The order equals the number in the id, so two different messages never tie and
                // the expected order does not depend on arrival. A number can repeat within one
                // batch, and then the last message wins.
                return text(`message-${number}`, random(10), { order: number });
            });
            list = updateTranscriptList(list, changed, removed);
            // Removals go first, as in `MessageIndex.with`: an id that is both removed and changed
            // in one call must still be there afterwards.
            for (const id of removed) expected.delete(id);
            for (const message of changed) expected.set(message.id, message);

            const sorted = [...expected.values()].sort(
                (first, second) => second.createdAt - first.createdAt || (second.order ?? 0) - (first.order ?? 0),
            );
            const isSame = (message: Message, place: number) =>
                message === list.messages[place] && message === list.messagesMap.get(message.id);
            const areGone = removed.every((id) => expected.has(id) || !list.messagesMap.get(id));
            expect(list.messages.length === sorted.length && sorted.every(isSame) && areGone, `seed ${seed}`).toBe(
                true,
            );
        }
    }
});
