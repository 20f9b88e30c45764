import { nowAndThen } from '../nowAndThen';
import { quietly } from '../quietly';
import { type CourseResult, STEPS, simulateModes } from './modeCourse';

/** The event without its time, the phone's name and quoted texts, so that events of the same kind are equal. */
const kindOf = (event: string) => event.replaceAll(/^[\d.]+|"[^"]*"|\b(Ada|Bo)\b/g, '').trim();

const findFault = ({ faults }: CourseResult, fault: string) => faults.find((other) => kindOf(other) === kindOf(fault));

/** Plays the course again with fewer and fewer steps, for as long as the same kind of fault remains. */
export async function shorten(seed: number, result: CourseResult, fault: string): Promise<CourseResult> {
    const tell = nowAndThen();
    const leftOut = new Set<number>();
    let shortest = result;
    for (let size = 64; size >= 1; size /= 2) {
        for (let at = 0; at < STEPS; at += size) {
            const steps = Array.from({ length: Math.min(size, STEPS - at) }, (_, index) => at + index);
            if (steps.every((step) => leftOut.has(step))) continue;
            tell(() => `Seed ${seed} has a fault, perhaps by fewer than ${STEPS - leftOut.size} steps`);
            const attempt = await quietly(() => simulateModes(seed, new Set([...leftOut, ...steps])));
            if (!findFault(attempt, fault)) continue;
            shortest = attempt;
            for (const step of steps) leftOut.add(step);
        }
    }
    return shortest;
}

const SHOWN_EVENTS = 30;

/** The last events up to the first fault of this kind, which is the last of them. */
export function tellFault(result: CourseResult, fault: string): string[] {
    const found = findFault(result, fault)!;
    const end = result.events.findIndex((event) => event.endsWith(found)) + 1;
    return result.events.slice(Math.max(0, end - SHOWN_EVENTS), end);
}
