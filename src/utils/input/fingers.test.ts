import { expect, it } from 'vitest';
import { Fingers, Moments } from './fingers';

it.each<[string, [x: number, y: number, at: number][], number | null]>([
    ['alone', [[100, 100, 1_000]], 1_000],
    [
        'at once after another at the same place',
        [
            [100, 100, 1_000],
            [110, 130, 1_499],
        ],
        null,
    ],
    [
        'there after a rest',
        [
            [100, 100, 1_000],
            [110, 130, 1_500],
        ],
        1_500,
    ],
    [
        'at once, but elsewhere',
        [
            [100, 100, 1_000],
            [100, 148, 1_100],
        ],
        1_100,
    ],
    [
        'back from a tap elsewhere',
        [
            [100, 100, 1_000],
            [300, 100, 1_200],
            [100, 100, 1_400],
        ],
        null,
    ],
    [
        'again and again',
        [
            [100, 100, 1_000],
            [100, 100, 1_400],
            [100, 100, 1_800],
        ],
        null,
    ],
])('a finger that comes down %s', (_, touches, meantAt) => {
    const fingers = new Fingers();
    for (const touch of touches) fingers.cameDown(...touch);
    expect(fingers.meantAt()).toBe(meantAt);
});

it('a finger knows nothing of what has just happened, and what happens while it is held does not matter', () => {
    const moments = new Moments();
    for (const at of [1_000, 2_100, 2_400]) moments.note(at);
    expect([999, 1_000, 1_499, 1_500, 2_000, 2_350].map((at) => moments.haveSurprised(at))).toEqual([
        false,
        true,
        true,
        false,
        false,
        true,
    ]);
});
