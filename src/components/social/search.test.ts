/*
 * Runs the search on fake timers, so that pauses, slow answers and retries can be checked to the
 * millisecond. `play` records the texts that were asked for and the states that were reported; the
 * tests type, let time pass and compare both records.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createSearch, type SearchState } from './search';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function play(answer: (query: string) => Promise<string[]>) {
    const asked: string[] = [];
    const states: SearchState<string>[] = [];
    const search = createSearch(
        (query) => {
            asked.push(query);
            return answer(query);
        },
        (state) => states.push(state),
    );
    const type = async (text: string, thenWait: number) => {
        search.setQuery(text);
        // The async variant also lets promise callbacks run between timers. Without that, no
        // answer would arrive and no retry would be set.
        await vi.advanceTimersByTimeAsync(thenWait);
    };
    return { search, asked, states, type };
}
const slowly = (query: string) => new Promise<string[]>((resolve) => setTimeout(resolve, 1_000, [`${query}!`]));

it('waits for a pause, keeps old results meanwhile, and asks for no text twice', async () => {
    const { asked, states, type } = play(slowly);
    // 299 ms is one short of the pause, so `a` is not asked for. `ad` is asked for after 300 ms
    // and answered after 1,300.
    await type('a', 299);
    await type('ad', 1_300);
    await type('ad ', 100);
    expect(states.at(-1)).toEqual({ results: ['ad!'], isSearching: true });
    await type('  ', 2_000);
    expect(states.at(-1)).toEqual({ results: [], isSearching: false });
    await type('ad', 0);
    expect(states.at(-1)).toEqual({ results: ['ad!'], isSearching: false });
    expect(asked).toEqual(['ad']);
});

it('looks up a name that was typed during a search, and never shows the late answer for it', async () => {
    const { asked, states, type } = play(slowly);
    await type('gr', 400);
    await type('linus', 500);
    expect(asked).toEqual(['gr']);
    // `gr` is asked for at 300 ms and answered at 1,300. The pause of `linus` ended at 700, so its
    // search starts right then and is answered at 2,300, which is 900 + 1,400.
    await vi.advanceTimersByTimeAsync(1_400);
    expect(states.filter(({ isSearching }) => !isSearching)).toEqual([{ results: ['linus!'], isSearching: false }]);
    await type('gr', 0);
    expect(states.at(-1)?.results).toEqual(['gr!']);
});

it('tries again with growing waits, until the text changes or the screen closes', async () => {
    const { search, asked, type } = play(() => Promise.reject(new Error('offline')));
    // One request after the pause and seven retries make 8. The sixth wait would be 32 s, but is
    // cut to 30.
    await type('a', 300 + (1 + 2 + 4 + 8 + 16 + 30 + 30) * 1_000);
    expect(asked).toHaveLength(8);
    await type('b', 1_300);
    search.stop();
    await vi.advanceTimersByTimeAsync(100_000);
    expect(asked.slice(8)).toEqual(['b', 'b']);
});
