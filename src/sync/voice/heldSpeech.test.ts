/*
 * Runs the module through three starts of the app that share one fake device. The first start
 * leaves speech behind, the second takes part of it while new speech is being held, and the third
 * shows what then remains.
 */
import { expect, it, vi } from 'vitest';
import { createStore } from 'zustand/vanilla';
import type { HeldSpeech } from '../storage/persistence';

/**
 * Hoisted, because vi.mock is moved above ordinary declarations and its factory uses this object.
 */
const device = vi.hoisted(() => ({ speech: [] as readonly unknown[] }));
vi.mock('../storage/persistence', () => ({
    loadHeldSpeech: () => device.speech,
    saveHeldSpeech: (speech: readonly unknown[]) => {
        device.speech = speech;
    },
}));

/** Loads the module anew, as after the phone has ended the app. */
const startApp = () => {
    vi.resetModules();
    return import('./heldSpeech');
};
const speech = (sessionId: string, text: string | null): HeldSpeech => ({ sessionId, text });

it('gives each session what the last start has left of it, once, while more is being said', async () => {
    const words = createStore<{ held: HeldSpeech[] }>(() => ({ held: [] }));
    const first = await startApp();
    first.copyHeldSpeech(words, ({ held }) => held);
    words.setState({ held: [speech('a', 'Sent'), speech('a', 'Held'), speech('later', null)] });
    words.setState(({ held }) => ({ held: held.slice(1) }));

    const second = await startApp();
    const command = createStore<{ held: HeldSpeech | null }>(() => ({ held: null }));
    second.copyHeldSpeech(command, ({ held }) => [held]);
    command.setState({ held: speech('b', 'New') });
    const isKnown = (id: string) => id !== 'later';
    expect([second.takeLeftSpeech(isKnown), second.takeLeftSpeech(isKnown)]).toEqual([[speech('a', 'Held')], []]);
    // Speech of the unknown session stays on the device, ahead of what is held now.
    expect(device.speech).toEqual([speech('later', null), speech('b', 'New')]);
    // A null entry is filtered out, so the copy of 'New' leaves the device too.
    command.setState({ held: null });
    expect((await startApp()).takeLeftSpeech(() => true)).toEqual([speech('later', null)]);
});
