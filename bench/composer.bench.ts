import { existsSync, readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { build } from 'esbuild';
import Fuse from 'fuse.js';
import type { Page } from 'playwright-core';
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

/**
 * The processor time of this thread. If the system does not tell that, the time of the whole process, with the threads
 * of the compiler and the garbage collector.
 */
function processorTime(): number {
    // This call also makes the system update the thread's own figure, which is read below.
    const { user, system } = process.cpuUsage();
    return knowsThreads ? Number.parseInt(readFileSync(THREAD_TIMES, 'utf8'), 10) / 1e6 : (user + system) / 1_000;
}

/**
 * The longest time for which the work blocked the event loop. Time in which other programs had the processor does not
 * count.
 */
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

/**
 * Collects garbage before the measurement. Otherwise the first collections during the work would also deal with what
 * only the benchmark has loaded and built.
 */
async function clearUpAfterSetUp(): Promise<void> {
    setFlagsFromString('--expose-gc');
    const collect = runInNewContext('gc') as () => void;
    collect();
    // Other threads go on with the collection for a moment.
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

/**
 * Types on a page that is as slow as a phone. Returns all tasks, and how long the longest one took in which the page
 * received a key.
 */
async function typeSlowly(page: Page, words: string) {
    await slowDown(page, SLOWER);
    await page.evaluate(() => {
        let keys = 0;
        addEventListener('keydown', () => performance.mark(`mark:key${keys++}`), true);
    });
    const { tasks, marks } = await recordMainThread(page, () => page.keyboard.type(words, { delay: 80 }));
    const keys = [...marks.values()];
    const keystrokes = tasks.filter(({ start, end }) => keys.some((at) => at >= start && at < end));
    return { tasks, longest: Math.max(...keystrokes.map(({ busy }) => busy)) };
}

/** A page with nothing but a text field like the composer's, without any code that reacts to its text. */
const BARE_FIELD = `
    import { createElement } from 'react';
    import { createRoot } from 'react-dom/client';
    import { TextInput } from 'react-native-web';
    createRoot(document.body).render(createElement(TextInput, { multiline: true, onChangeText() {} }));
`;

/**
 * How long the longest keystroke takes in a field alone. The first letter takes the longest, because browser and React
 * prepare themselves with it, and that is not the composer's fault.
 */
async function typeInBareField(page: Page): Promise<number> {
    const { outputFiles } = await build({
        stdin: { contents: BARE_FIELD, resolveDir: process.cwd() },
        bundle: true,
        minify: true,
        write: false,
        define: { 'process.env.NODE_ENV': '"production"' },
    });
    const figures: number[] = [];
    for (let round = 0; round < 5; round++) {
        const bare = await page.context().newPage();
        await bare.addScriptTag({ content: outputFiles[0]!.text });
        await bare.locator('textarea').focus();
        await bare.waitForTimeout(2_000);
        figures.push((await typeSlowly(bare, 'Why')).longest);
        await bare.close();
    }
    return figures.sort((a, b) => a - b)[2]!;
}

const typed = once(async () => {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    await local.command('history 10000');
    const session = await local.computer.session();
    // The history may end in a running call, whose seconds are drawn also when nobody types. These answers move it out
    // of sight.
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
    // Waits until the engine has loaded the session's first pages, which it does by itself.
    await page.waitForTimeout(5_000);
    // Other rows may be drawn again: the space under the newest row grows with the field, and the session's row on the
    // home screen gets a mark for the draft.
    const kinds = [ANSWER, 'online', '% context'];
    const takeDrawn = async () => (await takeDrawnRows(page)).filter((row) => kinds.some((kind) => row.includes(kind)));
    const first = (await takeDrawn()).join();
    if (!kinds.every((kind) => first.includes(kind))) throw new Error(`Not every row is watched: ${first}`);
    const words = 'Why does the importer skip the last line of a file? '.repeat(4).slice(0, KEYSTROKES);
    const { tasks, longest } = await typeSlowly(page, words);
    if ((await field.inputValue()) !== words) throw new Error('The field lacks letters');
    const drawn = (await takeDrawn()).length;
    // Each keystroke has one long task, so the long tasks are as many as the keystrokes. This is the middle one of
    // them.
    const usual = tasks.map(({ busy }) => busy).sort((a, b) => b - a)[KEYSTROKES / 2] ?? 0;
    const floor = await typeInBareField(page);
    return { own: longest - floor, usual, drawn };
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
        name: `${KEYSTROKES} keystrokes: the longest, beyond what a field alone in its page takes`,
        limit: 8,
        unit: 'ms',
        measure: async () => (await typed()).own,
    },
    {
        name: `${KEYSTROKES} keystrokes: transcript and status rows drawn`,
        limit: 0,
        unit: 'rows',
        measure: async () => (await typed()).drawn,
    },
];
