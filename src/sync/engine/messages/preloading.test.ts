/*
 * Checks with played loads that a new preload aborts the one before it, unless that one has been
 * taken.
 */
import { expect, it, vi } from 'vitest';
import { SessionMessagePreloader } from './preloading';

it('loads one session at a time and hands a running load over', async () => {
    const signals: Record<string, AbortSignal> = {};
    const load = vi.fn((id: string, signal: AbortSignal) => {
        signals[id] = signal;
        return new Promise<boolean>((resolve) => setTimeout(() => resolve(true), 5));
    });
    const preloader = new SessionMessagePreloader(load);
    preloader.preload('a');
    preloader.preload('a');
    expect(load).toHaveBeenCalledTimes(1);
    preloader.preload('b');
    expect(signals.a?.aborted).toBe(true);

    // The aborted load is forgotten, so there is nothing to wait for.
    expect(preloader.take('a')).toBeUndefined();
    const taken = preloader.take('b');
    // Would abort b if b were still the preloader's own.
    preloader.preload('c');
    expect(signals.b?.aborted).toBe(false);
    expect(await taken).toBe(true);
    preloader.cancel('c');
    expect(signals.c?.aborted).toBe(true);
});

// The rejection becomes false, on which fetchMessages goes on to fetch by itself.
it('a failed load counts as none', async () => {
    const preloader = new SessionMessagePreloader(() => Promise.reject(new Error('offline')));
    preloader.preload('a');
    expect(await preloader.take('a')).toBe(false);
});
