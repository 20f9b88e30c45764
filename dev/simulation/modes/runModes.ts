import { nowAndThen } from '../nowAndThen';
import { quietly } from '../quietly';
import { simulateModes } from './modeCourse';
import { shorten, tellFault } from './shorten';

/**
 * Plays `count` courses and prints each that has a fault. If there is only one, leaves out the steps that the fault
 * does not need.
 */
export async function runModes(count: number, first: number): Promise<boolean> {
    const startedAt = performance.now();
    const tell = nowAndThen();
    let messages = 0;
    let failures = 0;
    for (let seed = first; seed < first + count; seed++) {
        tell(() => `${seed - first} of ${count} courses, ${failures} of them with faults`);
        const result = await quietly(() => simulateModes(seed));
        messages += result.messages;
        const [fault] = result.faults;
        if (!fault) continue;
        failures++;
        const told = count === 1 ? await shorten(seed, result, fault) : result;
        console.log([`Seed ${seed}, ${result.faults.length} faults:`, ...tellFault(told, fault)].join('\n  '));
    }
    const seconds = ((performance.now() - startedAt) / 1_000).toFixed(1);
    console.log(`${messages} messages in ${count} courses, ${failures} of them with faults, ${seconds} s`);
    return failures === 0;
}
