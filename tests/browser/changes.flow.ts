import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import type { Tool } from '../../dev/computer/agent/toolbox';
import { createCleanRepository } from '../../dev/computer/scratch/repository';
import { createReviewRepository } from '../../dev/computer/scratch/reviewRepositories';
import { isUncut } from './support/isUncut';
import { findUnnamed } from './support/screenReader';
import { openSession } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { computer, command } = stage.local;
/** Only the ends of such names differ, as those of a file and its test. */
const LENGTHY = 'MultiFactorAuthenticationConfigurationProvider.test.tsx';
const ODD = '$(touch x) +%20= Ж.txt';
const repository = await createReviewRepository(computer.scratch, 'reviewed');
// The app has to read git's output whatever this user has configured.
for (const setting of ['color.ui', 'color.diff']) await repository.git('config', setting, 'always');
for (const setting of ['status.relativePaths', 'diff.renames']) await repository.git('config', setting, 'false');
for (const setting of ['diff.noprefix', 'diff.mnemonicPrefix']) await repository.git('config', setting, 'true');
await repository.git('config', 'diff.submodule', 'log');
repository.write({ [`src/${LENGTHY}`]: 'a test\n' });
const session = await computer.startSession({ path: repository.path });
const below = await computer.startSession({ path: join(repository.path, 'src') });
const kez = await computer.startSession({ path: repository.path, harness: 'kez' });

const screen = await openSession(stage, session);
afterAll(() => screen.close());
const { page, text, button } = screen;
const list = page.getByTestId('changes-list');
const header = (name: string) => list.getByRole('button').filter({ has: page.getByText(name, { exact: true }) });
const visit = ({ id }: { id: string }, query = '') => page.goto(`${stage.app.url}/session/${id}/changes${query}`);
const visitScene = async (line: string) => visit({ id: /^Session (\S+)/.exec(await command(line))![1]! });
const resize = (height: number, width = 412) => page.setViewportSize({ width, height });
const scrollTo = (top: number) =>
    list.evaluate((view, to) => {
        const scroller = [view, ...view.querySelectorAll('div')].find(
            (each) => getComputedStyle(each).overflowY === 'auto',
        );
        scroller!.scrollTop = to;
    }, top);

/** Brings a line to the top. Nobody turns the phone in the very moment in which they scroll. */
async function readAt(line: Locator): Promise<void> {
    await line.evaluate((view) => view.scrollIntoView());
    await page.waitForTimeout(200);
}

/** Scrolls on without a stop. Resolves, while the list still moves, to whether a line is at half height. */
const scrollsOverLines = () =>
    list.evaluate(
        (view) =>
            new Promise<boolean>((resolve) => {
                const scrollOn = (framesLeft: number) => {
                    view.scrollTop += 60;
                    if (framesLeft > 0) return requestAnimationFrame(() => scrollOn(framesLeft - 1));
                    const places = [...view.querySelectorAll('[role=insertion]')].map((row) =>
                        row.getBoundingClientRect(),
                    );
                    return resolve(
                        places.some(({ top, bottom }) => top <= innerHeight / 2 && bottom >= innerHeight / 2),
                    );
                };
                scrollOn(60);
            }),
    );

const pictures = (name: string) => screen.pictures(`changes-${name}`);

async function peek(name: string, shown: string): Promise<void> {
    await header(name).click();
    await expect.poll(() => list.innerText()).toContain(shown);
    await header(name).click();
}

/**
 * The lines between two distant changes appear around the line that is being read, which stays in its place. They are
 * coloured.
 */
async function showWhole(): Promise<void> {
    const hunk = button(/868 unchanged/);
    await hunk.evaluate((bar) => bar.scrollIntoView({ block: 'center' }));
    const late = list.getByRole('insertion').filter({ hasText: 'late ' });
    const place = async () => (await late.boundingBox())?.y;
    const before = await place();
    expect(await list.innerText()).not.toContain('step870 ');
    await hunk.click();
    await expect.poll(() => list.innerText()).toContain('step870 ');
    await expect.poll(place).toBeCloseTo(before!, 0);
    expect(await list.getByText('export', { exact: true }).count()).toBeGreaterThan(10);
    expect(await button(/^Show \d+ more lines/).count()).toBe(0);
}

