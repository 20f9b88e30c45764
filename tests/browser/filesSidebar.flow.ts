/*
 * Drives the sidebar beside a chat in a wide browser window: its panels of changes and of all
 * files, its side chats, and when it gives way. One page is shared, so the panels that a test
 * leaves open are where the next one starts. `add` opens a panel through the menu, `button` looks
 * inside the sidebar only, and `sideChats` asks the computer itself, so that what is drawn can be
 * held against the sessions that run.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { createDirtyRepository } from '../../dev/computer/scratch/repository';
import { decide, lookAt } from './support/controls';
import { middleOf, takeFinger } from './support/finger';
import { isUncut } from './support/isUncut';
import { findUnnamed } from './support/screenReader';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { computer } = stage.local;
const repository = await createDirtyRepository(computer.scratch, 'beside');
// Deleted but still known to git, so the tree lists it with a button that cannot be pressed.
rmSync(join(repository.path, 'package.json'));
/** Only the ends of such names differ, as those of a file and its test. */
const LENGTHY = 'MultiFactorAuthenticationConfigurationProvider.test.tsx';
repository.write({ [`src/${LENGTHY}`]: 'a test\n' });
const session = await computer.startSession({ path: repository.path });
await stage.local.command('setting fileDiffsSidebar true');

const screen = await openSession(stage, session, { size: { width: 1400, height: 900 } });
afterAll(() => screen.close());
const { page } = screen;
const sidebar = page.getByRole('complementary');
const button = (name: string) => sidebar.getByRole('button', { name, exact: true });
/**
 * Ended chats stay in this list, so their `running` has to be asked too. A `Map` keeps the order
 * of insertion, which makes the last one the newest.
 */
const sideChats = () => [...computer.sessions.values()].filter(({ id }) => id !== session.id);

async function add(name: string): Promise<void> {
    await button('Add panel').click();
    await button(name).click();
}

it('shows the changed files as a tree, which folds and leads to the changes', async () => {
    await button('Changes').waitFor();
    await screen.picture('sidebar-picker');
    await page.keyboard.press('Control+Alt+KeyC');
    await button('logo.png').waitFor();
    // The file has a staged and an unstaged change, yet the tree holds it once.
    expect(await button('a.txt').count()).toBe(1);
    expect(await isUncut(button(LENGTHY).getByText(LENGTHY), '.test.tsx')).toBe(true);
    expect(await button('package.json').isDisabled()).toBe(true);
    await button('Add panel').click();
    await page.waitForTimeout(250);
    await screen.picture('sidebar-changes');
    await page.keyboard.press('Escape');
    await button('All Files').waitFor({ state: 'detached' });
    await button('assets / icons').click();
    await button('logo.png').waitFor({ state: 'hidden' });
    expect(await findUnnamed(page, '[role=complementary]')).toEqual([]);

    await button('a.txt').click();
    await page.waitForURL('**/changes?file=src%2Fa.txt');
    await page.goBack();
});

it('filters all files by their paths, and opens one', async () => {
    // Git cannot read the repository while its index is torn.
    const index = join(repository.path, '.git/index');
    const whole = readFileSync(index);
    // The bytes are kept in `whole` and put back below; without that, the later tests would have
    // no list of changes.
    writeFileSync(index, 'torn');
    await add('All Files');
    await sidebar.getByText('Your computer did not answer').waitFor();
    await screen.picture('sidebar-no-answer');
    writeFileSync(index, whole);
    // Coming back from the background makes the app ask again, now that the index is whole;
    // nothing is pressed for it.
    for (const state of ['background', 'active']) await screen.play('setAppState', state);
    await button('with blank "q".txt').waitFor();
    // Finds `src/login.ts`: the filter ignores case and looks at the whole path, so `README.md`
    // drops out.
    await sidebar.getByPlaceholder('Search files...').fill('SRC/log');
    await button('README.md').waitFor({ state: 'hidden' });
    await button('login.ts').click();
    await page.getByText('Signs the user in').waitFor();
    await screen.picture('sidebar-file');
    await page.goBack();

    await button('All Files').hover();
    await screen.picture('sidebar-all-files');
    await decide(button('Close panel').last());
    await button('db').waitFor();
});

