/*
 * Drives the files screen in a browser against a scratch git repository: lists of changes, search,
 * diffs, long files, copying, and what shows when a file or the computer cannot be reached. The
 * setup stages files and then changes them again, so that one name can have a staged and an
 * unstaged side, before sessions start on it. The tests share one page and one repository and
 * depend on their order: some begin on the list that the test before left open, and what one
 * writes or commits stays for the next.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { createCleanRepository, createDirtyRepository } from '../../dev/computer/scratch/repository';
import { isUncut } from './support/isUncut';
import { findUnnamed } from './support/screenReader';
import { openSession } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { computer } = stage.local;
/**
 * Signs that mean something to a shell or in a URL, and a letter outside ASCII: a missing quote or
 * a double decoding on the way would lose the file.
 */
const ODD = '$(touch x) +%20= Ж>>?.txt';
/** Only the ends of such names differ, as those of a file and its test. */
const LENGTHY = 'MultiFactorAuthenticationConfigurationProvider.test.tsx';
/** A script whose name reads like that of a picture. */
const TURNED = 'a\u202Egnp.sh';
/**
 * Line n declares `step` n, so a line can be found by its number. The padding runs from 0 to 95
 * characters and starts again after 20 lines.
 */
const program = (lines: number) =>
    Array.from({ length: lines }, (_, at) => `export const step${at + 1} = "${'wide '.repeat(at % 20)}"; // on\n`).join(
        '',
    );

const LONG = `${program(20_000)}\t// the end\n`;

const repository = await createDirtyRepository(computer.scratch, 'reviewed');
repository.write({ '[id].tsx': 'bracket\n', 'i.tsx': 'letter\n', 'long.ts': program(20_000) });
// Taken as a pattern, `[id].tsx` would also match `i.tsx`. What is added here becomes the staged
// side; the writes below it make the unstaged one.
await repository.git('--literal-pathspecs', 'add', '[id].tsx', 'i.tsx', 'long.ts');
repository.write({ '[id].tsx': 'bracket\nmore\n', 'i.tsx': 'letter\nother\n', [ODD]: 'oddly named\n' });
repository.write({ [TURNED]: 'echo hi\n', 'long.ts': LONG, [LENGTHY]: 'a test\n' });
rmSync(join(repository.path, 'package.json'));
const session = await computer.startSession({ path: repository.path });
const below = await computer.startSession({ path: join(repository.path, 'src') });
const kez = await computer.startSession({ path: repository.path, harness: 'kez' });
const clean = await computer.startSession({ path: (await createCleanRepository(computer.scratch, 'tidy')).path });
await stage.local.command('git none');
const outside = await computer.session();
await stage.local.command('setting experiments true');

const screen = await openSession(stage, session);
afterAll(() => screen.close());
await screen.context.grantPermissions(['clipboard-read', 'clipboard-write']);
const { page, text } = screen;
const row = (name: string) => page.getByRole('button').filter({ has: page.getByText(name, { exact: true }) });
const search = page.getByPlaceholder('Search files...');
const lines = page.getByTestId('file-lines');
const visit = (path: string) => page.goto(`${stage.app.url}/session/${path}`);
/**
 * Base64 can hold `+`, `/` and `=`, which a query could misread, so it is encoded once more:
 * `long.ts` becomes `bG9uZy50cw==` and then `bG9uZy50cw%3D%3D`.
 */
const fileAddress = (path: string) =>
    `${session.id}/file?path=${encodeURIComponent(Buffer.from(path).toString('base64'))}`;

/** How far below the top of the file's text a word stands. */
const topOf = (word: string) =>
    lines.evaluate((view, sought) => {
        // Stops at the first text node that holds the word; a word split between two nodes is not
        // found. Without a match the walker stays on the last node it reached, `indexOf` gives -1
        // and `setStart` throws, so no false position comes back.
        const walker = document.createTreeWalker(view, NodeFilter.SHOW_TEXT);
        while (walker.nextNode() && !walker.currentNode.textContent?.includes(sought));
        const node = walker.currentNode as Text;
        const range = document.createRange();
        range.setStart(node, node.data.indexOf(sought));
        range.setEnd(node, node.data.indexOf(sought) + 1);
        return Math.round(range.getBoundingClientRect().top - view.getBoundingClientRect().top);
    }, word);

const pictures = (name: string) => screen.pictures(`files-${name}`);

/**
 * A file changed on both sides has two rows, and the last one is its unstaged side. Text that is
 * in the page but hidden is passed over.
 */