/** Expects the counts of every tracked text file to be those that git gives for the same comparison. */
async function expectCountsOf(...diffArguments: string[]): Promise<void> {
    const lines = (await repository.git('diff', '--numstat', '-z', ...diffArguments)).split('\0');
    const counted = lines.map((line) => line.split('\t')).filter(([added, , path]) => path && added !== '-');
    expect(counted.length).toBeGreaterThan(8);
    for (const [added, removed, path] of counted) {
        const counts = [`+${added}`, `−${removed}`].filter((count) => count.slice(1) !== '0');
        const name = path!.split('/').at(-1)!;
        await expect
            .poll(
                () =>
                    header(name)
                        .getByText(/^[+−]\d+$/)
                        .allInnerTexts(),
                { message: name },
            )
            .toEqual(counts);
    }
}

async function expectPictures(name: string, before: string | null, after: string | null): Promise<void> {
    await header(name).click();
    const sides = [
        before && (await repository.git('-c', `alias.bytes=!git show HEAD:${before} | base64`, 'bytes')),
        after && readFileSync(join(repository.path, after), 'base64'),
    ].flatMap((side) => (side ? `data:image/png;base64,${side.replaceAll('\n', '')}` : []));
    await expect
        .poll(() => list.locator('img').evaluateAll((all) => all.map((image) => image.getAttribute('src'))))
        .toEqual(sides);
}

it('counts what git counts, whatever the files are called', async () => {
    await visit(session);
    await text('2412 changed lines — tap to expand').waitFor();
    expect(await isUncut(header(LENGTHY).getByText(LENGTHY), '.test.tsx')).toBe(true);
    await pictures('collapsed');
    await resize(1600);
    await expectCountsOf('--find-renames', '--diff-filter=AM', 'HEAD');
    await expect.poll(() => header('package.json').innerText()).toMatch(/DELETED\s+−7/);
    expect(existsSync(join(repository.path, 'x'))).toBe(false);
    expect(await findUnnamed(page)).toEqual([]);
});

it.each([
    ['[id].tsx', 'more'],
    [':colon', 'semicolon'],
    ['log:3', 'fourth line'],
    [ODD, 'odder'],
    ['with blank "q".txt', 'quoted "twice"'],
    ['new.txt', 'rename from old.txt'],
    ['empty.txt', 'File is empty'],
    ['bundle.min.js', 'var a=function(b)'],
])('opens %s', peek);

it('shows a deleted and a new picture', async () => {
    await expectPictures('gone.png', 'gone.png', null);
    await header('gone.png').click();
    await expectPictures('fresh.png', null, 'fresh.png');

    // A picture that cannot be drawn does not leave the earlier picture in its place.
    const file = join(repository.path, 'fresh.png');
    const drawn = readFileSync(file);
    writeFileSync(file, drawn.subarray(0, 40));
    for (const state of ['background', 'active']) await screen.play('setAppState', state);
    await expect.poll(() => list.locator('img').count()).toBe(0);
    writeFileSync(file, drawn);
});

it('below the top shows the picture of that folder, and a file whole on request', async () => {
    await resize(915);
    await visit(below);
    await expectPictures('icon.png', 'src/icon.png', 'src/icon.png');
    await header('distant.ts').click();
    await list.getByTestId('diff-syntax-ready').waitFor();
    await pictures('open');
    await resize(800, 1280);
    await screen.picture('changes-tablet');
    await resize(915);
    await showWhole();
    await header('distant.ts').click();
});

it('mounts only the rows near the screen of a long diff, each in its place', async () => {
    await visit(below);
    await text('2412 changed lines — tap to expand').click();
    await scrollTo(0);
    const yOf = async (line: number) =>
        (await list
            .getByRole('insertion')
            .filter({ hasText: `step${line} =` })
            .boundingBox())!.y;
    const firstRow = await yOf(1);
    await scrollTo(14_700);
    await button('Show 1613 more lines').click();
    await button('Show 1613 more lines').waitFor({ state: 'detached' });
    await scrollTo(30_000);
    await expect.poll(() => yOf(1651)).toBeCloseTo(firstRow + 1650 * 18 - 30_000, 0);
    expect(await list.getByRole('insertion').count()).toBeLessThan(200);
    await pictures('long');
    // A phone that is turned there and back shows the same lines.
    const read = await yOf(1640);
    await resize(412, 915);
    await expect.poll(() => yOf(1640)).toBeLessThan(412);
    await resize(915);
    await expect.poll(() => yOf(1640)).toBeCloseTo(read, 0);
    await scrollTo(0);
    await expect.poll(() => list.innerText()).toContain('step1 ');
    expect(await scrollsOverLines()).toBe(true);
    expect(screen.errors).toEqual([]);
});