it('a side chat is opened, written to, enlarged and closed, and its parent hears nothing', async () => {
    await page.emulateMedia({ colorScheme: 'dark' });
    await add('New side chat');
    const field = sidebar.getByPlaceholder('Type a message ...');
    await field.fill('On the side');
    await button('Send').click();
    const [first] = sideChats();
    await expect.poll(async () => (await receivedBy(first!)).at(-1)?.text).toBe('On the side');
    expect(await receivedBy(session)).toEqual([]);

    // The small and the large field share one draft: what is typed in either is in the other.
    await field.fill('Half a');
    await button('Open full screen').click();
    const large = page.getByRole('dialog').getByPlaceholder('Type a message ...');
    await expect.poll(() => large.inputValue()).toBe('Half a');
    await screen.picture('sidebar-full-screen');
    await large.fill('Half a thought');
    // In the dialog this button leaves only the full-screen view; the chat runs on, as the check
    // of `running` below shows.
    await page.getByRole('dialog').getByRole('button', { name: 'Close side chat' }).click();
    await expect.poll(() => field.inputValue()).toBe('Half a thought');

    await add('New side chat');
    await decide(button('Close side chat').nth(1));
    // In order of creation: the first chat still runs and the second has ended, while the draft of
    // the first is back in the field.
    await expect.poll(() => sideChats().map(({ running }) => running)).toEqual([true, false]);
    await expect.poll(() => field.inputValue()).toBe('Half a thought');
    await screen.picture('sidebar-side-chat');
    await decide(button('Close side chat'));
    await expect.poll(() => first?.running).toBe(false);
    await button('Side chat').waitFor({ state: 'detached' });
});

it('a double click on an "x" ends one side chat, and none together with another panel', async () => {
    const finger = await takeFinger(screen);
    const closers = button('Close side chat');
    const running = () => sideChats().filter((chat) => chat.running).length;
    await add('All Files');
    for (let count = 1; count <= 4; count++) {
        await add('New side chat');
        await expect.poll(() => closers.count()).toBe(count);
    }
    const clickTwice = async (closer: Locator, gap: number) => {
        await lookAt(closer);
        await finger.tapTwice(await middleOf(closer), gap, finger.click);
        // Longer than a chat takes to end.
        await page.waitForTimeout(700);
    };
    await button('All Files').hover();
    // Closing this panel can move the next "x" under the finger, so the second tap could end a
    // side chat. All four have to run on.
    await clickTwice(button('Close panel').nth(1), 150);
    expect([await button('All Files').count(), running()]).toEqual([0, 4]);
    for (const [at, gap] of [60, 150, 300].entries()) {
        await clickTwice(closers.last(), gap);
        // Each double click takes one chat away, whatever its gap: 3 are left after 60 ms, 2 after
        // 150 and 1 after 300.
        expect([await closers.count(), running()]).toEqual([3 - at, 3 - at]);
    }
    await decide(closers);
    await expect.poll(running).toBe(0);
});

it('a side chat that goes elsewhere closes its full-screen view and leaves the offer of a new one', async () => {
    await add('New side chat');
    await button('Open full screen').click();
    await page.getByRole('dialog').waitFor();
    // Removed from the account, not through the screen, as if another device had done it.
    computer.account.sessions.remove(sideChats().at(-1)!.id);
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await button('Start side chat').waitFor();
    await screen.picture('sidebar-no-side-chat');
    // The next test waits for `db`, which stands in the panel of changes.
    await button('Changes').click();
});

it('leaves in zen mode and in a narrow window, and the composer keeps its text', async () => {
    await screen.field.fill('Still here');
    await page.getByLabel('Zen mode').click();
    await sidebar.waitFor({ state: 'detached' });
    // A narrow window has no such switch, and all controls of the composer.
    await page.setViewportSize({ width: 767, height: 900 });
    await screen.button('Add photo').waitFor();
    // Zen mode is still on from before, so at 1,100 px the switch has to be pressed again to bring
    // the sidebar back. One pixel less sends it away: 1,100 is the narrowest window that holds it.
    await page.setViewportSize({ width: 1100, height: 900 });
    await page.getByLabel('Zen mode').click();
    await button('db').waitFor();
    await page.setViewportSize({ width: 1099, height: 900 });
    await sidebar.waitFor({ state: 'detached' });
    expect(await screen.field.inputValue()).toBe('Still here');
});