async function open(name: string, shown: string | RegExp): Promise<void> {
    await row(name).last().click();
    await page.getByText(shown).filter({ visible: true }).first().waitFor();
}

it('lists what git lists, with the counts of each side', async () => {
    await visit(`${session.id}/files`);
    // Two characters open each line of the output, first the staged state, then the unstaged one.
    // `MM` counts on both sides, `A ` only as staged, and `??` only as unstaged. The output ends
    // with a line break, so the empty last piece is cut off.
    const status = (await repository.git('status', '--porcelain', '--untracked-files=all')).split('\n').slice(0, -1);
    const staged = status.filter((line) => !' ?'.includes(line[0]!)).length;
    const unstaged = status.filter((line) => line[1] !== ' ').length;
    await text(`${staged} staged • ${unstaged} unstaged`).waitFor();
    await row('a.txt').first().waitFor();
    await pictures('changed');
    await page.setViewportSize({ width: 412, height: 1600 });
    await row('untracked.txt').waitFor();
    expect((await row('a.txt').allInnerTexts()).map((words) => /src.*/.exec(words)?.[0])).toEqual([
        'src • +1 -1',
        'src • +1',
    ]);
    expect(await findUnnamed(page)).toEqual([]);
    expect(await isUncut(text(LENGTHY), '.test.tsx')).toBe(true);

    await row('package.json').getByText('Deleted').click();
    expect(page.url()).toMatch(/\/files$/);
});

// Each case starts from the list that the case before went back to. The fourth name is the one
// with the right-to-left sign, which would make it read `ahs.png`; a replacement character has to
// stand in its place, in the row and in the path.
it.each([
    ['with blank "q".txt', '+quoted "twice"'],
    ['log:3', '+fourth line'],
    [ODD, 'oddly named'],
    ['a\uFFFDgnp.sh', /\/a\uFFFDgnp\.sh$/],
    ['new.txt', 'a better name,'],
    ['empty.txt', 'File is empty'],
    ['untracked.bin', 'Cannot display binary file content'],
    ['logo.png', 'Binary File'],
])('opens %s', async (name, shown) => {
    await open(name, shown);
    await page.goBack();
});

it('a name is no pattern, and a commit ends its diff', async () => {
    await open('[id].tsx', '+more');
    expect(await lines.innerText()).not.toContain('+other');
    await page.setViewportSize({ width: 412, height: 915 });
    await pictures('diff');
    await page.getByRole('tab', { name: 'File' }).click();
    await expect.poll(() => lines.innerText()).toBe('bracket\nmore');
    await page.goBack();

    await repository.git('--literal-pathspecs', 'commit', '--quiet', '--message', 'More', '[id].tsx');
    await search.fill('[id].tsx');
    await text(/^Search Results \(\d+\)$/).waitFor();
    await pictures('search');
    await open('[id].tsx', 'bracket');
    await page.getByRole('tab').first().waitFor({ state: 'detached' });
    await page.goBack();
    await search.fill('icons');
    await row('icons/').click();
    expect(await search.inputValue()).toBe('assets/icons/');
    await row('logo.png').waitFor();
    await search.fill('qqqqzzzz');
    await text('Try a different search term').waitFor();
    expect(screen.errors).toEqual([]);
});

it('the lines of a file grow with the letters, and each has its row', async () => {
    const large = await stage.openSignedIn(`/session/${fileAddress('src/a.txt')}`, { letters: 1.5 });
    const line = large.page.getByText('+nine', { exact: true });
    await line.waitFor();
    // At 1.5 times the size, letters of 14 px become 21 and rows of 20 px become 30.
    expect(await line.evaluate((row) => [getComputedStyle(row).fontSize, row.clientHeight])).toEqual(['21px', 30]);
    await large.close();
});

it('opens a long file in colour at the line of its address, with few of its lines mounted', async () => {
    await visit(`${fileAddress('long.ts')}&line=15000&column=7`);
    await text(`${repository.path}/long.ts:15000:7`).waitFor();
    await expect.poll(() => lines.evaluate((view) => view.scrollTop)).toBe(14_999 * 20 - 40);
    // Words are elements of their own only if the code is coloured.
    await lines.getByText('export', { exact: true }).first().waitFor();
    expect(Math.abs((await topOf('step15000')) - 48)).toBeLessThan(4);
    expect((await lines.innerText()).split('\n').length).toBeLessThan(300);
    await pictures('file');
    const sideways = lines.locator('[tabindex="0"]').first();
    expect(await sideways.evaluate((view) => view.scrollWidth)).toBeGreaterThan(1_000);
    await lines.evaluate((view) => {
        view.scrollTop = view.scrollHeight;
    });
    await lines.getByText('// the end').waitFor();
    expect(await findUnnamed(page)).toEqual([]);
});

