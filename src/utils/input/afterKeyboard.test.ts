/*
 * Tests that a popup opens exactly once, whether the keyboard reports its closing or the longest
 * wait runs out, and not at all once it is called off. A fake keyboard keeps its listeners in a
 * set, and fake timers move the clock, so no test really waits.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { afterKeyboard } from './afterKeyboard';

// Must come before `afterKeyboard` runs, or its timeout would be a real one.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function ask(isVisible: boolean) {
    const listeners = new Set<() => void>();
    const [open, dismiss, blur] = [vi.fn(), vi.fn(), vi.fn()];
    const onDidHide = (listener: () => void) => {
        listeners.add(listener);
        return () => listeners.delete(listener);
    };
    const cancel = afterKeyboard({ isVisible: () => isVisible, onDidHide, dismiss }, open, blur);
    // `hide` calls whoever still listens, so it does nothing after the listener has unsubscribed.
    return { open, dismiss, blur, cancel, hide: () => [...listeners].map((listener) => listener()) };
}

it('opens at once without a keyboard, and leaves the focus alone', () => {
    const { open, blur } = ask(false);
    expect([open.mock.calls.length, blur.mock.calls.length]).toEqual([1, 0]);
});

it.each([
    ['the keyboard has gone', 100, 1],
    ['it never says so', 420, 0],
])('opens once when %s', (_, ms, openedByEvent) => {
    const { open, dismiss, hide } = ask(true);
    // Stops 1 ms early, at 99 or 419: the keyboard has been told to close, but nothing is open
    // yet.
    vi.advanceTimersByTime(ms - 1);
    expect([open.mock.calls.length, dismiss.mock.calls.length]).toEqual([0, 1]);
    if (openedByEvent) hide();
    vi.advanceTimersByTime(1);
    expect(open).toHaveBeenCalledOnce();
    // A late event and the leftover timer must not open it again.
    hide();
    vi.runAllTimers();
    expect(open).toHaveBeenCalledOnce();
});

it('can be called off', () => {
    const { open, cancel, hide } = ask(true);
    cancel();
    hide();
    vi.runAllTimers();
    expect(open).not.toHaveBeenCalled();
});
