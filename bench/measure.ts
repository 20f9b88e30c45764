import buildApp from '../tests/browser/support/buildApp';

/** One line of the table that `npm run bench` prints. */
export interface Measurement {
    name: string;
    /** What the figure must stay under, in the unit of the figure. */
    limit: number;
    unit: string;
    measure: () => number | Promise<number>;
}

/** Runs the work until it is warm, then gives the median of the timed runs in milliseconds. */
export async function medianMilliseconds(work: () => unknown, runs = 9, warmUps = 3): Promise<number> {
    for (let run = 0; run < warmUps; run++) await work();
    const times: number[] = [];
    for (let run = 0; run < runs; run++) {
        const start = performance.now();
        await work();
        times.push(performance.now() - start);
    }
    times.sort((a, b) => a - b);
    return times[Math.floor(runs / 2)] ?? 0;
}

/** Makes the value only once, for measurements that share a costly preparation or come from the same run. */
export function once<Value>(make: () => Promise<Value>): () => Promise<Value> {
    let made: Promise<Value> | undefined;
    return () => (made ??= make());
}

/** Builds the browser app once, for all benchmarks of a run. */
export const prepareApp = once(buildApp);
