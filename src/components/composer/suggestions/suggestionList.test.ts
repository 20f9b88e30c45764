/*
 * Drives a `SuggestionList` with fake fetchers and reads its state as a short string, in which the
 * marked suggestion is the capital letter. `type` sets a word and waits a turn before it reads,
 * while tests of slow searches hold back the answers and release them by hand.
 */
import { setTimeout as turn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { type SuggestionFetcher, SuggestionList } from './suggestionList';

const rows = (letters: string) => [...letters].map((key) => ({ key, text: key, component: null }));

/** Each letter of a word becomes one suggestion. */
function follow(fetch: SuggestionFetcher = async (word) => rows(word.replace('-', '')), clampSelection = true) {
    const list = new SuggestionList();
    const source = list.follow(fetch, { clampSelection, autoSelectFirst: true });
    const shown = () => {
        const { suggestions, selected } = list.getState();
        return suggestions.map(({ key }, index) => (index === selected ? key.toUpperCase() : key)).join('');
    };
    const type = async (word: string | null) => {
        source.setWord(word);
        // The fetcher answers through promises, so the list changes only after their callbacks
        // have run.
        await turn(0);
        return shown();
    };
    return { list, source, shown, type };
}

it('keeps the mark at its place, round the ends and through a pause', async () => {
    const { list, shown, type } = follow();
    expect(await type('abc')).toBe('Abc');
    list.move(-1, true);
    // From index 2 the mark is clamped to 1 by the two rows of "de". It then stays at 1 for "fgh",
    // as the earlier index is not remembered.
    expect([shown(), await type('de'), await type(null), await type('fgh')]).toEqual(['abC', 'dE', 'dE', 'fGh']);
    list.move(1, true);
    list.move(1, false);
    expect(shown()).toBe('fgH');
    list.move(1, true);
    // "-" yields no rows, so nothing can be marked and the index becomes -1.
    expect([shown(), await type('-'), list.getState().selected]).toEqual(['Fgh', '', -1]);
});

it('knows whether its list belongs to the word that is being typed', async () => {
    const { list, type } = follow();
    const past: unknown[] = [];
    for (const word of ['ab', null, 'cd']) {
        await type(word);
        past.push(Boolean(list.getState().isPast));
    }
    expect(past).toEqual([false, true, false]);
});

it('can let the mark follow its suggestion instead', async () => {
    const { list, type } = follow(undefined, false);
    await type('abc');
    list.move(1, true);
    // The mark follows "b" from index 1 to 2. "xy" has no "b", so the index is clamped to 1.
    expect([await type('cab'), await type('xy')]).toEqual(['caB', 'xY']);
});

it('shows what a long search has found so far, until a newer word waits', async () => {
    const shows: ((letters: string) => void)[] = [];
    const { type, shown } = follow((_word, _signal, show) => {
        shows.push((letters) => show(rows(letters)));
        return new Promise(() => {});
    });
    await type('@a');
    shows[0]!('xy');
    expect([shown(), await type('@ab')]).toEqual(['Xy', 'Xy']);
    shows[0]!('z');
    expect(shown()).toBe('Xy');
});

it('fetches one word at a time, and keeps its list when a search gives up for a newer word', async () => {
    const asked: { word: string; signal: AbortSignal; answer(letters: string | null): void }[] = [];
    const { source, type, shown } = follow(
        (word, signal) =>
            new Promise((resolve) => {
                asked.push({ word, signal, answer: (letters) => resolve(letters === null ? null : rows(letters)) });
            }),
    );
    await type('@');
    await type('@a');
    // A full answer still counts after its signal was aborted; only null leaves the list as it
    // was.
    asked[0]!.answer('ab');
    await turn(0);
    await type('@ab');
    await type('@abc');
    expect([shown(), asked[1]!.signal.aborted]).toEqual(['Ab', true]);
    asked[1]!.answer(null);
    await turn(0);
    expect([shown(), asked.map(({ word }) => word)]).toEqual(['Ab', ['@', '@a', '@abc']]);

    // The composer now belongs to another session.
    source.stop();
    // Once stopped, a source ignores even a full answer.
    asked[2]!.answer('xyz');
    await turn(0);
    expect(shown()).toBe('Ab');
});
