/*
 * Plays whole courses of simulated use, each chosen by its seed, and expects an empty list of
 * differences from each. Some seeds run singly under a description of what happens in them, while
 * `expectAgreement` plays seeds 1 to 200 of a simulation.
 */
import { describe, expect, it } from 'vitest';
import { simulateAccount } from './accountSimulation';
import { quietly } from './quietly';
import { simulateRestoredRelay } from './restoredRelay';
import { simulate } from './simulation';

/** Only stops a course that never ends. On a busy machine, all courses together take minutes. */
const LONGEST_MS = 600_000;

describe('two phones and a computer over bad networks', () => {
    // The text only fills `%s` in the title. Seed 272 lies beyond the 200 played below, so it runs
    // only here.
    it.each([
        [272, 'a message that the relay had showed as not sent, far above the newest page'],
        [4, 'a message counted as given up that the relay had sent back'],
        [21, 'a message from before the end of the app was forgotten before it showed'],
        [109, 'a deleted session came back with a list that was older'],
        [39, 'a setting that was changed again while it was written was lost'],
    ])('course %i, in which %s', async (seed) => {
        expect(await quietly(() => simulate(seed))).toEqual([]);
    });

    it('hold the same in the end, with nothing lost or doubled', () => expectAgreement(simulate), LONGEST_MS);
});

it.each([5000222, 7002286])(
    'course %i, in which a heartbeat that waited turned an ended session online',
    async (seed) => {
        expect(await quietly(() => simulateAccount(seed))).toEqual([]);
    },
);

it('a phone knows what became of the rest of its account', () => expectAgreement(simulateAccount), LONGEST_MS);

it(
    'phones hear a relay that was restored from a copy, in the hand and in a pocket',
    () => expectAgreement(simulateRestoredRelay),
    LONGEST_MS,
);

async function expectAgreement(play: (seed: number) => Promise<string[]>): Promise<void> {
    // Keyed by seed, so that a failure shows every course with differences, and each can be played
    // again alone.
    const courses: Record<number, string[]> = {};
    for (let seed = 1; seed <= 200; seed++) {
        // One at a time, because `simulate` replaces `globalThis.fetch`, and overlapping courses
        // would send requests into each other's networks.
        const differences = await quietly(() => play(seed));
        if (differences.length > 0) courses[seed] = differences;
    }
    expect(courses).toEqual({});
}
