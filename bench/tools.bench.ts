/*
 * Measures what the cards of tool calls cost. Labels and patches are timed in this process, while
 * the browser figures open a session against one shared relay and slow the page down. Two of these
 * read marks from a recording of the main thread, and the third counts redrawn views. The helpers
 * that set marks have to be installed before the action they observe, because they miss what
 * happened earlier.
 */
import type { Page } from 'playwright-core';
import { call } from '@/components/tools/testing/calls';
import { getPatchChanges } from '@/components/tools/words/patches/getPatchChanges';
import { getToolActivityLabel } from '@/components/tools/words/toolLabels';
import { toolSamples } from '../dev/computer/scenes/tools/toolSamples';
import { startLocal } from '../dev/startLocal';
import { takeDrawnViews, watchRows } from '../tests/browser/support/drawnRows';
import { elapsed, recordMainThread, slowDown } from '../tests/browser/support/mainThread';
import { openPhone, PHONE } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { type Measurement, medianMilliseconds, once, prepareApp } from './measure';

const SLOWER = 4;
const RUNNING = 50;

function measureLabels(): Promise<number> {
    const samples = toolSamples('/repo').map(({ name, input }) => call(name, input, { description: `Uses ${name}` }));
    // The samples repeat in turn until there are 10,000 calls. They are built before the clock
    // starts, so the time covers the labels alone.
    const calls = Array.from({ length: 10_000 }, (_, index) => samples[index % samples.length]!);
    return medianMilliseconds(() => calls.map((each) => getToolActivityLabel(each, { path: '/repo' })));
}

function measureEnvelope(): Promise<number> {
    // One hunk has 98 characters. 21 of them make about 2 KB for a file, and 500 files about 1 MB.
    const hunks =
        '@@ function step() {\n     const before = 1;\n-    return before;\n+    return before + 10000000000;\n'.repeat(
            21,
        );
    const files = Array.from({ length: 500 }, (_, index) => `*** Update File: src/part-${index}.ts\n${hunks}`);
    const patch = `*** Begin Patch\n${files.join('')}*** End Patch`;
    return medianMilliseconds(() => getPatchChanges({ patch, workdir: '/repo' }));
}

/**
 * The relay and the app server are started by the first browser measurement and shared by the
 * later ones. Because once keeps the promise, a failed start would fail those too.
 */
const stage = once(async () => {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    return { local, app: await serveApp(local.relay.url) };
});

/** Opens the screen of a new session in a browser that is as slow as a phone. */
async function openNewSession({ scene = '', size = PHONE, before = async (_: Page) => {} } = {}) {
    const { local, app } = await stage();
    // A scene is played by its command; without one, a plain new session is started.
    await (scene ? local.command(scene) : local.computer.startSession());
    const session = await local.computer.session();
    const { page, close } = await openPhone(app.url, { size, credentials: local.testAccount?.credentials });
    // Runs before the session's page is opened, so that a watch can be in place when its first
    // cards are drawn.
    await before(page);
    await page.goto(`${app.url}/session/${session.id}`);
    await page.getByPlaceholder('Type a message ...').waitFor();
    await page.waitForTimeout(1_000);
    // Slowed down after the page has loaded and rested for a second, so that opening it goes at
    // full speed and does not run into the measurement.
    await slowDown(page, SLOWER);
    return { page, session, close };
}

/** Marks when an element with these words is mounted in the page, and when it has been drawn. */
function markWhenDrawn(page: Page, testId: string, words: string): Promise<void> {
    return page.evaluate(
        ([id, text]) => {
            // Looks again whenever nodes are added or removed. An element that is already there
            // goes unnoticed until the next such change, and a mere change of text in an existing
            // node does not wake the observer.
            const observer = new MutationObserver(() => {
                const found = [...document.querySelectorAll(`[data-testid=${id}]`)];
                if (!found.some((element) => element.textContent?.includes(text))) return;
                // Stops at the first match, so that each mark is set once.
                observer.disconnect();
                performance.mark('mark:mounted');
                // The first callback still runs before the frame with the new element is painted.
                // The second runs in the frame after it, when that painting is behind.
                requestAnimationFrame(() => requestAnimationFrame(() => performance.mark('mark:drawn')));
            });
            observer.observe(document, { subtree: true, childList: true });
        },
        [testId, words] as const,
    );
}

/** Marks the first frame after a record of at least this size was decrypted. */
function markWhenReadable(page: Page, bytes: number): Promise<void> {
    return page.evaluate((least) => {
        // The native function needs crypto.subtle as its this, which a plain reference would lose.
        const decrypt = crypto.subtle.decrypt.bind(crypto.subtle);
        crypto.subtle.decrypt = async (...given) => {
            const plain = await decrypt(...given);
            // The size tells the awaited record from the small ones that are decrypted around it.
            // The caller still gets its plain bytes unchanged.
            if (plain.byteLength >= least) requestAnimationFrame(() => performance.mark('mark:readable'));
            return plain;
        };
    }, bytes);
}

/**
 * The mark stays in the page's timeline, so this also resolves when the drawing was over before
 * the wait began.
 */
const untilDrawn = (page: Page) => page.waitForFunction(() => performance.getEntriesByName('mark:drawn').length > 0);

