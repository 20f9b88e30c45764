/*
 * Checks where the render window ends, first for single steps and then for a keeper that remembers
 * the window between calls. Positions count from the newest message, so an end of 60 means that
 * m59 is the oldest one shown.
 */
import { expect, it } from 'vitest';
import { said, user } from '../testing/sampleMessages';
import { createWindowKeeper, nextWindow, windowEndForTurn } from './renderWindow';

/** Newest first, with user messages at the given positions. */
const history = (length: number, ...openings: number[]) =>
    Array.from({ length }, (_, at) => (openings.includes(at) ? user(`m${at}`) : said(`m${at}`)));

it.each([
    ['all of a short session', history(30, 10), 30],
    ['sixty messages that begin with a turn', history(200, 59, 70), 60],
    ['more, up to the start of their turn', history(200, 58, 70), 71],
    ['everything when no turn begins', history(200, 3), 200],
])('the first window holds %s', (_, messages, length) => {
    expect(nextWindow([], messages, false)).toHaveLength(length);
});

it('ends at no message that the agent has not taken, and an empty window stays empty', () => {
    const messages = [user('held', { pending: true }), user('refused', { sendError: 'No' }), user('u'), said('older')];
    expect([windowEndForTurn(messages, 1), windowEndForTurn(messages, 0)]).toEqual([3, 0]);
});

const messages = history(300, 59, 125, 199);
const first = nextWindow([], messages, false);

it('grows by new messages and by widening, and is the same list when only older ones came', () => {
    expect(nextWindow(first, [said('new'), ...messages], false)).toHaveLength(61);
    // 60 and a step of 60 give 120, and the turn there opens at m125.
    expect(nextWindow(first, messages, true)).toHaveLength(126);
    expect(nextWindow(first, [...messages, said('older')], false)).toBe(first);
});

it('keeps what the person scrolled back to when its oldest message moves into a call', () => {
    const wide = messages.slice(0, 190);
    // With m189 gone, the end is sought from m188, the oldest member left, and moves on to m199.
    const withoutOldest = messages.filter(({ id }) => id !== 'm189');
    expect(nextWindow(wide, withoutOldest, false).at(-1)?.id).toBe('m199');
});

it('serves a request for more once, and another one of a window that has shrunk to the same length', () => {
    const keep = createWindowKeeper();
    const short = keep(messages, null);
    expect([keep(messages, short).length, keep(messages, short).length]).toEqual([126, 126]);

    // Without the newest 66 messages, m125 is the sixtieth, so the window is as long as short but
    // another array.
    const folded = messages.slice(66);
    const shrunk = keep(folded, short);
    expect([shrunk.length, keep(folded, shrunk).length]).toEqual([short.length, 134]);
});
