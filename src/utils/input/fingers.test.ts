/*
 * Replays taps with explicit times through `cameDown` and checks whether the newest one counts as
 * a decision. The tables ask `meant` or `isLeftOver` once the touches are in. The later tests
 * shift `clocksApart` between touches, or let something change around a run of taps. Several times
 * lie exactly on a limit, so that a `<` turned into `<=` fails.
 */
import { expect, it } from 'vitest';
import { Fingers, Moments } from './fingers';

const here = [100, 100] as const;
/** Close enough to `here` for a double tap. */
const besideHere = [110, 130] as const;
const there = [300, 100] as const;
type Touch = [place: readonly [number, number], at: number];

it.each<[string, Touch[], isMeant: boolean]>([
    ['comes down for the first time', [[here, 1_000]], true],
    [
        'taps a second time',
        [
            [here, 1_000],
            [besideHere, 1_499],
        ],
        false,
    ],
    [
        'comes down at the same place after a rest',
        [
            [here, 1_000],
            [besideHere, 1_500],
        ],
        true,
    ],
    [
        'comes from another place',
        [
            [here, 1_000],
            [there, 1_100],
        ],
        true,
    ],
    [
        'comes back without a rest',
        [
            [here, 1_000],
            [there, 1_450],
            [here, 1_900],
        ],
        false,
    ],
])('a finger that %s decides: %s', (_, touches, isMeant) => {
    const fingers = new Fingers();
    for (const [[x, y], at] of touches) fingers.cameDown(x, y, at);
    // Nothing is new or moves here, so only earlier taps can spoil the newest. A gap of 500
    // forgets them, one of 499 or 450 does not: coming back at 1,900 still meets the tap of 1,000.
    expect(fingers.meant(0, new Moments())).toBe(isMeant);
});

it.each<[string, Touch[], isLeftOver: boolean]>([
    [
        'taps twice',
        [
            [here, 1_000],
            [besideHere, 1_150],
        ],
        true,
    ],
    [
        'taps each second',
        [
            [here, 0],
            [here, 1_000],
            [here, 2_000],
            [here, 3_000],
        ],
        true,
    ],
    [
        'taps on for long',
        [
            [here, 1_000],
            [here, 2_100],
            [here, 3_100],
        ],
        false,
    ],
    [
        'comes back after a pause',
        [
            [here, 1_000],
            [here, 2_500],
        ],
        false,
    ],
    [
        'has been elsewhere',
        [
            [here, 1_000],
            [there, 1_200],
            [here, 1_400],
        ],
        false,
    ],
    [
        'has known what stands there',
        [
            [here, 1_100],
            [here, 1_250],
        ],
        false,
    ],
])('a finger that %s is left over from before something came: %s', (_, touches, isLeftOver) => {
    const fingers = new Fingers();
    fingers.clocksApart = 5_000;
    for (const [[x, y], at] of touches) fingers.cameDown(x, y, at);
    // In touch time the thing came at 1,100 and is noticed from 3,100 on. Both limits are
    // exclusive: tapping that began at 1,100, or a tap at 3,100, is not left over.
    expect(fingers.isLeftOver(6_100, 2_000)).toBe(isLeftOver);
});

it('a finger that a busy phone has told of late has rested all the same, and knew no more than it did', () => {
    const fingers = new Fingers();
    fingers.clocksApart = 5_300;
    fingers.cameDown(...here, 1_000);
    // Touches are stored unconverted, so the gap stays 500, a rest. Converted on arrival they
    // would read 6,300 and 6,500, only 200 apart.
    fingers.clocksApart = 5_000;
    fingers.cameDown(...here, 1_500);
    expect([6_500, 6_501].map((knownSince) => fingers.meant(knownSince, new Moments()))).toEqual([true, false]);
});

/** Taps left and right from 1,000 to 1,900, and after a rest once more at 2,400. */
function ledFinger(): { fingers: Fingers; rests(): void } {
    const fingers = new Fingers();
    // The rest after 0 drops that tap, so the last look at the screen was at 1,000.
    for (const at of [0, 1_000, 1_450]) fingers.cameDown(...here, at);
    fingers.cameDown(...there, 1_900);
    return { fingers, rests: () => fingers.cameDown(...there, 2_400) };
}

it.each([
    ['seen before the first tap', 500, true],
    ['too new for the first tap', 501, false],
    ['new between the taps', 1_200, false],
    ['new since the last tap, but for too short a time', 1_901, false],
])('whoever taps on decides only what they knew when they began: %s', (_, at, isMeant) => {
    for (const happens of ['appears', 'moves', 'is uncovered'] as const) {
        const { fingers, rests } = ledFinger();
        const moves = new Moments();
        if (happens === 'moves') moves.note(at);
        if (happens === 'is uncovered') fingers.upheavals.note(at);
        // `Moments` allows 500 ms for noticing by itself, but `knownSince` must already contain
        // them: what appears at 500 is known from 1,000.
        const knownSince = happens === 'appears' ? at + 500 : 0;
        // A press is meant all the same if its row only moves after the finger has come down.
        const isHeld = happens !== 'appears' && at > 1_900;
        expect([happens, fingers.meant(knownSince, moves)]).toEqual([happens, isMeant || isHeld]);
        // Look and tap now both fall on 2,400, so only the change at 1,901, 499 earlier, is still
        // too new.
        rests();
        expect([happens, fingers.meant(knownSince, moves)]).toEqual([happens, at <= 1_900]);
    }
});
