import { describe, expect, it } from 'vitest';
import { serializeForLogs } from './serializeForLogs';

describe('serializeForLogs', () => {
    it.each([
        ['text', 'text'],
        [7, '7'],
        [10n, '10'],
        [Symbol('s'), 'Symbol(s)'],
        [{ a: [1, 'b', null], c: undefined }, '{a: [1, "b", null], c: undefined}'],
        [[], '[]'],
        [new Uint8Array([1, 2]), 'Uint8Array(2 bytes)'],
        [new Map([['k', new Set([1])]]), '{k: [1]}'],
        [new Date(Number.NaN), 'Invalid Date'],
    ])('writes %s', (value, text) => expect(serializeForLogs(value)).toBe(text));

    it('hides secrets at every depth', () => {
        const settings = { token: 't0', deep: [{ secret: 's0', encryptionKey: new Uint8Array(32) }] };
        const text = serializeForLogs({ settings, inferenceOpenAIKey: 'k0', other: { inferenceOpenAIKey: null } });
        expect(text).toBe(
            '{settings: {token: [hidden], deep: [{secret: [hidden], encryptionKey: [hidden]}]}, inferenceOpenAIKey: [hidden], other: {inferenceOpenAIKey: null}}',
        );
    });

    it('ends for circular, deep, huge and hostile values', () => {
        const circular: Record<string, unknown> = {};
        circular.self = circular;
        expect(serializeForLogs(circular)).toBe('{self: [circular]}');

        let deep: unknown = 'bottom';
        for (let level = 0; level < 10_000; level++) deep = { deep };
        expect(serializeForLogs(deep).length).toBeLessThan(100);

        const wide = Array.from({ length: 30 }, () => Array(1000).fill('word'.repeat(1000)));
        expect(serializeForLogs([wide, wide]).length).toBeLessThan(10_000);
        expect(serializeForLogs('x'.repeat(1e6)).length).toBeLessThan(5000);

        const hostile = {
            get broken() {
                throw new Error('no');
            },
        };
        expect(serializeForLogs(hostile)).toContain('[unreadable]');
        expect(serializeForLogs(new Error('reason'))).toContain('Error: reason');
    });
});
