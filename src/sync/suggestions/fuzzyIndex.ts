import Fuse from 'fuse.js';
import { createBreather } from '@/utils/async/breather';
import { createSieve } from './sieve';

/** How many entries are searched at a time. A phone needs only a few milliseconds for them. */
const SLICE_LENGTH = 32;
/**
 * How long the search runs before it lets other work in. Even with the last slice and a garbage collection on top, this
 * stays within a frame.
 */
const STRETCH_MS = 4;
/**
 * When a long search shows its first results. Further results come at growing intervals, because the user may be about
 * to tap one.
 */
const FIRST_GLIMPSE_MS = 150;

export interface FuzzyOptions<Entry> {
    keys: { name: keyof Entry & string; weight: number }[];
    threshold: number;
}

export const fuseOptions = <Entry>(options: FuzzyOptions<Entry>) => ({
    ...options,
    includeScore: true,
    shouldSort: true,
    minMatchCharLength: 1,
    ignoreLocation: true,
    useExtendedSearch: true,
});

export interface SearchWatch<Entry> {
    /** Ends the search. */
    signal?: AbortSignal;
    /** Shows the best so far of a search that takes long. */
    onGlimpse?: (best: Entry[]) => void;
}

/** As much of a list as a search needs. */
export interface Entries<Entry> {
    readonly length: number;
    slice(from: number, to: number): Entry[];
}

/**
 * A fuzzy search that never holds up typing: it goes in slices between turns of the event loop. An entry's score does
 * not depend on the others, so the slices together find what one search would. Nothing is kept for an entry.
 */
export class FuzzyIndex<Entry> {
    constructor(
        private readonly entries: Entries<Entry>,
        private readonly options: FuzzyOptions<Entry>,
    ) {}

    /** The best first, and among equals the earlier one. Null when the signal has ended the search. */
    async search(
        query: string,
        limit: number,
        { signal, onGlimpse }: SearchWatch<Entry> = {},
    ): Promise<Entry[] | null> {
        const begin = performance.now();
        let nextGlimpse = FIRST_GLIMPSE_MS;
        const breathe = createBreather(STRETCH_MS);
        const mayMatch = createSieve(query, this.options.threshold);
        // One instance for all slices: each new one would leave garbage that survives the first collections.
        const fuse = new Fuse<Entry>([], fuseOptions(this.options));
        const best: { item: Entry; score: number }[] = [];
        for (let start = 0; start < this.entries.length; start += SLICE_LENGTH) {
            if (signal?.aborted) return null;
            for (const { item, score = 1 } of this.searchSlice(start, query, mayMatch, fuse)) {
                let place = best.length;
                while (place > 0 && best[place - 1]!.score > score) place--;
                if (place >= limit) break;
                best.splice(place, 0, { item, score });
                if (best.length > limit) best.pop();
            }
            const passed = performance.now() - begin;
            if (passed >= nextGlimpse && best.length > 0) {
                nextGlimpse = 2 * passed;
                onGlimpse?.(best.map(({ item }) => item));
            }
            await breathe();
        }
        return best.map(({ item }) => item);
    }

    private searchSlice(start: number, query: string, mayMatch: (text: string) => boolean, fuse: Fuse<Entry>) {
        const { keys } = this.options;
        const textOf = (entry: Entry) => keys.reduce((text, { name }) => `${text}${entry[name]}\n`, '').toLowerCase();
        const candidates = this.entries.slice(start, start + SLICE_LENGTH).filter((entry) => mayMatch(textOf(entry)));
        if (candidates.length === 0) return [];
        fuse.setCollection(candidates);
        return fuse.search(query);
    }
}
