/*
 * Runs the benchmark files one after the other and reports each figure against its limit. The
 * schema setup is imported first for its effects, before any benchmark module is loaded
 * dynamically. A measurement that throws is reported and counted, and the run goes on.
 */
import '@/wire/schemaSetup';
import { readdirSync } from 'node:fs';
import { closeBrowser } from '../tests/browser/support/phone';
import type { Measurement } from './measure';

/** Prints a table of all measurements beside their limits. Usage: npm run bench [-- part of a name …] */
async function main(): Promise<void> {
    const asked = process.argv.slice(2);
    // This path depends on the working directory, so the run has to start in the folder that
    // contains bench.
    const names = readdirSync('bench')
        .filter((file) => file.endsWith('.bench.ts'))
        .map((file) => file.slice(0, -'.bench.ts'.length))
        .sort();
    let measured = 0;
    let over = 0;
    let failed = 0;
    for (const name of names) {
        const { measurements } = (await import(`./${name}.bench.ts`)) as { measurements: Measurement[] };
        for (const { name: what, limit, unit, measure } of measurements) {
            // A part may match the file name or the measurement, in the same case: "tools" picks
            // that whole file. One matching part is enough.
            if (asked.length > 0 && !asked.some((part) => `${name} ${what}`.includes(part))) continue;
            measured++;
            let figure: number;
            try {
                figure = await measure();
            } catch (error) {
                failed++;
                console.log(`! ${'no figure'.padStart(12)}  ${name}: ${what}\n${error}`);
                continue;
            }
            // The limit itself still passes, which lets a limit of 0 be met.
            const good = figure <= limit;
            if (!good) over++;
            // Small figures keep two decimals: 3.456 becomes 3.46, while 47.2 becomes 47.
            const shown = `${figure.toFixed(figure < 10 ? 2 : 0)} ${unit}`.padStart(12);
            console.log(`${good ? '  ' : '! '}${shown}  of ${`${limit} ${unit}`.padEnd(10)}  ${name}: ${what}`);
        }
        // A slowed-down page keeps a processor busy, which would disturb the next measurements.
        await closeBrowser();
    }
    if (measured === 0) {
        console.error(`No measurement has "${asked.join('" or "')}" in its name.`);
        process.exit(2);
    }
    if (over > 0) console.log(`\n${over} above the limit.`);
    if (failed > 0) console.log(`\n${failed} could not be measured.`);
    // A figure above its limit leaves the exit code at 0. A failed measurement gives 1, and a name
    // that matches nothing gave 2 above.
    process.exit(failed > 0 ? 1 : 0);
}

void main();
