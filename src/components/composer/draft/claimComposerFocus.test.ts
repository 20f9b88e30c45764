/*
 * Checks when claimComposerFocus asks for the focus and when it stops, on a fake clock where an
 * animation frame is a 16 ms timer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { claimComposerFocus } from './claimComposerFocus';

beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, 16));
    vi.stubGlobal('cancelAnimationFrame', (frame: number) => clearTimeout(frame));
});
afterEach(() => {
    vi.unstubAllGlobals();
    vi.useRealTimers();
});

const newField = () => ({
    getText: () => 'abc',
    setTextAndSelection: vi.fn(),
    moveCaretToEnd: vi.fn(),
    focus: vi.fn(),
    blur: vi.fn(),
});

it('focuses a field that comes only after the claim', () => {
    const holder = { current: null as ReturnType<typeof newField> | null };
    claimComposerFocus(holder, { caretToEnd: true });
    holder.current = newField();
    // The requests fall at 0, 16 and 50 ms. The one at 0 found no field, so by 49 ms only the
    // frame has reached it.
    vi.advanceTimersByTime(49);
    expect(holder.current.focus).toHaveBeenCalledTimes(1);
    vi.runAllTimers();
    expect(holder.current.focus).toHaveBeenCalledTimes(2);
});

it('puts the caret behind the text, and does not take the focus back once it is called off', () => {
    const field = newField();
    claimComposerFocus({ current: field }, { caretToEnd: true })();
    // Both later requests were cancelled at once, so the single focus call is the one made during
    // the claim itself.
    vi.runAllTimers();
    expect(field.setTextAndSelection.mock.calls).toEqual([['abc', { start: 3, end: 3 }]]);
    expect(field.focus).toHaveBeenCalledTimes(1);
});
