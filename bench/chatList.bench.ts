/*
 * Measures a chat in a slowed browser: opening it, receiving updates while the agent works, and
 * scrolling back. `open` starts a computer, a relay and a page for a given history length, and
 * times the tap on the session's row. `stream` and `measureScroll` go on with that same page.
 * Results are kept by length, so several figures share one costly run, and what one measurement
 * leaves in the transcript is there for the next.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { TranscriptRecord } from '../dev/computer/agent/dialect';
import type { Session } from '../dev/computer/session';
import { startLocal } from '../dev/startLocal';
import { takeDrawnRows, watchRows } from '../tests/browser/support/drawnRows';
import { elapsed, pullList, recordMainThread, slowDown } from '../tests/browser/support/mainThread';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { onTranscript, userRecord } from '../tests/browser/support/transcriptList';
import { type Measurement, prepareApp } from './measure';

/**
 * Updates are measured at both lengths: work that grows with the history shows up as a difference
 * between the two.
 */
const LONG = 10_000;
const SHORT = 100;
/** How much slower a phone is than the machine that measures. */
const SLOWER = 4;
/**
 * Five seconds at 20 a second come to about 100 updates, one every 50 ms.
 */
const SECONDS = 5;
const UPDATES_A_SECOND = 20;
/**
 * Appended after the generated history. Its arrival in the transcript tells that the end of the
 * chat has been drawn.
 */
const NEWEST = 'The newest line';

interface Opened {
    page: Page;
    session: Session;
    /** The time from the tap on the session's row until its newest line was on the screen. */
    openedAfter: number;
}

/** Runs in the page. */
function markOpening(newest: string): Promise<unknown> {
    // Listens in the capture phase, so the mark is set before the app's own handlers on the row
    // begin their work.
    addEventListener('click', () => performance.mark('mark:tap'), { capture: true, once: true });
    return new Promise((resolve) => {
        const observer = new MutationObserver(() => {
            if (!document.querySelector('[data-testid=transcript]')?.textContent?.includes(newest)) return;
            observer.disconnect();
            // The line is on the screen two frames later.
            requestAnimationFrame(() => requestAnimationFrame(() => resolve(performance.mark('mark:drawn').name)));
        });
        observer.observe(document, { subtree: true, childList: true });
    });
}

/** Runs in the page. */
function markFrames(seconds: number): Promise<void> {
    const end = performance.now() + seconds * 1_000;
    return new Promise((resolve) => {
        // The number gives each mark its own name. The marks come back in a map by name, where
        // equal names would leave a single frame.
        const mark = (frame: number) => {
            performance.mark(`mark:frame${frame}`);
            if (performance.now() < end) requestAnimationFrame(() => mark(frame + 1));
            else resolve();
        };
        mark(0);
    });
}

async function open(length: number): Promise<Opened> {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    await local.command(`history ${length}`);
    const session = await local.computer.session();
    // Written before the page opens, so that it is part of the history and not an update to it.
    await session.record.append([userRecord('Go on'), ...session.dialect.text('last', NEWEST)], { silent: true });
    const app = await serveApp(local.relay.url);
    const { page } = await openPhone(app.url, { credentials: local.testAccount?.credentials });
    await watchRows(page);
    // Loads the app again, now with the rows watched from its start.
    await page.reload();
    const row = page.getByText(`${length} messages`);
    await row.waitFor();
    await wait(1_000);
    // Started before the tap. Otherwise the test driver would load its own script into the page while the time is
    // measured.
    const drawn = page.evaluate(markOpening, NEWEST);
    await slowDown(page, SLOWER);
    const recording = await recordMainThread(page, async () => {
        await row.tap();
        await drawn;
    });
    // Waits until the engine has loaded the session's first pages, which it does by itself.
    await wait(5_000);
    const { marks } = recording;
    return { page, session, openedAfter: elapsed(recording, marks.get('mark:tap')!, marks.get('mark:drawn')!) };
}

/** The records that an agent writes one after another: a call, its result, then a remark. */
function update({ dialect }: Session, number: number): TranscriptRecord[] {
    // Three numbers share a step: 6 is the call of step 2, 7 its result and 8 the remark. The
    // result finds its call by the id they have in common.
    const step = Math.floor(number / 3);
    const call = { id: `call${step}`, name: 'Read', input: { file_path: `src/step-${step}.ts` } };
    if (number % 3 === 0) return dialect.toolCall('last', call);
    if (number % 3 === 1) return dialect.toolOutcome('last', call, { text: 'export {};' });
    return dialect.text('last', `Remark ${step}. The parser **reads twice**, and \`part\` can stay as it is.`);
}

