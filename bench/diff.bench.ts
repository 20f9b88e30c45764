/*
 * Measures diffs in two places: how long they take to build, here in this process, and how a
 * slowed browser opens and scrolls one of 5,000 lines. The builds are repeated for a median, with
 * the cache emptied each time unless the cache itself is measured. The browser figures share one
 * page of the gallery, which is opened once; marks set in that page split the opening into
 * mounting and colouring, and scrolling continues where the opening ended.
 */
import type { Page } from 'playwright-core';
import { longPatch, minifiedLine } from '@/components/gallery/diffSamples';
import { buildDiffFromContents, buildDiffFromPatch, clearDiffCache } from '@/diff/document/buildDiff';
import { seededRandom } from '@/utils/seededRandom';
import { elapsed, recordMainThread, slowDown } from '../tests/browser/support/mainThread';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { type Measurement, medianMilliseconds, once, prepareApp } from './measure';

const patch = longPatch(8000);
/**
 * A fixed seed gives the same shuffled lines and the same words in every run, so figures can be
 * compared.
 */
const random = seededRandom(1);
const sorted = Array.from({ length: 5000 }, (_, index) => `entry ${index}`);
/**
 * Each line draws its place once, before sorting. A random answer for each comparison would
 * contradict itself and leave the order to the sorting method.
 */
const shuffled = sorted
    .map((line) => ({ line, place: random() }))
    .sort((a, b) => a.place - b.place)
    .map(({ line }) => line);
/** These lines are equal at both ends, so that the diff compares the words in between. */
const longLine = () =>
    `${'x'.repeat(260)} ${Array.from({ length: 485 }, () => 'abcdefgh'[Math.floor(random() * 8)]).join(' ')} ${'y'.repeat(260)}`;
/**
 * Sixty removed lines are followed by sixty added ones. Each has its own random words between
 * equal ends and is 1,491 characters long: 260 at either end, 485 letters with 484 spaces between
 * them, and two spaces around those.
 */
const longBlock = `@@ -1,60 +1,60 @@\n${[...'-+'].flatMap((sign) => Array.from({ length: 60 }, () => sign + longLine())).join('\n')}`;

/** Times the building of a diff, without the warnings that slow builds write to the console. */
async function timeBuild(build: () => unknown): Promise<number> {
    const { log } = console;
    console.log = () => {};
    const time = await medianMilliseconds(build, 5, 2);
    console.log = log;
    return time;
}

/**
 * Empties the cache inside the timed function. Done once beforehand, it would leave every round
 * but the first to read the finished diff.
 */
const afresh = (build: () => unknown) => () =>
    timeBuild(() => {
        clearDiffCache();
        build();
    });

/**
 * Counts up across all measurements here, so a text that ends with it does not occur twice.
 */
let turn = 0;

/**
 * Runs in the page. Marks the steps of opening the long diff, and counts rows that move or are replaced when the
 * colours come.
 */
function watchOpening(): void {
    const sample = '[data-testid="5,000 lines"]';
    const rows = () => [...document.querySelectorAll(`${sample} :is([role=insertion], [role=deletion])`)];
    // Remembers the first ten rows by element, each with its position and size as text, so that
    // both can be compared later by a plain `!==`.
    const places = () =>
        new Map(
            rows()
                .slice(0, 10)
                .map((row) => [row, JSON.stringify(row.getBoundingClientRect())]),
        );
    let first: Map<Element, string> | undefined;
    addEventListener('click', () => performance.mark('mark:asked'), { capture: true, once: true });
    const observer = new MutationObserver(() => {
        if (!first && rows().length > 0) {
            performance.mark('mark:mounted');
            first = places();
        }
        if (!document.querySelector(`${sample} [data-testid=diff-syntax-ready]`)) return;
        observer.disconnect();
        // A row that moved has another place than before; a row that was replaced is not in the
        // first map at all. Both count.
        const disturbed = [...places()].filter(([row, place]) => first?.get(row) !== place).length;
        // Once coloured, the text is split into words, and the first element of the first row
        // holds just its keyword.
        const isColoured = rows()[0]?.firstElementChild?.textContent === 'const';
        performance.mark('mark:visible', { detail: { disturbed, isColoured } });
    });
    // Watches the test id as well as new elements, because the sign that the colours are ready may
    // be set on an element that is already there.
    observer.observe(document, { subtree: true, childList: true, attributeFilter: ['data-testid'] });
}