/** How long the browser alone takes to build and draw a copy of a card, without the app's code. */
async function copyCard(page: Page, words: string): Promise<number> {
    const recording = await recordMainThread(page, () =>
        page.evaluate(async (text) => {
            const cards = [...document.querySelectorAll('[data-testid=tool-card]')];
            // The markup is read before the first mark, so that turning the card into text does
            // not count.
            const html = cards.find((card) => card.textContent?.includes(text))!.outerHTML;
            performance.mark('mark:copy');
            const copy = document.createElement('div');
            // Lies over the whole window, so that the browser really has to lay out and paint the
            // copy.
            copy.style.cssText = 'position: fixed; inset: 0; z-index: 1000';
            copy.innerHTML = html;
            document.body.append(copy);
            // Waits two frames, as the mark for the real card does, which keeps the two times
            // comparable.
            await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
            performance.mark('mark:copied');
        }, words),
    );
    return elapsed(recording, recording.marks.get('mark:copy')!, recording.marks.get('mark:copied')!);
}

async function measureWrite(): Promise<number> {
    const { page, session, close } = await openNewSession();
    const write = (name: string, lines: number) => {
        const content = Array.from({ length: lines }, (_, line) => `export const ${name}${line} = ${line};`).join('\n');
        return session.begin(async (turn) => {
            await turn.begin('Write', { file_path: `${name}.ts`, content });
        });
    };
    // A small card comes first, so that what a first card costs is paid before the recording. The
    // pause lets the page come to rest.
    await write('warm', 3);
    await page.getByText('warm.ts').waitFor();
    await page.waitForTimeout(2_000);
    // The 3,000 lines make about 88 KB of content, well above this bound, while the three warm
    // lines stay far below it.
    await markWhenReadable(page, 50_000);
    await markWhenDrawn(page, 'tool-card', 'step40');
    // Both run within the recording: the write sets off the work, and the wait keeps recording
    // until the card is drawn.
    const recording = await recordMainThread(page, () => Promise.all([write('step', 3_000), untilDrawn(page)]));
    await page.waitForTimeout(1_000);
    const floor = await copyCard(page, 'step40');
    await close();
    // Measured from the first frame after decryption, or from the task that mounts the card if that began earlier.
    // Relay and decryption are measured elsewhere.
    const { marks, tasks } = recording;
    // Keeps the tasks that end after the mount, of which the earliest start counts. With the
    // readable mark at 120 and a mounting task from 100 to 180, the figure starts at 100. If that
    // task began at 130, it would start at 120.
    const mounting = tasks.filter(({ end }) => end >= marks.get('mark:mounted')!).map(({ start }) => start);
    return elapsed(recording, Math.min(marks.get('mark:readable')!, ...mounting), marks.get('mark:drawn')!) - floor;
}

/** The median of five pages, because in one of them the browser may be busy with other things than the card. */
async function measureWrites(): Promise<number> {
    const figures: number[] = [];
    // One after the other, each with its own session and page, so that the rounds do not compete
    // for the processor.
    for (let round = 0; round < 5; round++) figures.push(await measureWrite());
    return figures.sort((a, b) => a - b)[2]!;
}

async function measurePage(): Promise<number> {
    const { page, close } = await openNewSession({ scene: 'calls long-output' });
    const row = page.getByRole('button', { name: 'cat build.log' });
    await row.waitFor();
    await markWhenDrawn(page, 'terminal', 'line 40 ');
    const recording = await recordMainThread(page, async () => {
        // The mark and the click share one call inside the page, so the way from the test to the
        // browser is not part of the figure.
        await row.evaluate((button: HTMLElement) => {
            performance.mark('mark:tap');
            button.click();
        });
        await untilDrawn(page);
    });
    await close();
    return elapsed(recording, recording.marks.get('mark:tap') ?? 0, recording.marks.get('mark:drawn') ?? 0);
}

async function measureTicks(): Promise<number> {
    // A window of this height gives many running cards room at once.
    const { page, session, close } = await openNewSession({ size: { width: 412, height: 7_000 }, before: watchRows });
    // Not awaited, because this turn never ends.
    void session.play(async (turn) => {
        const input = { file_path: 'a.txt', old_string: 'a', new_string: 'b' };
        for (let card = 0; card < RUNNING; card++) await turn.begin('Edit', input);
        // Keeps the turn open, so that its cards go on running and counting.
        await turn.stay();
    });
    await page
        .getByTestId('tool-card')
        .nth(RUNNING - 1)
        .waitFor({ timeout: 60_000 });
    await page.waitForTimeout(5_000);
    // Takes away what was drawn while the cards appeared. The figure covers the three seconds that
    // follow.
    await takeDrawnViews(page);
    await page.waitForTimeout(3_000);
    const drawn = await takeDrawnViews(page);
    await close();
    // A view that shows whole seconds, such as 12.0s, is expected to change. Any other text counts
    // as a needless redraw, even 12.3s.
    const others = drawn.filter((text) => !/^\d+\.0s$/.test(text));
    // Needs at least as many redrawn seconds as there are cards. Otherwise a figure of 0 could
    // come from cards that stand still.
    if (drawn.length - others.length < RUNNING) throw new Error('The seconds do not count');
    return others.length;
}

export const measurements: Measurement[] = [
    { name: '10,000 labels', limit: 50, unit: 'ms', measure: measureLabels },
    { name: 'a patch envelope of 1 MB and 500 files', limit: 50, unit: 'ms', measure: measureEnvelope },
    {
        // The whole takes 200 ms, of which the browser alone takes 75.
        name: 'slow browser: a card with a write of 3,000 lines, beyond what the browser takes to draw it',
        limit: 125,
        unit: 'ms',
        measure: measureWrites,
    },
    {
        name: 'slow browser: first screen of a page with 1 MB of output',
        limit: 1_000,
        unit: 'ms',
        measure: measurePage,
    },
    {
        name: `slow browser: redrawn in ${RUNNING} running cards, beside their seconds`,
        limit: 0,
        unit: 'views',
        measure: measureTicks,
    },
];
