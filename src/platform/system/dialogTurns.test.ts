/*
 * Checks the line of dialogs with a mocked `open` in place of the phone's dialog. `ask` puts a
 * question in line, `agree` presses Yes on the dialog that was opened last, and `answers` records
 * the actions that ran. Each test starts with fake timers, empty records and a new line, and moves
 * the time itself.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { takeTurns } from './dialogTurns';
import type { SystemDialog } from './systemDialog.types';

const open = vi.fn<SystemDialog['show']>();
const answers: string[] = [];
let isInFront = true;
let turns: ReturnType<typeof takeTurns>;

const ask = (title: string, style?: 'destructive') =>
    turns.show(title, undefined, [
        { text: 'No', style: 'cancel', onPress: () => answers.push(`${title} no`) },
        { text: 'Yes', style, onPress: () => answers.push(`${title} yes`) },
    ]);
const shown = () => open.mock.calls.map(([title]) => title);
/**
 * Presses the button as the line has wrapped it, not the one given to `ask`. On a dialog already
 * answered or withdrawn it does nothing.
 */
const agree = () => open.mock.lastCall?.[2][1]?.onPress?.();

afterEach(() => void vi.useRealTimers());
beforeEach(() => {
    vi.useFakeTimers();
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
    // The first press has already opened 'Second', so this one answers that.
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
    // The answered question has left the line, so nothing opens again.
    turns.showAgain();
    expect([shown(), answers]).toEqual([['First'], ['First yes']]);
});

it('a double tap asks once', () => {
    ask('First');
    ask('First');
    agree();
    // The repeat is declined at once, so its 'no' comes before the 'yes' to the first.
    expect([shown(), answers]).toEqual([['First'], ['First no', 'First yes']]);
});

it('the same words a moment later are a question of their own', () => {
    ask('First');
    vi.advanceTimersByTime(500);
    ask('First');
    agree();
    agree();
    expect(answers).toEqual(['First yes', 'First yes']);
});

it('a press that destroys counts only when the dialog could be read', () => {
    ask('First');
    ask('Delete', 'destructive');
    // Waiting in line does not count as time to read: the timer of 'Delete' starts only when the
    // next press opens it.
    vi.advanceTimersByTime(5_000);
    agree();
    vi.advanceTimersByTime(499);
    agree();
    expect([shown(), answers]).toEqual([['First', 'Delete', 'Delete'], ['First yes']]);
    // The press after 499 ms opened 'Delete' a second time and started a new timer, so the full
    // 500 ms must pass again.
    vi.advanceTimersByTime(500);
    agree();
    expect(answers).toEqual(['First yes', 'Delete yes']);
});

it('a press that a busy program hears of too late does not count as a later one', () => {
    ask('Delete', 'destructive');
    // Only the clock jumps ahead and no timer runs, as when the program is busy. A comparison of
    // times would let this press through.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 5_000);
    agree();
    clock.mockRestore();
    expect(answers).toEqual([]);
});

it('withdrawn questions are declined, and the buttons that are left do nothing', () => {
    ask('First');
    ask('Second');
    const buttons = [{ text: 'Not really', style: 'cancel' as const, onPress: () => answers.push('no') }];
    turns.show('Enjoying it?', undefined, buttons, () => answers.push('nothing said'));
    turns.withdrawAll();
    // The dialog of 'First' is still on the screen, but its question has left the line.
    agree();
    ask('Third');
    expect([shown(), answers]).toEqual([
        ['First', 'Third'],
        ['First no', 'Second no', 'nothing said'],
    ]);
});