async function openLongDiff() {
    await prepareApp();
    const app = await serveApp('http://127.0.0.1:9');
    const { page } = await openPhone(`${app.url}/gallery?section=Diffs`);
    // Waits for the colours of another sample, so that the first use of the highlighter does not
    // count for the long diff.
    await page.getByTestId('Split').getByTestId('diff-syntax-ready').waitFor();
    await slowDown(page, 4);
    // Has to be in place before the click, which sets the first mark.
    await page.evaluate(watchOpening);
    const recording = await recordMainThread(page, async () => {
        await page.getByText('5,000 lines').click();
        await page.waitForFunction(() => performance.getEntriesByName('mark:visible').length > 0);
    });
    const between = (from: string, to: string) =>
        elapsed(recording, recording.marks.get(`mark:${from}`)!, recording.marks.get(`mark:${to}`)!);
    const { disturbed, isColoured } = await page.evaluate(
        () => (performance.getEntriesByName('mark:visible')[0] as PerformanceMark).detail,
    );
    // Rows that were still plain at the last mark make a count of zero say little. This is
    // printed, but the figure stands.
    if (!isColoured) console.log('The colours came too late to disturb a row.');
    // The second time starts at the mounting, not at the click; the whole opening is the sum of
    // both.
    return { page, mounted: between('asked', 'mounted'), visible: between('mounted', 'visible'), disturbed };
}

const opened = once(openLongDiff);

async function scrollThrough(page: Page): Promise<number> {
    await page.getByText('Show 4500 more lines').click();
    // The rows come in over time. A thousand added lines in the document mean that the diff is
    // complete. This is checked twice a second, since a search through all rows in every frame
    // would itself slow the page.
    const isWhole = () => document.querySelectorAll('[data-testid="5,000 lines"] [role=insertion]').length === 1000;
    await page.waitForFunction(isWhole, null, { polling: 500, timeout: 180_000 });
    // The wheel acts on what lies under the pointer, so the pointer goes over the page's content
    // first.
    await page.mouse.move(200, 500);
    const { tasks } = await recordMainThread(page, async () => {
        // Two hundred turns of 400 pixels, about a frame apart, ask for 80,000 pixels in all.
        for (let step = 0; step < 200; step++) {
            await page.mouse.wheel(0, 400);
            await page.waitForTimeout(16);
        }
    });
    return Math.max(...tasks.map(({ busy }) => busy));
}

const timed = (name: string, limit: number, measure: Measurement['measure']) => ({ name, limit, unit: 'ms', measure });

export const measurements: Measurement[] = [
    timed(
        'a patch of 8,000 lines',
        100,
        afresh(() => buildDiffFromPatch(patch)),
    ),
    timed('the same again, from the cache', 10, () => timeBuild(() => buildDiffFromPatch(patch))),
    // With a new last line each time, because the last comparison is cached.
    timed(
        '5,000 lines in another order',
        500,
        afresh(() => buildDiffFromContents('a', sorted.join('\n'), [...shuffled, ++turn].join('\n'))),
    ),
    timed(
        'the changed words of 60 long lines',
        500,
        afresh(() => buildDiffFromPatch(longBlock)),
    ),
    timed(
        'a minified line of 200 KB',
        500,
        afresh(() => buildDiffFromContents('a.js', minifiedLine(), `${minifiedLine()}${++turn}`)),
    ),
    timed('slow browser: first rows of 5,000 mounted', 500, async () => (await opened()).mounted),
    timed('slow browser: visible after that', 1000, async () => (await opened()).visible),
    {
        name: 'slow browser: rows moved or mounted anew by the colours',
        limit: 0,
        unit: 'rows',
        measure: async () => (await opened()).disturbed,
    },
    timed('slow browser: longest task while scrolling through all', 50, async () =>
        scrollThrough((await opened()).page),
    ),
];
