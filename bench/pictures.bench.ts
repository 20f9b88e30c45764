/*
 * Measures how long encrypting a large picture keeps the event loop from doing anything else. A
 * timer looks at the clock as often as it can, and the widest gap between two looks is the figure.
 */
import { encryptFile } from '@/encryption/blob';
import { random } from '@/platform/cryptography/random';
import type { Measurement } from './measure';

const PICTURE_BYTES = 10 * 1024 * 1024;

/** The longest time for which the work blocked the event loop. */
async function longestBlock(work: () => Promise<unknown>): Promise<number> {
    let longest = 0;
    let last = performance.now();
    const look = () => {
        const now = performance.now();
        longest = Math.max(longest, now - last);
        last = now;
    };
    const timer = setInterval(look, 1);
    await work();
    // When the work ends, this code may run before the next timer tick. A last look catches a
    // block that lasted until then.
    look();
    clearInterval(timer);
    return longest;
}

export const measurements: Measurement[] = [
    {
        name: 'longest block while a picture of 10 MB is sealed for the first time',
        limit: 100,
        unit: 'ms',
        measure: () => {
            // Made before the watch starts, so that filling 10 MB with random bytes does not
            // count.
            const picture = random.bytes(PICTURE_BYTES);
            const key = random.bytes(32);
            return longestBlock(() => encryptFile(picture, key));
        },
    },
];
