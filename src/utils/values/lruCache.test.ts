/*
 * Fills small caches past their limits of entries and weight, and checks which keys remain.
 */
import { expect, test } from 'vitest';
import { LruCache } from './lruCache';

const kept = (cache: LruCache<number>) => [...'abcd'].filter((key) => cache.get(key) !== undefined).join('');

test('what was used longest ago goes first', () => {
    const cache = new LruCache<number>(2);
    cache.set('a', 0);
    cache.set('b', 0);
    cache.get('a');
    cache.set('c', 0);
    expect(kept(cache)).toBe('ac');
});

test('weights count once, and what is too heavy pushes nothing out', () => {
    const cache = new LruCache<number>(9, 10);
    // 'a' is set twice but weighs 3 only once, so the sum is 9.
    for (const key of 'aabc') cache.set(key, 0, 3);
    // The earlier 'c' goes although its heavier successor is refused.
    cache.set('c', 0, 11);
    expect(kept(cache)).toBe('ab');
    // 6 + 7 is over 10, so the older 'a' has to go.
    cache.set('d', 0, 7);
    expect(kept(cache)).toBe('bd');
});
