/*
 * Measures how much the review of changes receives over its sockets and how long it keeps a slow
 * browser busy. Each scenario builds a repository, opens the info page of a session in it, and
 * opens the list of changes from there. The traffic figures are the difference between two
 * readings of a byte counter, so the first reading has to wait until the page has loaded. The two
 * browser figures come from one shared run.
 */
import { delay } from '@/utils/async/time';
import { createCleanRepository, type Repository } from '../dev/computer/scratch/repository';
import { startLocal } from '../dev/startLocal';
import {
    elapsed,
    pullList,
    recordMainThread,
    slowDown,
    stopReportingTraffic,
} from '../tests/browser/support/mainThread';
import { openPhone } from '../tests/browser/support/phone';
import { serveApp } from '../tests/browser/support/serveApp';
import { type Measurement, once, prepareApp } from './measure';

/**
 * Every ninth line, beginning with the first, calls `word`; the others call "walk". Writing "run"
 * over a committed "walk" thus changes one line in nine: of 2,000 lines, 223.
 */
const program = (lines: number, word: string) =>
    Array.from({ length: lines }, (_, at) => `export const step${at} = ${at % 9 ? 'walk' : word}(${at});\n`).join('');

/**
 * The first file has 2,000 lines, for scrolling; the other 499 have 20 and make the list long.
 */
const files = (word: string) =>
    Object.fromEntries(Array.from({ length: 500 }, (_, at) => [`lib/file${at}.ts`, program(at ? 20 : 2_000, word)]));

/** Runs in the page. Opens the list of changes, and a file in it as soon as the file's header is there. */
const OPEN_FIRST = `new Promise((done) => {
    let isOpened = false;
    new MutationObserver((_, observer) => {
        const list = document.querySelector('[data-testid=changes-list]');
        const header = [...(list?.querySelectorAll('[aria-expanded]') ?? [])].find((each) => each.textContent.includes('file1.ts'));
        if (header && !header.closest('[inert]') && !isOpened) {
            isOpened = true;
            header.click();
        }
        if (!list?.querySelector('[data-testid=diff-syntax-ready]')) return;
        observer.disconnect();
        performance.mark('mark:shown');
        done();
    }).observe(document.body, { subtree: true, childList: true, attributes: true });
    performance.mark('mark:asked');
    [...document.querySelectorAll('[role=button]')].find((each) => each.textContent.includes('Changes')).click();
})`;

const LONG_FILES = ['a.ts', 'b.ts', 'c.ts', 'd.ts', 'e.ts'];

/**
 * Opens a session's info page, from which a person opens the changes. `received` returns how many bytes the page's
 * sockets have received so far.
 */
async function openInfo(prepare: (repository: Repository) => void | Promise<void>) {
    // The repository gets its changes before the session starts in it, so the page finds them
    // there when it first loads.
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    const repository = await createCleanRepository(local.computer.scratch, 'many-changes');
    await prepare(repository);
    const session = await local.computer.startSession({ path: repository.path });
    const app = await serveApp(local.relay.url);
    const { page, close } = await openPhone(app.url, { credentials: local.testAccount?.credentials });
    let bytes = 0;
    // Listens before the page is opened, because a socket that was already open would not be
    // reported and its bytes would be missing.
    page.on('websocket', (socket) => {
        socket.on('framereceived', ({ payload }) => {
            bytes += payload.length;
        });
    });
    await page.goto(`${app.url}/session/${session.id}/info`);
    await page.getByText('Changes', { exact: true }).waitFor();
    await page.waitForTimeout(2_000);
    return { page, close, session, received: () => bytes };
}

async function listNewFiles(): Promise<number> {
    // Counts a line as about 30 characters. The length 833.3 is cut to 833 by `Array.from`, which
    // is why the list is expected to show "+833" below.
    const text = program(25_000 / 30, 'walk');
    const { page, close, received } = await openInfo((repository) =>
        repository.write(
            Object.fromEntries(Array.from({ length: 3_000 }, (_, at) => [`vendor/part${at % 60}/file${at}.ts`, text])),
        ),
    );
    // Read after the info page has settled, so that its own loading does not count.
    const before = received();
    await page.getByText('Changes', { exact: true }).click();
    await page.getByTestId('changes-list').getByText('+833').first().waitFor({ timeout: 60_000 });
    // What still arrives after the first row shows belongs to the figure too.
    await page.waitForTimeout(5_000);
    await close();
    return (received() - before) / 1_000_000;
}

