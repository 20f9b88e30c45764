import type { CDPSession, Page } from 'playwright-core';

/** A stretch of work on the page's main thread, in milliseconds. */
export interface Task {
    start: number;
    end: number;
    /** The duration without the time in which the machine gave the processor to another program. */
    busy: number;
}

export interface Recording {
    tasks: Task[];
    /** The times at which the page called `performance.mark`, by the mark's name. */
    marks: Map<string, number>;
}

interface TraceEvent {
    name: string;
    pid: number;
    tid: number;
    ts: number;
    dur?: number;
    tdur?: number;
    args: { name?: string; src_func?: string };
}

const CATEGORIES = ['toplevel', 'blink.user_timing', 'disabled-by-default-devtools.timeline'];

/** Makes the page's processor slower by this factor, like a phone's. */
export async function slowDown(page: Page, times: number): Promise<void> {
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: times });
}

interface Driven {
    _connection: { toImpl(page: Page): { delegate: { _mainFrameSession: { _client: Pick<CDPSession, 'send'> } } } };
}

/**
 * Playwright makes the page's own thread write out every socket message, which takes seconds for a message of megabytes
 * and happens on no user's page. It has no switch for that, so this uses its internal connection to the page.
 */
export async function stopReportingTraffic(page: Page): Promise<void> {
    const { _mainFrameSession } = (page as unknown as Driven)._connection.toImpl(page).delegate;
    await _mainFrameSession._client.send('Network.disable');
}

/** Runs in the page. Whether words stand below the middle of the screen. */
const SHOWS_WORDS = `Array.from({ length: 30 }, (_, at) => document.elementFromPoint(innerWidth / 4, innerHeight / 2 + at * 5))
    .some((element) => [...(element?.childNodes ?? [])].some((node) => node instanceof Text && node.data.trim()))`;

/**
 * A finger that pulls a list from one height to another, again and again, until the promise resolves. Throws if the list
 * was blank for most of that time, since nothing scrolls faster than an empty page.
 */
export async function pullList(
    page: Page,
    until: Promise<unknown>,
    { from, to }: { from: number; to: number },
): Promise<void> {
    const session = await page.context().newCDPSession(page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...heights: number[]) =>
        session.send('Input.dispatchTouchEvent', { type, touchPoints: heights.map((y) => ({ x: 200, y })) });
    const looks: Promise<{ result: { value?: unknown } }>[] = [];
    let isOver = false;
    void until.then(() => {
        isOver = true;
    });
    while (!isOver) {
        await touch('touchStart', from);
        for (let way = 20; way <= Math.abs(to - from); way += 40) {
            await touch('touchMove', from + way * Math.sign(to - from));
            await page.waitForTimeout(16);
        }
        // The finger does not wait for the answer: a list that rests may draw what it lacked.
        looks.push(session.send('Runtime.evaluate', { expression: SHOWS_WORDS }));
        await touch('touchEnd');
    }
    const blank = (await Promise.all(looks)).filter(({ result }) => result.value !== true).length;
    if (blank > looks.length / 2) throw new Error(`The list was blank at ${blank} of ${looks.length} looks`);
}

/** Records the main thread of the page while something happens in it. */
export async function recordMainThread(page: Page, happening: () => Promise<unknown>): Promise<Recording> {
    const session: CDPSession = await page.context().newCDPSession(page);
    const events: TraceEvent[] = [];
    session.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])));
    await session.send('Tracing.start', {
        transferMode: 'ReportEvents',
        traceConfig: { includedCategories: CATEGORIES },
    });
    await happening();
    const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
    await session.send('Tracing.end');
    await complete;
    await session.detach();
    return read(events);
}

function read(events: TraceEvent[]): Recording {
    const mainThreads = new Set(
        events
            .filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
            .map(({ pid, tid }) => `${pid}/${tid}`),
    );
    const own = events.filter(({ pid, tid }) => mainThreads.has(`${pid}/${tid}`));
    // Once in its life a browser's process tidies up its memory, whatever the page does. That time does not count.
    const tidyings = own.filter(({ args }) => args?.src_func === 'OnBackgrounded').map(({ ts }) => ts);
    return {
        tasks: own
            .filter(({ name, dur }) => name === 'RunTask' && dur !== undefined)
            .filter(({ ts, dur = 0 }) => !tidyings.some((at) => at >= ts && at < ts + dur))
            .map(({ ts, dur = 0, tdur = dur }) => ({ start: ts / 1000, end: (ts + dur) / 1000, busy: tdur / 1000 })),
        marks: new Map(own.filter(({ name }) => name.startsWith('mark:')).map(({ name, ts }) => [name, ts / 1000])),
    };
}

/** How long the way from one moment to another would have taken on a machine that does nothing else. */
export function elapsed({ tasks }: Recording, from: number, to: number): number {
    const stolen = tasks
        .filter(({ start, end }) => end > from && start < to)
        .reduce((sum, { start, end, busy }) => {
            const share = (Math.min(end, to) - Math.max(start, from)) / (end - start);
            return sum + (end - start - busy) * share;
        }, 0);
    return to - from - stolen;
}