it.each([
    ['still breaks its lines', 100, 5],
    ['no longer breaks its lines when it has become long', 900, 1],
])('a document keeps the line that one reads as unchanged lines come in, and %s', async (_, count, height) => {
    const planned = await createCleanRepository(computer.scratch, `plan-${count}`);
    const plan = (word: string) =>
        Array.from({ length: count }, (_, at) => {
            const isChanged = [9, 20, count / 2].includes(at);
            return `Step ${at} takes ${'a while and '.repeat(15)}${isChanged ? word : 'five'} days.\n`;
        }).join('');
    await planned.commit('Plan', { 'plan.md': plan('two') });
    const code = Array.from({ length: 300 }, (_, at) => `const step${at} = ${at};\n`).join('');
    planned.write({ 'plan.md': plan('ten'), 'steps.ts': code });
    await visit(await computer.startSession({ path: planned.path }));
    for (const name of ['steps.ts', 'plan.md']) await header(name).click();
    expect((await list.getByText('ten', { exact: true }).first().boundingBox())!.x).toBeLessThan(412);

    const read = list.getByText(new RegExp(`^Step ${count / 2 - 3} `));
    const place = () => read.boundingBox();
    await read.evaluate((line) => line.scrollIntoView({ block: 'center' }));
    const before = await place();
    expect(before!.height).toBe(5 * 18);
    await button(new RegExp(`${count / 2 - 27} unchanged`)).click();
    await list.getByText(new RegExp(`^Step ${count / 2 - 4} `)).waitFor();
    // It is there at once, and does not glide back.
    const after = await place();
    expect(after!.y).toBeCloseTo(before!.y, 0);
    expect(after!.height).toBe(height * 18);

    // The phone is turned, and the lines above break elsewhere.
    const isNearTop = () => expect.poll(async () => Math.abs((await place())!.y - 100)).toBeLessThan(100);
    await readAt(read);
    await resize(412, 915);
    await isNearTop();
    await resize(915);
    await isNearTop();

    // Whatever is read below the document keeps its place, too.
    const below = list.getByRole('insertion').filter({ hasText: 'step240 =' });
    await scrollTo(1_000_000);
    await readAt(below);
    const yOf = async () => (await below.count()) && (await below.boundingBox())?.y;
    const y = await yOf();
    await resize(412, 915);
    await expect.poll(yOf).toBeCloseTo(y!, 0);
    await resize(915);
    await expect.poll(yOf).toBeCloseTo(y!, 0);
});

it('scrolls to the file of its address', async () => {
    const name = `zz ${ODD}`;
    repository.write(Object.fromEntries(Array.from({ length: 80 }, (_, at) => [`yard/${at}.txt`, 'one\n'])));
    repository.write({ [name]: 'one\ntwo\n' });
    await visit(session, `?file=${encodeURIComponent(name)}`);
    const marked = page.getByTestId('marked-file');
    await marked.getByText('+2').waitFor();
    await expect.poll(async () => (await marked.boundingBox())!.y).toBeLessThan(915 - 44);
    await pictures('marked');
    await repository.git('--literal-pathspecs', 'clean', '--force', '-d', '--', 'yard', name);
});

it('keeps the file of its address in place when those above it turn out to be large, and counts one that comes into sight', async () => {
    const grown = await createCleanRepository(computer.scratch, 'grown');
    const tracked = (line: string) =>
        Object.fromEntries([...Array(40).keys(), 'z'].map((name) => [`${name}.txt`, line]));
    await grown.commit('Grow', tracked('one\n'));
    const large = 'line\n'.repeat(2_001);
    grown.write({ ...tracked('two\n'), 'w.txt': large, 'x.txt': large, 'y.txt': large });
    const within = await computer.startSession({ path: grown.path });
    await visit(within, '?file=z.txt');
    await expect.poll(() => list.getByText(/^2001 changed lines/).count()).toBe(3);
    await expect.poll(async () => (await page.getByTestId('marked-file').boundingBox())?.y).toBeLessThan(915 - 44);

    await visit(within);
    await header('10.txt').waitFor();
    grown.write({ '10 new.txt': 'one\ntwo\n' });
    for (const state of ['background', 'active']) await screen.play('setAppState', state);
    await header('10 new.txt').getByText('+2').waitFor();
});

it('compares a Kez workspace with its base', async () => {
    await resize(1600);
    await visit(kez);
    await expectCountsOf('--find-renames', '--diff-filter=AMD', 'origin/main');
    await peek('new.txt', 'rename from old.txt\nFile contents match the comparison base.');
    await peek(ODD, 'odder');
    await expectPictures('icon.png', 'src/icon.png', 'src/icon.png');
    await header('distant.ts').click();
    await showWhole();
    await resize(915);
});

