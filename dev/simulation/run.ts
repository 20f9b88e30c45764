import { simulateAccount } from './accountSimulation';
import { runModes } from './modes/runModes';
import { nowAndThen } from './nowAndThen';
import { quietly } from './quietly';
import { simulateRestoredRelay } from './restoredRelay';
import { simulate } from './simulation';

/**
 * `npm run simulate -- 100000` plays that many courses. `npm run simulate -- 1 4711` plays only the course of seed
 * 4711, with its log. With `modes` before the numbers, the courses are about who has the last word on a session's
 * modes.
 */

const isAboutModes = process.argv[2] === 'modes';
const [count = isAboutModes ? 100 : 1_000, first = 1] = process.argv.slice(isAboutModes ? 3 : 2).map(Number);
if (!Number.isInteger(count) || count < 1 || !Number.isInteger(first)) {
    console.error('Usage: npm run simulate [-- [modes] [number of courses [first seed]]]');
    process.exit(2);
}
if (isAboutModes) process.exit((await runModes(count, first)) ? 0 : 1);

const attempt = async (seed: number) => {
    try {
        return [...(await simulate(seed)), ...(await simulateAccount(seed)), ...(await simulateRestoredRelay(seed))];
    } catch (error) {
        return [error instanceof Error ? (error.stack ?? error.message) : String(error)];
    }
};

const startedAt = performance.now();
const tell = nowAndThen();
let failures = 0;
for (let seed = first; seed < first + count; seed++) {
    tell(() => `${seed - first} of ${count} courses, ${failures} with differences`);
    const differences = count === 1 ? await attempt(seed) : await quietly(() => attempt(seed));
    if (differences.length === 0) continue;
    failures++;
    console.log([`Seed ${seed}:`, ...differences].join('\n  '));
}
const seconds = ((performance.now() - startedAt) / 1_000).toFixed(1);
console.log(`${count} courses, ${failures} with differences, ${seconds} s`);
process.exitCode = failures > 0 ? 1 : 0;
