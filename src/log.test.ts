/*
 * Checks what callers of `Logger` rely on: the limit on lines, the level prefixes, the hand-over
 * to the console capture, and the unsubscribing of listeners.
 */
import { describe, expect, it, vi } from 'vitest';
import { Logger, MAX_APP_LOG_ENTRIES } from './log';

describe('Logger', () => {
    it('keeps the newest lines', () => {
        const log = new Logger();
        for (let line = 0; line <= MAX_APP_LOG_ENTRIES; line++) log.append(`line ${line}`);
        expect(log.getCount()).toBe(MAX_APP_LOG_ENTRIES);
        expect(log.getLogs()[0]).toBe('line 1');
        // Shortens only the returned copy, so the newest line must still be there afterwards.
        log.getLogs().pop();
        expect(log.getLogs().at(-1)).toBe(`line ${MAX_APP_LOG_ENTRIES}`);
    });

    it('names the level of console lines', () => {
        const log = new Logger();
        log.captureFormatted('warn', 'careful');
        log.captureFormatted('log', 'plain');
        log.captureConsole('error', ['first', 2]);
        expect(log.getLogs()).toEqual(['[warn] careful', 'plain', '[error] first\n2']);
    });

    it('leaves a line to the console capture while that runs', () => {
        const output = vi.spyOn(console, 'log').mockImplementation(() => {});
        const log = new Logger();
        log.log('before');
        log.setConsoleCaptureEnabled(true);
        log.log('after');
        expect(log.getLogs()).toEqual(['before']);
        // Both lines reach the console, but nothing here feeds the captured one back, so only
        // `before` is stored.
        expect(output.mock.calls).toEqual([['before'], ['after']]);
        output.mockRestore();
    });

    it('removes one registration of a listener, once', () => {
        const log = new Logger();
        const listener = vi.fn();
        const unsubscribe = log.onChange(listener);
        log.onChange(listener);
        unsubscribe();
        // The second call must leave the other registration alone: `append` and `clear` then each
        // reach the listener once, which makes two calls.
        unsubscribe();
        log.append('a');
        log.clear();
        expect(listener).toHaveBeenCalledTimes(2);
    });
});
