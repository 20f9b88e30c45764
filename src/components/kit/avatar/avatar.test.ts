/*
 * Pins down the generated avatars: hashes, positions and colours for known ids, the joined text of
 * the shape paths and of the gradients, and the choice and sizes of the harness badge. The
 * expected numbers stand for pictures already in use, so a failing one points to a changed
 * picture.
 */
import { expect, it } from 'vitest';
import { angularShapes } from './angularShapes';
import { hashCode, pickColorPair, pickGradient, pickShape, shapePath } from './avatarPick';
import { normalizeAvatarStyle } from './avatarStyle';
import { gradients } from './gradients';
import { harnessBadgeSizes, resolveAvatarHarness } from './harnessBadge';
import { organicShapes } from './organicShapes';
import { quarteredShapes } from './quarteredShapes';

// For abc the hash 96354 leaves 174 when divided by 420 shapes and 54 when divided by 100
// gradients. The background comes from a second hash, of the id with "color" appended.
it.each([
    { id: 'abc', hash: 96354, shape: 174, gradient: 54, background: '#047857' },
    { id: '', hash: 0, shape: 0, gradient: 0, background: '#047857' },
    // The hash of this text is -2³¹, the only 32-bit number whose absolute value does not fit into 32 bits.
    { id: 'polygenelubricants', hash: 2 ** 31, shape: 128, gradient: 48, background: '#C026D3' },
])('gives "$id" the picture that it has everywhere', ({ id, hash, shape, gradient, background }) => {
    expect(hashCode(id)).toBe(hash);
    expect(pickShape(id)).toBe(shape);
    expect(pickGradient(id)).toBe(gradient);
    expect(pickColorPair(id, false).background).toBe(background);
});

it('draws each picture once, and as in every version before', () => {
    expect([organicShapes, quarteredShapes, angularShapes].map(({ length }) => length)).toEqual([262, 40, 118]);
    // 420 is 262 + 40 + 118, so each position is drawn once.
    const paths = Array.from({ length: 420 }, (_, position) => shapePath(position));
    expect(new Set(paths).size).toBe(420);
    // People know their sessions by these pictures. A new number here means that they have changed for everybody.
    expect(hashCode(paths.join())).toBe(1782053110);
    expect(new Set(gradients.map((gradient) => JSON.stringify(gradient))).size).toBe(100);
    expect(hashCode(JSON.stringify(gradients))).toBe(1688913279);
});

it('falls back to the first style for one it does not know', () => {
    expect(['gradient', 'pixelated', '', undefined].map(normalizeAvatarStyle)).toEqual([
        'gradient',
        'brutalist',
        'brutalist',
        'brutalist',
    ]);
});

it('puts the client of a session before its flavour on the badge', () => {
    expect(resolveAvatarHarness('claude', 'kez')).toBe('kez');
    // The client cli is not kez, so the flavour decides.
    expect(resolveAvatarHarness('codex', 'cli')).toBe('codex');
    expect(resolveAvatarHarness('gemini', null)).toBeUndefined();
    // 28 * 0.42 = 11.76 and 28 * 0.36 = 10.08 round to 12 and 10.
    expect(harnessBadgeSizes(28, 'kez')).toEqual({ circleSize: 12, iconSize: 10, iconHeight: 4 });
    expect(harnessBadgeSizes(60, 'agy')).toEqual({ circleSize: 25, iconSize: 25, iconHeight: 25 });
});
