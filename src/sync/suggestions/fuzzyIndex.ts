import Fuse, { type FuseOptionKey } from 'fuse.js';
import { createBreather } from '@/utils/breather';

/** So few that a phone is through one slice in a few milliseconds. */
const SLICE_LENGTH = 32;
/** With the slice that overruns it, and a collection of garbage, this stays within a frame. */
const STRETCH_MS = 6;

export interface FuzzyOptions<Entry> {
    keys: FuseOptionKey<Entry>[];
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

/**
 * A fuzzy search that never holds up typing: it is built and searched in slices between turns of the event loop. An
 * entry's score does not depend on the others, so the slices together find what one index would.
 */
export class FuzzyIndex<Entry> {
    private constructor(private readonly slices: readonly Fuse<Entry>[]) {}

    static async build<Entry>(entries: readonly Entry[], options: FuzzyOptions<Entry>): Promise<FuzzyIndex<Entry>> {
        const breathe = createBreather(STRETCH_MS);
        const settings = fuseOptions(options);
        const slices: Fuse<Entry>[] = [];
        for (let start = 0; start < entries.length; start += SLICE_LENGTH) {
            slices.push(new Fuse(entries.slice(start, start + SLICE_LENGTH), settings));
            await breathe();
        }
        return new FuzzyIndex(slices);
    }

    /** The best first, and among equals the earlier one. Null when the signal has ended the search. */
    async search(query: string, limit: number, signal?: AbortSignal): Promise<Entry[] | null> {
        const breathe = createBreather(STRETCH_MS);
        const best: { item: Entry; score: number }[] = [];
        for (const slice of this.slices) {
            if (signal?.aborted) return null;
            for (const { item, score = 1 } of slice.search(query)) {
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
}
