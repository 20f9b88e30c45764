import { existsSync, readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import Fuse from 'fuse.js';
import { fuseOptions } from '@/sync/suggestions/fuzzyIndex';
import { FILE_SEARCH, FileSearchCache } from '@/sync/suggestions/suggestionFile';
import { delay } from '@/utils/async/time';
import { manyPaths } from '../dev/computer/scratch/manyPaths';
import { startLocal } from '../dev/startLocal';
import { takeDrawnRows, watchRows } from '../tests/browser/support/drawnRows';
import { recordMainThread, slowDown } from '../tests/browser/support/mainThread';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { onSessionScreen } from '../tests/browser/support/sessionScreen';
import { type Measurement, once, prepareApp } from './measure';

const PATHS = 50_000;
const QUERIES = ['u', 'invoce', 'maps-34/src/hooks/Token'];
const KEYSTROKES = 200;
const ANSWER = 'Answer';
/** How much slower a phone is than the machine that measures. */
const SLOWER = 4;

const THREAD_TIMES = '/proc/thread-self/schedstat';
const knowsThreads = existsSync(THREAD_TIMES);

/** How long this thread has had a processor. Where the system does not tell, with the compiler's and collector's threads. */
function processorTime(): number {
    // Asking for the whole also brings the thread's own figure up to date.
    const { user, system } = process.cpuUsage();
    return knowsThreads ? Number.parseInt(readFileSync(THREAD_TIMES, 'utf8'), 10) / 1e6 : (user + system) / 1_000;
}

/** The longest time for which the work kept the event loop to itself. What other programs took of it does not count. */
async function longestBlock(work: () => Promise<unknown>): Promise<number> {
    let [longest, since, used, isDone] = [0, performance.now(), processorTime(), false];
    const turn = () => {
        longest = Math.max(longest, Math.min(performance.now() - since, processorTime() - used));
        [since, used] = [performance.now(), processorTime()];
        if (!isDone) setImmediate(turn);
    };
    setImmediate(turn);
    await work();
    isDone = true;
    turn();
    return longest;
}

/** Or the first collections during the work would move what the bench has loaded and built, which the app never holds. */
async function clearUpAfterSetUp(): Promise<void> {
    setFlagsFromString('--expose-gc');
    const collect = runInNewContext('gc') as () => void;
    collect();
    // The sweeping goes on in other threads.
    await delay(300);
}

const listed = once(async () => {
    const stdout = manyPaths(PATHS).join('\n');
    const cache = new FileSearchCache(async () => ({ success: true, stdout }));
    await clearUpAfterSetUp();
    return { cache, block: await longestBlock(() => cache.search('s', '')) };
});

const searched = once(async () => {
    const { cache } = await listed();
    const found: unknown[] = [];
    const start = performance.now();
    const block = await longestBlock(async () => {
        for (const query of QUERIES) found.push(await cache.search('s', query, { limit: 50 }));
    });
    const each = (performance.now() - start) / QUERIES.length;
    const plain = new Fuse(cache.getAllFiles('s'), fuseOptions(FILE_SEARCH));
    const expected = QUERIES.map((query) => plain.search(query, { limit: 50 }).map(({ item }) => item));
    return { block, each, differing: expected.filter((items, at) => !isDeepStrictEqual(items, found[at])).length };
});

const typed = once(async () => {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    await local.command('history 10000');
    const session = await local.computer.session();
    // The history may end in a call that still runs, whose clock ticks whether anybody types or not.
    await session.play(async (turn) => {
        for (let step = 1; step <= 12; step++) await turn.say(`${ANSWER} ${step}.${'\n\nMore of it.'.repeat(4)}`);
    });
    for (const scene of ['limits', 'full-context']) await local.command(scene);
    const app = await serveApp(local.relay.url);
    const phone = await openPhone(`${app.url}/session/${session.id}`, { credentials: local.testAccount?.credentials });
    const { page, field, button } = onSessionScreen(phone);
    await watchRows(page, ['composer-status', 'composer-usage']);
    await page.reload();
    await button('90% context').waitFor();
    await field.focus();
    // The engine fetches its first pages unasked.
    await page.waitForTimeout(5_000);
    // Not the room under the newest row, which grows with the field, nor the home's row, which gets a draft's mark.
    const kinds = [ANSWER, 'online', '% context'];
    const takeDrawn = async () => (await takeDrawnRows(page)).filter((row) => kinds.some((kind) => row.includes(kind)));
    const first = (await takeDrawn()).join();
    if (!kinds.every((kind) => first.includes(kind))) throw new Error(`Not every row is watched: ${first}`);
    await slowDown(page, SLOWER);
    const words = 'Why does the importer skip the last line of a file? '.repeat(4).slice(0, KEYSTROKES);
    const { tasks } = await recordMainThread(page, () => page.keyboard.type(words, { delay: 80 }));
    const longest = tasks.map(({ busy }) => busy).sort((a, b) => b - a);
    // Each keystroke has one task that is longer than its others.
    return { longest: longest[0] ?? 0, usual: longest[KEYSTROKES / 2] ?? 0, drawn: (await takeDrawn()).length };
});

export const measurements: Measurement[] = [
    {
        name: `${PATHS} paths: longest block while they are read`,
        limit: 16,
        unit: 'ms',
        measure: async () => (await listed()).block,
    },
    {
        name: `${PATHS} paths: longest block of an "@" query`,
        limit: 16,
        unit: 'ms',
        measure: async () => (await searched()).block,
    },
    { name: `${PATHS} paths: a whole query`, limit: 1_000, unit: 'ms', measure: async () => (await searched()).each },
    {
        name: `${PATHS} paths: queries that differ from the plain search`,
        limit: 0,
        unit: 'queries',
        measure: async () => (await searched()).differing,
    },
    {
        name: `${KEYSTROKES} keystrokes: the usual one`,
        limit: 16,
        unit: 'ms',
        measure: async () => (await typed()).usual,
    },
    {
        name: `${KEYSTROKES} keystrokes: longest task`,
        limit: 16,
        unit: 'ms',
        measure: async () => (await typed()).longest,
    },
    {
        name: `${KEYSTROKES} keystrokes: transcript and status rows drawn`,
        limit: 0,
        unit: 'rows',
        measure: async () => (await typed()).drawn,
    },
];
