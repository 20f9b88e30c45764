/*
 * Drives the queue of dialogs with a mock in place of the system's dialog. Tests press buttons
 * through the wrapped handlers that the mock received, and compare which titles were opened with
 * which answers arrived.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { takeTurns } from './dialogTurns';
import type { SystemDialog } from './systemDialog.types';

const open = vi.fn<SystemDialog['show']>();
const answers: string[] = [];
let isInFront = true;
let turns: ReturnType<typeof takeTurns>;

const ask = (title: string) =>
    turns.show(title, undefined, [
        { text: 'No', style: 'cancel', onPress: () => answers.push(`${title} no`) },
        { text: 'Yes', onPress: () => answers.push(`${title} yes`) },
    ]);
const shown = () => open.mock.calls.map(([title]) => title);
/**
 * Presses Yes, at index 1, in the dialog opened last.
 */
const agree = () => open.mock.lastCall?.[2][1]?.onPress?.();

beforeEach(() => {
    open.mockClear();
    answers.length = 0;
    isInFront = true;
    turns = takeTurns(open, () => isInFront);
});

it('a question waits for the answer to the one before', () => {
    ask('First');
    ask('Second');
    expect(shown()).toEqual(['First']);
    agree();
    // The first press has opened the second question, so this one answers that.
    agree();
    expect([shown(), answers]).toEqual([
        ['First', 'Second'],
        ['First yes', 'Second yes'],
    ]);
});

it('what is asked in the background shows when the app is back', () => {
    isInFront = false;
    ask('First');
    expect(shown()).toEqual([]);
    isInFront = true;
    turns.showAgain();
    agree();
    // The queue is empty by now, so nothing opens a second time.
    turns.showAgain();
    expect([shown(), answers]).toEqual([['First'], ['First yes']]);
});

it('a double tap asks once', () => {
    ask('First');
    ask('First');
    agree();
    // The repeated question is cancelled at once, hence `First no` comes before the real answer.
    expect([shown(), answers]).toEqual([['First'], ['First no', 'First yes']]);
});
