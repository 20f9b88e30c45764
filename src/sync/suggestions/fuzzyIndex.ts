import Fuse, { type FuseIndex } from 'fuse.js';
import { createBreather } from '@/utils/breather';
import { createSieve } from './sieve';

/** So few that a phone is through one slice in a few milliseconds. */
const SLICE_LENGTH = 32;
/** With the slice that overruns it, and a collection of garbage, this stays within a frame. */
const STRETCH_MS = 6;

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

interface Slice<Entry> {
    entries: Entry[];
    index: FuseIndex<Entry>;
    /** Of each entry all that is searched, in small letters. */
    texts: string[];
}

/**
 * A fuzzy search that never holds up typing: it is built and searched in slices between turns of the event loop. An
 * entry's score does not depend on the others, so the slices together find what one index would.
 */
export class FuzzyIndex<Entry> {
    private constructor(
        private readonly slices: readonly Slice<Entry>[],
        private readonly options: FuzzyOptions<Entry>,
    ) {}

    static async build<Entry>(all: readonly Entry[], options: FuzzyOptions<Entry>): Promise<FuzzyIndex<Entry>> {
        const breathe = createBreather(STRETCH_MS);
        const { keys } = options;
        const textOf = (entry: Entry) =>
            keys
                .map(({ name }) => entry[name])
                .join('\n')
                .toLowerCase();
        const slices: Slice<Entry>[] = [];
        for (let start = 0; start < all.length; start += SLICE_LENGTH) {
            const entries = all.slice(start, start + SLICE_LENGTH);
            slices.push({ entries, index: Fuse.createIndex(keys, entries), texts: entries.map(textOf) });
            await breathe();
        }
        return new FuzzyIndex(slices, options);
    }

    /** The best first, and among equals the earlier one. Null when the signal has ended the search. */
    async search(query: string, limit: number, signal?: AbortSignal): Promise<Entry[] | null> {
        const breathe = createBreather(STRETCH_MS);
        const mayMatch = createSieve(query, this.options.threshold);
        const best: { item: Entry; score: number }[] = [];
        for (const slice of this.slices) {
            if (signal?.aborted) return null;
            for (const { item, score = 1 } of this.searchSlice(slice, query, mayMatch)) {
                let place = best.length;
                while (place > 0 && best[place - 1]!.score > score) place--;
                if (place >= limit) break;
                best.splice(place, 0, { item, score });
                if (best.length > limit) best.pop();
            }
            await breathe();
        }
        return best.map(({ item }) => item);
    }

    private searchSlice({ entries, index, texts }: Slice<Entry>, query: string, mayMatch: (text: string) => boolean) {
        const records = index.records.filter(({ i }) => mayMatch(texts[i]!));
        if (records.length === 0) return [];
        return new Fuse(entries, fuseOptions(this.options), Fuse.parseIndex({ keys: index.keys, records })).search(
            query,
        );
    }
}
