import { type Fold, touch } from './entries';
import type { ReducerMessage, ReducerState } from './state';
import type { TracedMessage } from './tracer';

/**
 * Claude Code writes some words down twice. What was sent from an app while the agent worked comes back when the agent
 * takes it from its queue, and nothing but the words connects the two. The last answer comes back as the result of the
 * turn. Each message accounts for one repetition within its turn, so what somebody says twice shows twice.
 */

const keyOf = (text: string): string => text.trim();

function add(messages: Map<string, ReducerMessage[]>, entry: ReducerMessage): void {
    const key = keyOf(entry.text!);
    const others = messages.get(key);
    if (others) others.push(entry);
    else messages.set(key, [entry]);
}

/** Call this with each new text of the main transcript. */
export function noteWords({ state }: Fold, entry: ReducerMessage, { mayRepeat }: TracedMessage): void {
    const { said, repeating, turnEnds } = state.words;
    if (entry.endsTurn) turnEnds.push(entry.order);
    if (mayRepeat) add(repeating, entry);
    // What was typed at the computer has the harness's own id.
    else if (!entry.claudeUuid) add(said, entry);
}

/**
 * Removes the messages that only repeat another one, and returns their ids. Pages arrive newest first, so a repetition
 * may have been shown for a while.
 */
export function takeOutRepetitions(fold: Fold): string[] {
    const { state, changed } = fold;
    const { said, repeating } = state.words;
    if (repeating.size === 0) return [];
    const keys = new Set<string>();
    for (const id of changed) {
        const text = state.messages.get(id)?.text;
        if (text !== undefined) keys.add(keyOf(text));
    }
    const removed: string[] = [];
    for (const key of keys) {
        const originals = said.get(key);
        const repetitions = repeating.get(key);
        if (!originals || !repetitions) continue;
        originals.sort(byOrder);
        for (const repetition of repetitions.sort(byOrder)) {
            const place = findOriginal(state, originals, repetition);
            if (place < 0) continue;
            const [original] = originals.splice(place, 1);
            if (repetition.endsTurn && !original!.endsTurn) {
                // Only the result of the turn may tell that this was its answer.
                original!.endsTurn = true;
                touch(fold, original!);
            }
            state.messages.delete(repetition.id);
            removed.push(repetition.id);
        }
        const left = repetitions.filter(({ id }) => state.messages.has(id));
        if (left.length > 0) repeating.set(key, left);
        else repeating.delete(key);
    }
    return removed;
}

const byOrder = (left: ReducerMessage, right: ReducerMessage): number => left.order - right.order;

function findOriginal(
    { messages, words }: ReducerState,
    originals: readonly ReducerMessage[],
    { role, order }: ReducerMessage,
): number {
    const turnStart = words.turnEnds.reduce((latest, end) => (end < order && end > latest ? end : latest), 0);
    return originals.findLastIndex(
        (one) =>
            one.role === role &&
            one.order >= turnStart &&
            one.order < order &&
            // A message that was never sent has not come back either.
            messages.has(one.id) &&
            !one.isUnsent &&
            one.sendError === undefined,
    );
}