it('keeps the line that one reads in a Kez workspace when the computer does not answer for once', async () => {
    const held = await createCleanRepository(computer.scratch, 'held');
    const readme = readFileSync(join(held.path, 'README.md'), 'utf8');
    const lines = Array.from({ length: 400 }, (_, at) => `line ${at}\n`);
    held.write({ 'README.md': readme.replaceAll('\n', '\r\n'), 'long.txt': lines.join('') });
    await visit(await computer.startSession({ path: held.path, harness: 'kez' }));
    await peek('README.md', 'Only line endings differ');

    await header('long.txt').click();
    await list.getByText('line 20', { exact: true }).waitFor();
    await scrollTo(4_000);
    const read = list.getByText('line 240', { exact: true });
    const place = async () => (await read.boundingBox())?.y;
    const before = await place();
    const lookAgain = async () => {
        for (const state of ['background', 'active']) await screen.play('setAppState', state);
    };
    const { faults } = stage.local.relay;
    faults.set({ kind: 'callAnswer', at: 'readFile', answer: 'notOk', times: 1 });
    await lookAgain();
    await expect.poll(() => faults.list()).toEqual([]);
    held.write({ 'long.txt': lines.join('').replace('line 250', 'a new line') });
    await lookAgain();
    await list.getByText('a new line', { exact: true }).waitFor();
    expect(await place()).toBeCloseTo(before!, 0);
});

it('says why Kez does not show a file', async () => {
    await visitScene('kez-git unshowable');
    for (const [name, words] of Object.entries({
        'rewritten.ts': 'Diff is too large to render on this device.',
        'latin1.txt': 'This file is not valid UTF-8 text.',
        'data.bin': 'Binary file changes cannot be previewed.',
        'old.txt': 'This file changed type and cannot be previewed.',
        vendor: 'Submodule changes cannot be previewed.',
    })) {
        await header(name).click();
        await text(words).waitFor();
    }
    await pictures('unshowable');
});

it('says of a picture that cannot be read that it is not shown', async () => {
    const damaged = await createCleanRepository(computer.scratch, 'damaged');
    damaged.write({ 'damaged.png': Buffer.from('\x89PNG\r\n\x1A\n', 'latin1') });
    await visit(await computer.startSession({ path: damaged.path }));
    await header('damaged.png').click();
    await text('Binary file not shown').waitFor();
});

it.each([
    ['kez-git truncated', /^Showing 500 of 600 changed files/],
    ['kez-git conflicted', 'This workspace has unresolved merge conflicts.'],
    ['kez-git unavailable', 'A comparison with origin/main is not available for this workspace.'],
    ['kez-git outdated', 'Update Ombrix Agent on your computer to view changes in this session.'],
    ['git none', 'Not a git repository'],
])('tells of %s', async (line, words) => {
    await visitScene(line);
    await text(words).waitFor();
    await screen.picture(`changes-${line.split(' ')[1]}`);
    expect(await list.getByRole('button').count()).toBeLessThan(100);
});

it('says at each step of a review that the computer is away, and goes on when it is back', async () => {
    const away = text('Your computer did not answer');
    const note = (words: string) => repository.write({ 'a note.txt': `${words}\n` });
    note('first');
    computer.goOffline();
    await visit(session);
    await away.waitFor();
    await pictures('away');
    await computer.goOnline();
    await header('a note.txt').waitFor();

    computer.goOffline();
    await away.waitFor();
    await header('a note.txt').click();
    await pictures('old');
    await computer.goOnline();
    await list.getByText('first').waitFor();
    await away.waitFor({ state: 'detached' });

    note('other');
    await screen.play('setAppState', 'background');
    await screen.play('setAppState', 'active');
    await list.getByText('other').waitFor();
    await repository.git('clean', '--force', '--', 'a note.txt');

    const ended = await computer.startSession({ path: repository.path });
    await ended.end('test');
    await visit(ended);
    await text('This session is inactive.').waitFor();
});

