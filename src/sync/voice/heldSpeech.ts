import type { StoreApi } from 'zustand/vanilla';
import { type HeldSpeech, loadHeldSpeech, saveHeldSpeech } from '../storage/persistence';

const held = new Map<object, readonly HeldSpeech[]>();
/** What an earlier start of the app has left on the device. Null until it is read. */
let left: readonly HeldSpeech[] | null = null;

/**
 * Keeps a copy on the device of what was said and is neither sent nor in a composer, for as long as the state holds it:
 * the phone may end the app at any moment.
 */
export function copyHeldSpeech<State>(
    { subscribe }: Pick<StoreApi<State>, 'subscribe'>,
    select: (state: State) => readonly (HeldSpeech | null | undefined)[],
): void {
    const owner = {};
    subscribe((state) => {
        const speech = select(state).filter((held) => held != null);
        const before = held.get(owner) ?? [];
        if (speech.length === before.length && speech.every((one, at) => one === before[at])) return;
        held.set(owner, speech);
        save();
    });
}

/** Returns what the last start of the app has left of these sessions, once. */
export function takeLeftSpeech(isKnown: (sessionId: string) => boolean): readonly HeldSpeech[] {
    const taken = readLeft().filter(({ sessionId }) => isKnown(sessionId));
    if (taken.length === 0) return taken;
    left = readLeft().filter((speech) => !taken.includes(speech));
    save();
    return taken;
}

function readLeft(): readonly HeldSpeech[] {
    left ??= loadHeldSpeech();
    return left;
}

function save(): void {
    saveHeldSpeech([...readLeft(), ...[...held.values()].flat()].map(({ sessionId, text }) => ({ sessionId, text })));
}
