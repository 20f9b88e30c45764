/*
 * Measures the work behind the list of files and the file view. Parsing a git status and building
 * or filtering a tree are timed in this process on made-up paths. Opening and scrolling large
 * files is measured in a slowed browser, against one local `stage` whose repository holds both
 * files. `openFile` gives two figures from a single visit, with marks set inside the page to tell
 * when data came and when lines showed.
 */
import { buildTree, filterTree, treeRows } from '@/sync/files/fileTree';
import { parseGitStatusFilesV2 } from '@/sync/files/gitStatusFiles';
import { projectFileAt } from '@/sync/files/projectFiles';
import { delay } from '@/utils/async/time';
import { deepEqual } from '@/utils/values/deepEqual';
import { createCleanRepository } from '../dev/computer/scratch/repository';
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
import { type Measurement, medianMilliseconds, once, prepareApp } from './measure';

/**
 * 7919 is a prime that divides neither 10,000 nor 20,000, so no file number repeats, yet they come
 * out of order: with 10,000 paths the first three are 0, 7919 and 5838. The parts and areas
 * combine to 40 × 23 = 920 folders.
 */
const paths = (count: number) =>
    Array.from(
        { length: count },
        (_, at) => `packages/part-${at % 40}/src/area-${at % 23}/File${(at * 7919) % count}.ts`,
    );

function measureStatus(): Promise<number> {
    const changed = paths(10_000);
    const hash = 'a'.repeat(40);
    // Lines as `git status --porcelain=v2` writes them, where `.M` stands for a change that is not
    // staged. That is why the counts below, 3 lines added and 1 removed for a file, all come
    // before the staged marker.
    const status = changed.map((path) => `1 .M N... 100644 100644 100644 ${hash} ${hash} ${path}\n`).join('');
    const counts = `${changed.map((path) => `3\t1\t${path}\n`).join('')}---STAGED---\n`;
    const stored = parseGitStatusFilesV2(status, counts);
    // The second parse yields equal values in new objects. The comparison finds neither a shared
    // reference to skip nor a difference to stop at, so it has to go through the whole list.
    return medianMilliseconds(() => deepEqual(stored, parseGitStatusFilesV2(status, counts)));
}

const project = paths(20_000).map(projectFileAt);

function measureFilter(): Promise<number> {
    // Built outside the timed callback, so the figure covers filtering and turning the result into
    // rows.
    const tree = buildTree(project);
    return medianMilliseconds(() => treeRows(filterTree(tree, 'file1'), new Set()));
}

const program = (lines: number) =>
    Array.from({ length: lines }, (_, at) => `export const step${at} = walk("to the next", ${at});\n`).join('');

const stage = once(async () => {
    await prepareApp();
    const local = await startLocal({ testAccount: true, tempo: 0, seed: 1 });
    const repository = await createCleanRepository(local.computer.scratch, 'large');
    // 110,000 lines come to about 5.8 million characters, so the slice is certain to fill its 5
    // MB. It may cut the last line short.
    repository.write({ 'lines.ts': program(20_000), 'heavy.ts': program(110_000).slice(0, 5 * 1024 * 1024) });
    await repository.commit('Grow');
    const session = await local.computer.startSession({ path: repository.path });
    return { local, session, app: await serveApp(local.relay.url) };
});

/**
 * Opens a file. `shown` is the time from the arrival of its first piece until its first lines show. `longestTask` is
 * the longest task while the complete file is scrolled.
 */
async function openFile(name: string): Promise<{ shown: number; longestTask: number }> {
    const { local, session, app } = await stage();
    const { page, close } = await openPhone(app.url, { credentials: local.testAccount?.credentials });
    // Has to be added before `goto`, so that the app finds the replaced `WebSocket` when it
    // starts. The first message of 300,000 characters or more is taken as the arrival of the file,
    // and later ones leave the mark where it is.
    await page.addInitScript(`{
        const Socket = WebSocket;
        let hasCome = false;
        globalThis.WebSocket = class extends Socket {
            constructor(...given) {
                super(...given);
                this.addEventListener('message', ({ data }) => {
                    if (hasCome || data.length < 300000) return;
                    hasCome = true;
                    performance.mark('mark:bytes');
                });
            }
        };
    }`);
    await page.goto(`${app.url}/session/${session.id}/files`);
    await page.getByPlaceholder('Search files...').fill(name);
    await page.getByText(/^Search Results/).waitFor();
    await stopReportingTraffic(page);
    // Slowed down only now, so that loading the app and searching for the file run at full speed.
    await slowDown(page, 4);
    const opening = await recordMainThread(page, async () => {
        await page.getByText(name, { exact: true }).click();
        // `performance.mark` returns an object, which counts as true, so the check that finds the
        // first line sets the mark and ends the wait in one step.
        await page.waitForFunction(
            `document.querySelector('[data-testid=file-lines]')?.textContent.includes('step0 ') && performance.mark('mark:shown')`,
            null,
            { timeout: 120_000 },
        );
    });
    // The rest of a long file comes in pieces, which takes many seconds on a busy machine.
    await page.getByText(/^Loading /).waitFor({ state: 'detached', timeout: 120_000 });
    // Lets work that follows the last piece finish, so that it is not taken for a task of
    // scrolling.
    await page.waitForTimeout(2_000);
    const { tasks } = await recordMainThread(page, () => pullList(page, delay(4_000), { from: 800, to: 250 }));
    await close();
    const [bytes, shown] = [opening.marks.get('mark:bytes'), opening.marks.get('mark:shown')];
    if (bytes === undefined || shown === undefined) throw new Error('The file was not seen to arrive');
    return { shown: elapsed(opening, bytes, shown), longestTask: Math.max(...tasks.map(({ busy }) => busy)) };
}

function fileMeasurements(what: string, name: string): Measurement[] {
    // Both measurements read the same opening of the file.
    const figures = once(() => openFile(name));
    return [
        { name: `slow browser: ${what} shows`, limit: 1_500, unit: 'ms', measure: async () => (await figures()).shown },
        {
            name: `slow browser: longest task, scrolling ${what}`,
            limit: 50,
            unit: 'ms',
            measure: async () => (await figures()).longestTask,
        },
    ];
}

export const measurements: Measurement[] = [
    { name: '10,000 changed files parsed and compared', limit: 150, unit: 'ms', measure: measureStatus },
    {
        name: 'a tree of 20,000 paths built',
        limit: 200,
        unit: 'ms',
        measure: () => medianMilliseconds(() => buildTree(project)),
    },
    { name: 'a tree of 20,000 paths filtered', limit: 30, unit: 'ms', measure: measureFilter },
    ...fileMeasurements('a file of 20,000 lines', 'lines.ts'),
    ...fileMeasurements('a file of 5 MB', 'heavy.ts'),
];
