/*
 * Checks that long requests are filled to their end, and that UUIDs have the right form and
 * differ.
 */
import { expect, it } from 'vitest';
import { random } from './random';

it('fills more bytes than the browser gives at once', () => {
    const bytes = random.bytes(200_000);
    expect(bytes).toHaveLength(200_000);
    // The starts follow the 65,536-byte pieces, so a skipped piece would show as 100 zeros.
    for (const start of [0, 65_536, 131_072, 199_900]) {
        expect(bytes.subarray(start, start + 100).some((byte) => byte !== 0)).toBe(true);
    }
});

it('makes version 4 UUIDs', () => {
    const ids = Array.from({ length: 50 }, () => random.uuid());
    for (const id of ids) expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
    expect(new Set(ids).size).toBe(50);
});
