/*
 * Compares the sieve with the real Fuse search on random texts and misspelt queries. Both use the
 * same threshold and the options of the fuzzy index, so a text that Fuse finds but the sieve holds
 * back fails the test.
 */
import Fuse from 'fuse.js';
import { expect, it } from 'vitest';
import { seededRandom } from '@/utils/seededRandom';
import { fuseOptions } from './fuzzyIndex';
import { createSieve } from './sieve';

it.each([0.3, 0.6])('holds back much, and nothing that the search finds within %d', (threshold) => {
    const random = seededRandom(5);
    const below = (count: number) => Math.floor(random() * count);
    // Spaces make queries of several words, and the capital F exercises the lowering of case.
    const letters = (count: number) => Array.from({ length: count }, () => 'abcdeF/. '[below(9)]).join('');
    const entries = Array.from({ length: 60 }, () => ({ text: letters(5 + below(40)) }));
    const fuse = new Fuse(entries, fuseOptions({ keys: [{ name: 'text', weight: 1 }], threshold }));
    let heldBack = 0;
    for (let round = 0; round < 600; round++) {
        // A part of an entry, with letters left out, put in and changed.
        let query = entries[below(entries.length)]!.text.slice(below(4), 5 + below(36));
        for (let slips = below(6); slips > 0; slips--) {
            const at = below(query.length);
            query = query.slice(0, at) + letters(below(2)) + query.slice(at + below(2));
        }
        const passes = createSieve(query, threshold);
        const found = new Set(fuse.search(query).map(({ item }) => item));
        const held = entries.filter(({ text }) => !passes(text.toLowerCase()));
        // The query stands in both arrays only so that a failure shows it.
        expect([query, held.filter((entry) => found.has(entry))]).toEqual([query, []]);
        heldBack += held.length;
    }
    // Without this, a sieve that lets everything through would pass. Each threshold makes 600 × 60
    // = 36,000 checks.
    expect(heldBack).toBeGreaterThan(2_000);
});
