/*
 * Runs `followMessages` against the real store with a fake clock, and records in `drawn` at which
 * millisecond each drawing was told. Each test writes messages through `show` or `write` and moves
 * the clock on by hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createSessionMessages } from '@/sync/storage/slices/sessionMessages';
import { storage } from '@/sync/storage/storage';
import { sampleSession } from '@/sync/storage/testing/sampleRecords';
import type { Message } from '@/sync/transcript/messageTypes';
import { said, user } from '../testing/sampleMessages';
import { followMessages } from './followMessages';

const FRAME_MS = 10;
const DRAWING_MS = 20;

let drawn: number[];
let messages: Message[];
let unsubscribe: () => void;

/**
 * Makes a new record with the given array, because the subscriber notices changes by identity.
 */
const show = (...next: Message[]) => {
    messages = next;
    storage.setState({ sessionMessages: { s1: { ...createSessionMessages(), messages } } });
};
const write = (id: string) => show(said(id), ...messages);

beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, FRAME_MS));
    vi.stubGlobal('cancelAnimationFrame', clearTimeout);
    drawn = [];
    storage.setState({ sessions: { s1: sampleSession() } });
    show(said('old'));
    const start = Date.now();
    // Adds to `performance.now` alone, so a drawing seems to take 20 ms while the timers stay
    // where they are.
    let work = 0;
    vi.spyOn(performance, 'now').mockImplementation(() => Date.now() + work);
    unsubscribe = followMessages('s1')(() => {
        drawn.push(Date.now() - start);
        work += DRAWING_MS;
    });
});
afterEach(() => {
    unsubscribe();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
});

it('draws the first record at once, and what follows together after a rest', () => {
    for (let count = 0; count < 40; count++) {
        write(`m${count}`);
        vi.advanceTimersByTime(10);
    }
    vi.advanceTimersByTime(1_000);
    // The first frame comes at 10. The drawing is measured as 21 ms, one of them spent until the
    // timer runs, so the rest lasts 189 and ends at 200, and the next frame comes at 210.
    expect(drawn).toEqual([10, 210, 410]);
});

it.each<[string, () => void]>([
    ["the person's own words", () => show(user('mine'), ...messages)],
    ['an older page', () => show(...messages, said('older'))],
    [
        'a question',
        () => {
            // The new `agentState` object alone starts a drawing, and the message written next
            // joins the same frame.
            storage.setState({ sessions: { s1: sampleSession({ agentState: { requests: {} } }) } });
            write('asks');
        },
    ],
])('does not let %s wait', (_, happen) => {
    write('first');
    vi.advanceTimersByTime(50);
    write('second');
    happen();
    vi.advanceTimersByTime(FRAME_MS);
    // Without `happen`, the second message would wait for the rest to end at 200.
    expect(drawn).toHaveLength(2);
});
