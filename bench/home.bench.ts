import type { Page } from 'playwright-core';
import { delay } from '@/utils/async/time';
import { runCommand } from '../dev/computer/command';
import { Computer } from '../dev/computer/computer';
import { startLocal } from '../dev/startLocal';
import { takeDrawnRows, watchRows } from '../tests/browser/support/drawnRows';
import { elapsed, pullList, recordMainThread, slowDown } from '../tests/browser/support/mainThread';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { type Measurement, once, prepareApp } from './measure';

const COMPUTERS = 4;
const SESSIONS = 1000;
/** How much slower a phone is than the machine that measures. */
const SLOWER = 4;
const SCROLL_SECONDS = 5;

interface Home {
    page: Page;
    /** The computer at the top of the list, which has the newest sessions. */
    newest: Computer;
}

/** One signed-in browser for all measurements, whose home shows every session. */
const openHome = once(prepare);

async function prepare(): Promise<Home> {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    const { account, keys, credentials } = local.testAccount!;
    const computers = [local.computer];
    while (computers.length < COMPUTERS) {
        const computer = await Computer.start({ relay: local.relay, tempo: 0, seed: computers.length + 1 });
        await computer.join(account, keys);
        computers.push(computer);
    }
    for (const computer of computers) await runCommand(computer, `sessions ${SESSIONS / COMPUTERS}`);

    const app = await serveApp(local.relay.url);
    const { page } = await openPhone(app.url, { credentials });
    await watchRows(page);
    await page.addInitScript(markSteps);
    await page.getByRole('button', { name: 'Show archived' }).click();
    await page.getByRole('button', { name: 'Hide archived' }).waitFor({ state: 'attached' });
    await page.waitForTimeout(1_000);
    // Turns on the app's log in the console, from which `markSteps` learns when the data has arrived.
    await page.evaluate(() => {
        const key = 'account/local-settings';
        const settings = JSON.parse(localStorage.getItem(key)?.slice(1) ?? '{}');
        localStorage.setItem(key, `s${JSON.stringify({ ...settings, consoleLoggingEnabled: true })}`);
    });
    // `watchRows` and `markSteps` take effect when the page is loaded again.
    await page.reload();
    await page.waitForFunction(() => performance.getEntriesByName('mark:drawn').length > 0);
    await slowDown(page, SLOWER);
    return { page, newest: computers.at(-1)! };
}

/** Runs in the page before the app. */
function markSteps(): void {
    const marked = new Set<string>();
    const mark = (name: string) => {
        if (!marked.has(name)) performance.mark(`mark:${name}`);
        marked.add(name);
    };
    const { log } = console;
    console.log = (...values) => {
        if (String(values[0]).startsWith('[perf] recent-sessions')) mark('data');
        log(...values);
    };
    new MutationObserver(() => {
        const rows = [...document.querySelectorAll('[role=button]')].filter((row) =>
            row.textContent?.includes('~/app'),
        );
        // The rows are on the screen two frames later.
        if (rows.length > 3) requestAnimationFrame(() => requestAnimationFrame(() => mark('drawn')));
    }).observe(document, { subtree: true, childList: true });
}

async function measureFirstDraw(): Promise<number> {
    const { page } = await openHome();
    const recording = await recordMainThread(page, async () => {
        await page.reload();
        await page.waitForFunction(() => performance.getEntriesByName('mark:drawn').length > 0);
    });
    return elapsed(recording, recording.marks.get('mark:data') ?? 0, recording.marks.get('mark:drawn') ?? 0);
}

async function measureChange(): Promise<number> {
    const { page, newest } = await openHome();
    await page.waitForTimeout(2_000);
    await takeDrawnRows(page);
    const [session] = newest.sessions.values();
    session?.record.setActivity(true, true);
    await page.waitForTimeout(3_000);
    const drawn = await takeDrawnRows(page);
    session?.record.setActivity(true, false);
    if (drawn.length === 0) throw new Error('The change did not reach the page');
    return drawn.length;
}

async function measureScroll(): Promise<number> {
    const { page } = await openHome();
    const { tasks } = await recordMainThread(page, () =>
        pullList(page, delay(SCROLL_SECONDS * 1_000), { from: 800, to: 220 }),
    );
    return Math.max(...tasks.map(({ busy }) => busy));
}

/** Measured in a browser that is slowed down. Time in which other programs had the processor does not count. */
export const measurements: Measurement[] = [
    {
        name: `${SESSIONS} sessions on ${COMPUTERS} computers, drawn after they have come`,
        limit: 1_000,
        unit: 'ms',
        measure: measureFirstDraw,
    },
    { name: 'rows drawn when one of them changes', limit: 1, unit: 'rows', measure: measureChange },
    { name: `longest task while scrolling for ${SCROLL_SECONDS} s`, limit: 50, unit: 'ms', measure: measureScroll },
];