it('copies the lines of the file, with their tabs, though few of them are drawn', async () => {
    const copied = async () => {
        await page.keyboard.press('Control+C');
        return page.evaluate(() => navigator.clipboard.readText());
    };
    await visit(`${session.id}/files`);
    await row('long.ts').last().waitFor();
    // A browser may take "all" of the next page for the same marking.
    await page.keyboard.press('Control+A');
    await row('long.ts').last().click();
    await page.getByRole('tab', { name: 'File' }).click();
    await lines.getByText('export', { exact: true }).first().waitFor();
    await lines.getByText('Loading long.ts...').waitFor({ state: 'detached' });
    await page.keyboard.press('Control+A');
    for (const place of ['the beginning', 'the end']) {
        const all = (await copied()).split('\n');
        // The copy lacks the final line break, so 20,001 lines come out and one break is added
        // before comparing. The comparison gives a boolean, which keeps a failure from printing
        // more than a megabyte, and `place` tells which round it was.
        expect([place, all.length, `${all.join('\n')}\n` === LONG]).toEqual([place, 20_001, true]);
        await lines.evaluate((view) => {
            view.scrollTop = view.scrollHeight;
        });
        await lines.getByText('// the end').waitFor();
    }
    await lines.getByText('// the end').click({ clickCount: 3 });
    expect((await copied()).trimEnd()).toBe('\t// the end');
    // Whoever marks on with Shift has long scrolled away from where the marking began.
    await lines.evaluate((view) => {
        view.scrollTop = 0;
    });
    await lines.getByText('export', { exact: true }).first().waitFor();
    // The triple click above set the start of the marking on the last line; this click stretches
    // it back to the first. Whether the last line itself is in it or just the break before it,
    // splitting gives 20,001 pieces.
    await lines.click({ modifiers: ['Shift'], position: { x: 2, y: 12 } });
    const marked = await copied();
    expect([LONG.startsWith(marked), marked.split('\n').length]).toEqual([true, 20_001]);
    // `dispatchEvent` returns false if a listener cancelled the event, so true means that the page
    // left copying inside a field to the browser.
    const leavesToField = () =>
        document.body
            .appendChild(document.createElement('textarea'))
            .dispatchEvent(new ClipboardEvent('copy', { bubbles: true, cancelable: true }));
    expect(await page.evaluate(leavesToField)).toBe(true);
});

it('the lines of a document break, and its reader keeps their place', async () => {
    const points = (words: string) =>
        Array.from({ length: 900 }, (_, at) => `${at + 1}. ${words.repeat(at % 15)}\tis point${at + 1}.\r\n\r\n`);
    const plan = points('a plan has long lines ').join('');
    repository.write({ 'plan.md': plan });
    await visit(`${fileAddress('plan.md')}&line=1201`);
    const isAtLine = () => expect.poll(async () => Math.abs((await topOf('601. ')) - 48)).toBeLessThan(4);
    await isAtLine();
    // Here not all of it is drawn yet.
    await page.keyboard.press('Control+A');
    await page.keyboard.press('Control+C');
    expect(`${await page.evaluate(() => navigator.clipboard.readText())}\n`).toBe(plan.replaceAll('\r', ''));
    expect(await lines.evaluate((view) => view.scrollWidth - view.clientWidth)).toBe(0);
    expect(await lines.locator('[tabindex="0"]').count()).toBe(0);

    await page.setViewportSize({ width: 915, height: 412 });
    await isAtLine();
    await lines.evaluate((view) => view.scrollBy(0, 3_000));
    const place = await lines.evaluate((view) => {
        const { left, top } = view.getBoundingClientRect();
        const { offsetNode, offset } = document.caretPositionFromPoint(left + 200, top + 20)!;
        return /is (point\d+)/.exec((offsetNode as Text).data.slice(offset))![1]!;
    });
    // A narrower window breaks the lines above into more rows, so an unchanged scroll offset would
    // show an earlier point.
    await page.setViewportSize({ width: 412, height: 915 });
    await expect.poll(async () => Math.abs(await topOf(`${place}.`))).toBeLessThan(400);
    // Its beginning has become shorter by many screens when the computer is back.
    const height = () => lines.evaluate((view) => view.scrollHeight);
    const before = await height();
    // The first 300 points, which lie above the reader's place, lose their padding. The wait for
    // the message ensures that the loss was noticed before the computer returns, which is when the
    // file is read again.
    repository.write({
        'plan.md': [...points('').slice(0, 300), ...points('a plan has long lines ').slice(300)].join(''),
    });
    computer.goOffline();
    await text('Your computer did not answer').waitFor();
    await computer.goOnline();
    await expect.poll(height).toBeLessThan(before - 5_000);
    await expect.poll(async () => Math.abs(await topOf(`${place}.`))).toBeLessThan(400);

    // The plan has 1,800 lines, so this address points past its end and the view has to stop at
    // the bottom. The 1 px allows for fractions in `scrollTop`.
    await visit(`${fileAddress('plan.md')}&line=99999`);
    await expect
        .poll(() =>
            lines.evaluate((view) => view.scrollTop > 0 && view.scrollTop + view.clientHeight + 1 > view.scrollHeight),
        )
        .toBe(true);
});