it('never says that a listed file has no changes: a new repository, a change that is only staged, one committed meanwhile', async () => {
    const busy = await createCleanRepository(computer.scratch, 'busy');
    const { id } = await computer.startSession({ path: busy.path });
    busy.write({ 'README.md': 'Only staged\n', 'old.txt': 'Committed soon\n', 'my-app/main.ts': 'export {};\n' });
    await busy.git('init', '--quiet', 'my-app');
    await busy.git('add', 'README.md');
    await busy.git('restore', '--source=HEAD', '--worktree', 'README.md');

    await visit({ id });
    await header('my-app/').click();
    await text('This folder is a repository of its own').waitFor();
    await peek('README.md', 'Only staged');
    await busy.git('commit', '--quiet', '--message', 'Soon', 'old.txt');
    await header('old.txt').click();
    await header('old.txt').waitFor({ state: 'detached' });
    await pictures('busy');

    await page.goto(`${stage.app.url}/session/${id}/files`);
    await button(/^my-app\//).click();
    await text('main.ts').waitFor();
    expect(await page.getByPlaceholder('Search files...').inputValue()).toBe('my-app/');
});

it.each(['kez', 'claude'] as const)('follows %s at work there while one looks', async (harness) => {
    const { path } = await createCleanRepository(computer.scratch, `followed-${harness}`);
    const working = await computer.startSession({ path, harness, metadata: { permissionMode: 'auto' } });
    // Opened from the home's menu, so the session's transcript was never opened.
    await page.goto(`${stage.app.url}/session/${working.id}/info`);
    await button(/^Changes/).click();
    await text('No changes to display').waitFor();
    const write = (before: string, after: string) =>
        working.play(async (turn) => {
            await turn.use(working.toolbox.edit('README.md', before, after));
        });
    await write('# App', '# Shop');
    await header('README.md').click();
    await text('# Shop').waitFor();
    // The next change leaves as many lines as before, also when all that the first change has set off is over.
    await write('# Shop', '# Market');
    await text('# Market').waitFor();
    await write('# Market', '# Fair');
    await text('# Fair').waitFor();
    // So does a new file that gets another name.
    const use = (tool: Tool) => working.play(async (turn) => void (await turn.use(tool)));
    await use(working.toolbox.addLine('draft.txt', 'Dear all'));
    await header('draft.txt').waitFor();
    await use({ ...working.toolbox.run('mv draft.txt letter.txt', 'Rename the draft'), kind: 'edit' });
    await header('letter.txt').waitFor();
    await header('draft.txt').waitFor({ state: 'detached' });

    await button('Back').click();
    await text('+1').waitFor();
    await use(working.toolbox.addLine('README.md', 'Open on Sundays'));
    await text('+2').waitFor();

    // An address opens its page before the app knows the session.
    let name = 'letter.txt';
    for (const address of ['changes', 'files']) {
        await page.goto(`${stage.app.url}/session/${working.id}/${address}`);
        await text(name).waitFor();
        // Longer than all that the opening has set off.
        await page.waitForTimeout(3_000);
        await use({ ...working.toolbox.run(`mv ${name} ${address}.txt`, 'Rename the letter'), kind: 'edit' });
        name = `${address}.txt`;
        await text(name).waitFor();
    }
});

it('asks nothing about a session whose review lies below the screen of another one', async () => {
    await visit(session);
    await header('a.txt').waitFor();
    await screen.show(below);
    await page.waitForTimeout(1_000);
    const asked: string[] = [];
    page.on('request', (request) => asked.push(request.url()));
    await session.play((turn) => turn.say('Nobody looks'));
    await page.waitForTimeout(3_500);
    expect(asked.filter((url) => url.includes(session.id))).toEqual([]);
});

it('says when the folder is gone', async () => {
    const { path } = await createCleanRepository(computer.scratch, 'gone');
    await visit(await computer.startSession({ path }));
    await text('No changes to display').waitFor();
    rmSync(path, { recursive: true });
    await screen.play('setAppState', 'background');
    await screen.play('setAppState', 'active');
    await text("This session's folder is no longer there").waitFor();
    await pictures('gone');
});

it('shows what is staged before the first commit', async () => {
    const path = join(computer.scratch.home, 'unborn');
    await repository.git('init', '--quiet', path);
    writeFileSync(join(path, 'first.txt'), 'the first line\n');
    await repository.git('-C', path, 'add', '--all');
    await visit(await computer.startSession({ path }));
    await peek('first.txt', 'the first line');
});

it('offers another try while the computer is offline', async () => {
    computer.goOffline();
    await visit(kez);
    await button('Retry').waitFor();
    await pictures('offline');
    await computer.goOnline();
    await expect
        .poll(async () => {
            await screen.pressIfThere('Retry');
            return header('a.txt').count();
        })
        .toBe(1);
});