/** Five long diffs stay open while the agent talks for half a minute, without changing a file. */
async function reviewBesideTalk(): Promise<number> {
    // Of 9,000 lines in a file, 1,000 differ between the two words.
    const texts = (word: string) => Object.fromEntries(LONG_FILES.map((name) => [name, program(9_000, word)]));
    const { page, close, session, received } = await openInfo(async (repository) => {
        // The commit is what the diff compares with; the second text stays uncommitted and so
        // shows as a change.
        await repository.commit('Grow', texts('walk'));
        repository.write(texts('run'));
    });
    await page.getByText('Changes', { exact: true }).click();
    const list = page.getByTestId('changes-list');
    // Opens the last file first, because an open diff pushes all headers below it out of sight.
    for (const name of LONG_FILES.toReversed()) {
        await list.getByText(name, { exact: true }).click();
        await list.getByText('run').first().waitFor();
    }
    // The diffs go on loading after their first lines show. The talk starts when two seconds have
    // brought no more than 10,000 bytes, or the rest of the diffs would count as its traffic.
    let before: number;
    do {
        before = received();
        await page.waitForTimeout(2_000);
    } while (received() - before > 10_000);
    before = received();
    // Thirty remarks, each followed by a second's wait, make the half minute.
    await session.play(async (turn) => {
        for (let second = 0; second < 30; second++) {
            await turn.say('Still thinking about the next step.');
            await page.waitForTimeout(1_000);
        }
    });
    await close();
    return (received() - before) / 1_000_000;
}

/** Runs in the page. */
const awaitSight = (element: Element) => ({
    isSeen: new Promise<boolean>((resolve) => {
        // An observer also reports once at the start, when the element is usually still out of
        // sight. That report resolves nothing. The promise sits in an object because
        // `evaluateHandle` would wait for a bare one, and the pulling that brings the element into
        // sight could not begin.
        const look = (entries: IntersectionObserverEntry[]) =>
            entries.some(({ isIntersecting }) => isIntersecting) && resolve(true);
        new IntersectionObserver(look).observe(element);
    }),
});

/**
 * Takes both browser figures from one page: first the opening of a short diff, then the pull
 * through the long one. They are recorded apart, so the tasks of the opening do not count as
 * scrolling.
 */
async function review(): Promise<{ shown: number; longestTask: number }> {
    const { page, close } = await openInfo(async (repository) => {
        await repository.commit('Grow', files('walk'));
        repository.write(files('run'));
    });
    await stopReportingTraffic(page);
    await slowDown(page, 4);
    const opening = await recordMainThread(page, async () => void (await page.evaluate(OPEN_FIRST)));
    // This is the file of 2,000 lines. The wait keeps the work of opening it out of the next
    // recording.
    await page.getByText('file0.ts', { exact: true }).click();
    await page.waitForTimeout(3_000);
    // Awaited, because the test driver loads its own script into the page for this.
    const end = await page.getByText(/^Show \d+ more lines/).evaluateHandle(awaitSight);
    // The time limit ends a pull that gets nowhere. It does not yield true, so the check below
    // throws instead of reporting a figure for half a scroll.
    const arrival = Promise.race([end.evaluate(({ isSeen }) => isSeen), delay(180_000)]);
    const { tasks } = await recordMainThread(page, () => pullList(page, arrival, { from: 800, to: 250 }));
    if (!(await arrival)) throw new Error('The end of the diff did not come');
    await close();
    const [asked, shown] = [opening.marks.get('mark:asked'), opening.marks.get('mark:shown')];
    if (asked === undefined || shown === undefined) throw new Error('No diff was seen');
    return { shown: elapsed(opening, asked, shown), longestTask: Math.max(...tasks.map(({ busy }) => busy)) };
}

/**
 * Both measurements below read from this one run, whichever asks first.
 */
const figures = once(review);

export const measurements: Measurement[] = [
    {
        name: 'received for a list of 3,000 new files of 25 KB, all closed',
        limit: 2,
        unit: 'MB',
        measure: listNewFiles,
    },
    {
        name: 'received for an open review of five long diffs, while the agent talks for half a minute',
        limit: 0.2,
        unit: 'MB',
        measure: reviewBesideTalk,
    },
    {
        name: 'slow browser: the first diff of 500 changed files shows',
        limit: 1_000,
        unit: 'ms',
        measure: async () => (await figures()).shown,
    },
    {
        name: 'slow browser: longest task, scrolling a long diff of 500 changed files',
        limit: 50,
        unit: 'ms',
        measure: async () => (await figures()).longestTask,
    },
];
