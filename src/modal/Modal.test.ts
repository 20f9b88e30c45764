/*
 * Checks how `ModalManager` shares dialogs between the phone and its own stack, and that each
 * question gets an answer however its dialog ends. The system dialog is a mock that only records
 * calls, so a test answers by pressing a recorded button or by calling `answer` with an id from
 * the stack. Each test starts with a new, mounted manager.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ModalManager } from './Modal';

/**
 * Vitest moves `vi.mock` above the imports, so its factory can use this object only because
 * `vi.hoisted` creates it just as early.
 */
const systemDialog = vi.hoisted(() => ({ mostButtons: 3, show: vi.fn(), withdrawAll: vi.fn() }));
vi.mock('@/platform/system/systemDialog', () => ({ systemDialog }));

let modal: ModalManager;
const types = () => modal.getStack().map(({ type }) => type);

beforeEach(() => {
    systemDialog.mostButtons = 3;
    systemDialog.show.mockReset();
    modal = new ModalManager();
    modal.mount();
});

it('leaves to the phone what its dialog can show, and shows longer menus itself', () => {
    // Without the first entry three buttons remain, which equals `mostButtons` and still goes to
    // the phone. All four exceed it and land on the stack.
    const buttons = ['Rename', 'Archive', 'Delete', 'Cancel'].map((text) => ({ text }));
    modal.alert('Session', undefined, buttons.slice(1));
    expect(systemDialog.show).toHaveBeenCalledExactlyOnceWith('Session', undefined, buttons.slice(1));
    modal.alert('Session', undefined, buttons);
    expect(modal.getStack()).toMatchObject([{ type: 'alert', buttons }]);
});

it('never shows a dialog without a button to close it', () => {
    modal.alert('Saved', 'On your computer', []);
    expect(systemDialog.show).toHaveBeenCalledWith('Saved', 'On your computer', [{ text: 'OK' }]);
});

it.each([3, 0])('resolves a question by its buttons where %i fit into a system dialog', async (mostButtons) => {
    systemDialog.mostButtons = mostButtons;
    // Each question is answered before the next one is asked. Otherwise the second, with the same
    // words, would count as a double tap.
    const answers = [true, false].map((answer) => {
        const asked = modal.confirm('Delete?', undefined, { destructive: true });
        const [cancel, confirm] = systemDialog.show.mock.lastCall?.[2] ?? [];
        if (mostButtons) (answer ? confirm : cancel).onPress();
        else modal.answer(modal.getStack().at(-1)?.id ?? '', answer);
        return asked;
    });
    expect(await Promise.all(answers)).toEqual([true, false]);
});

it('finds who waits for an answer, in whatever order answers come', async () => {
    const first = modal.prompt('First');
    const second = modal.prompt('Second');
    const third = modal.prompt('Third');
    // The ids are read before any answer, because each answer takes its entry off the stack.
    const [firstId = '', secondId = ''] = modal.getStack().map(({ id }) => id);
    modal.answer(firstId, ' typed ');
    modal.answer(firstId, 'again');
    // An empty text is an answer of its own and must not turn into null.
    modal.answer(secondId, '');
    expect(modal.dismissTop()).toBe(true);
    expect(await Promise.all([first, second, third])).toEqual([' typed ', '', null]);
});

it('asks once after a double tap', async () => {
    const first = modal.prompt('Paste link', 'From your computer');
    // The repeated prompt never reaches the stack, so it resolves to null at once while the first
    // stays open.
    expect(await modal.prompt('Paste link', 'From your computer')).toBeNull();
    modal.answer(modal.getStack()[0]?.id ?? '', 'a link');
    expect(await first).toBe('a link');
    expect(types()).toEqual([]);
});

it('asks again when the same words come later', () => {
    void modal.prompt('Rename');
    // The clock stands 500 ms ahead for the second prompt, so the same words no longer count as a
    // double tap.
    const now = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 500);
    void modal.prompt('Rename');
    now.mockRestore();
    expect(types()).toEqual(['prompt', 'prompt']);
});

it('declines the questions that it closes', async () => {
    // With no room in the system dialog, `confirm` and `inquire` wait on the stack too, both as
    // type `confirm`.
    systemDialog.mostButtons = 0;
    const answers = Promise.all([modal.prompt('Name'), modal.confirm('Sure?'), modal.inquire('Enjoying it?')]);
    modal.show({ component: () => null });
    expect(types()).toEqual(['prompt', 'confirm', 'confirm', 'custom']);
    modal.hideAll();
    // Both questions are declined with null, but `confirm` turns everything except true into
    // false.
    expect(await answers).toEqual([null, false, null]);
    expect(types()).toEqual([]);
    expect(systemDialog.withdrawAll).toHaveBeenCalledOnce();
    expect(modal.dismissTop()).toBe(false);
});

it('answers at once while nothing can draw a dialog', async () => {
    const logged = vi.spyOn(console, 'error').mockReturnValue();
    const unmounted = new ModalManager();
    expect(await unmounted.prompt('Name')).toBeNull();
    expect(unmounted.show({ component: () => null })).toBe('');
    expect(logged).toHaveBeenCalledWith('ModalManager not initialized. Make sure ModalProvider is mounted.');
    logged.mockRestore();
});