/**
 * Works in two parts. The first sends updates at a steady pace and adds up the work of each frame;
 * the second sends them one by one, to count the rows that each draws.
 */
async function stream(length: number): Promise<{ frame: number; longestFrame: number; redrawn: number }> {
    const { page, session } = await opened(length);
    session.record.setActivity(true, true);
    await wait(1_000);
    let number = 0;
    const { tasks, marks } = await recordMainThread(page, async () => {
        // The timer does not wait for an update to be written, so a slow one does not lower the
        // pace. `number` runs on into the second part, which continues the sequence where this one
        // stops.
        const timer = setInterval(() => session.record.append(update(session, number++)), 1_000 / UPDATES_A_SECOND);
        await page.evaluate(markFrames, SECONDS);
        clearInterval(timer);
    });
    const starts = [...marks.values()].sort((first, second) => first - second);
    // A frame lasts from one mark to the next. A task counts in full for the frame it starts in:
    // with marks at 0, 16 and 33, one that starts at 10 and is busy for 30 ms belongs to the
    // first.
    const frames = starts
        .slice(1)
        .map((end, at) => tasks.filter(({ start }) => start >= starts[at]! && start < end))
        .map((within) => within.reduce((sum, { busy }) => sum + busy, 0))
        .sort((first, second) => first - second);

    await wait(1_000);
    let redrawn = 0;
    // Twelve updates are four of each kind. The end is fixed before the loop, as `number` itself
    // moves.
    for (const end = number + 12; number < end; number++) {
        await takeDrawnRows(page);
        await session.record.append(update(session, number));
        // For number 100 this finds "step-33." and "Remark 33.". The closing dot keeps step 3 from
        // matching step 33.
        const changed = new RegExp(`(step-|Remark )${Math.floor(number / 3)}\\.`);
        const drawn: string[] = [];
        // Looks up to ten times, half a second apart, and keeps the rows of all looks. Without the
        // error, an update that never arrived would count as one that drew nothing else.
        for (let looks = 0; !drawn.some((text) => changed.test(text)); looks++) {
            if (looks === 10) throw new Error('The update did not reach the page');
            await wait(500);
            drawn.push(...(await takeDrawnRows(page)));
        }
        // One drawn row is the changed one; the rest had no reason to be drawn.
        redrawn += drawn.length - 1;
    }
    // The frames are sorted by work. Of 300, the one at index 285 is taken, with 14 after it.
    return { frame: frames[Math.floor(frames.length * 0.95)]!, longestFrame: frames.at(-1)!, redrawn };
}

async function measureScroll(): Promise<number> {
    const { page } = await opened(LONG);
    const { tasks } = await recordMainThread(page, () => pullList(page, wait(SECONDS * 1_000), { from: 150, to: 700 }));
    // A list that stands still has short tasks and would pass the limit without having been
    // tested.
    if ((await onTranscript(page).offset()) < 1_000) throw new Error('The list did not follow the finger');
    return Math.max(...tasks.map(({ busy }) => busy));
}

/**
 * Keeps the promise and not its value, so a second caller joins a run that is still going. A
 * failed run is kept as well and fails for all who ask for that length.
 */
function oncePerLength<Value>(make: (length: number) => Promise<Value>): (length: number) => Promise<Value> {
    const made = new Map<number, Promise<Value>>();
    return (length) => made.set(length, made.get(length) ?? make(length)).get(length)!;
}
const opened = oncePerLength(open);
const streamed = oncePerLength(stream);

const whileStreaming = (length: number): Measurement[] => [
    {
        name: `${length} messages, ${UPDATES_A_SECOND} updates a second: work in 95 % of the frames`,
        limit: 20,
        unit: 'ms',
        measure: async () => (await streamed(length)).frame,
    },
    {
        // The list rests after each drawing, so that few frames draw. This figure is that of a drawing.
        name: `${length} messages, ${UPDATES_A_SECOND} updates a second: work in the longest frame`,
        limit: 125,
        unit: 'ms',
        measure: async () => (await streamed(length)).longestFrame,
    },
    {
        name: `${length} messages: unchanged rows drawn by updates`,
        limit: 0,
        unit: 'rows',
        measure: async () => (await streamed(length)).redrawn,
    },
];

/** Measured in a browser that is slowed down. Time in which other programs had the processor does not count. */
export const measurements: Measurement[] = [
    {
        name: `${LONG} messages: the newest row after the tap`,
        limit: 1_000,
        unit: 'ms',
        measure: async () => (await opened(LONG)).openedAfter,
    },
    ...whileStreaming(LONG),
    { name: `longest task while scrolling for ${SECONDS} s`, limit: 50, unit: 'ms', measure: measureScroll },
    ...whileStreaming(SHORT),
];