it('shows all of a file of megabytes, and on a slow line first its start', async () => {
    repository.write({ 'huge.txt': `${'Жук 漢字 🙂\n'.repeat(150_000)}the very end\n` });
    const lines = page.getByTestId('file-lines');
    // Slows the calls until `quicken` is called; otherwise the notice about loading could be gone
    // before it is seen.
    const quicken = stage.local.relay.faults.set({ kind: 'delay', at: 'bash', ms: 1_500 });
    await visit(fileAddress('huge.txt'));
    await lines.getByText('Loading huge.txt...').waitFor();
    quicken();
    await expect.poll(() => lines.evaluate((view) => view.scrollHeight)).toBeGreaterThan(150_000 * 20);
    // With the file gone from disk, its last line can come only from what the page already holds.
    rmSync(join(repository.path, 'huge.txt'));
    await lines.evaluate((view) => {
        view.scrollTop = view.scrollHeight;
    });
    await lines.getByText('the very end').waitFor();
});

it('the rest of a long file leaves its reader on the tab that they have chosen', async () => {
    const quicken = stage.local.relay.faults.set({ kind: 'delay', at: 'bash', ms: 1_500 });
    await visit(fileAddress('long.ts'));
    const tab = page.getByRole('tab', { name: 'File' });
    await tab.click();
    const rest = lines.getByText('Loading long.ts...');
    // Seen after the click, this shows that the choice was made while the rest was still on its
    // way.
    await rest.waitFor();
    quicken();
    await rest.waitFor({ state: 'detached' });
    expect(await tab.getAttribute('aria-selected')).toBe('true');
});

it('counts below the top of a repository, lists a clean tree, and says when there is none', async () => {
    await visit(`${below.id}/files`);
    await text('Project root • +1 -1').waitFor();
    await open('a.txt', '+nine');

    await screen.show(clean);
    await screen.button('Files').click();
    await text('0 staged • 0 unstaged').waitFor();
    await row('README.md').waitFor();
    expect(await text(/Search Results/).count()).toBe(0);
    await pictures('clean');

    await visit(`${outside.id}/files`);
    await text('Not a git repository').waitFor();
    await pictures('none');
});

it('a Kez session opens a file too', async () => {
    await visit(fileAddress('src/login.ts').replace(session.id, kez.id));
    await lines.getByText('Signs the user in').waitFor();
});

it('says once why a file cannot be read, and reads it when its computer is back', async () => {
    await visit(fileAddress('package.json'));
    await screen.button('OK').click();
    await expect.poll(() => text('Error').count()).toBe(1);
    await pictures('error');
    repository.write({ 'package.json': 'back\n' });
    await screen.button('Retry').click();
    await text('+back').waitFor();

    const away = text('Your computer did not answer');
    computer.goOffline();
    // Opened while the computer is away, the file has to load by itself on its return, without the
    // alert that an unreadable file brings. The second loss comes when the text is there, which
    // has to stay.
    await visit(fileAddress('src/a.txt'));
    await away.waitFor();
    await pictures('file-away');
    await computer.goOnline();
    await text('+nine').waitFor();
    expect(await page.getByRole('alertdialog').count()).toBe(0);
    computer.goOffline();
    await away.waitFor();
    await text('+nine').waitFor();
    await pictures('file-old');

    await visit(`${session.id}/files`);
    await away.waitFor();
    await pictures('away');
    await computer.goOnline();
    await row('a.txt').first().waitFor();
});
