/*
 * Starts sessions from the "new session" screen: picks agent, folder and worktree, sends a first
 * message and compares what the computer received. One computer and one phone serve the file, so
 * sessions, worktrees and stored choices pile up from test to test and later tests use them.
 * `fill` makes the choices, "Send" starts the session, and `expectAnswer` waits for the reply
 * before it looks at the newest session. The tests with a finger give their taps explicit times,
 * because the gap between two taps decides what they mean.
 */
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import { decide, lookAt } from './support/controls';
import { middleOf, takeFinger } from './support/finger';
import { isUncut } from './support/isUncut';
import { PHONE, TABLET } from './support/phone';
import { onSessionScreen, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage();
const { computer } = local;
await local.command('machine kez');
// Comes before the phone is opened, so that this is the latest session when the first test checks
// which folder is preset.
await computer.startSession({ path: 'notes' });
const phone = onSessionScreen(await openSignedIn('/new'));
const { page, button } = phone;
const { home } = computer.scratch;

const prompt = page.getByPlaceholder(/^Ask /);
const popup = page.getByTestId('new-session-popup');
const panel = page.getByTestId('new-session-panel');
/** Waits until the choices stand still: what the computer reports may still move them when they have just appeared. */
const choose = (name: string | RegExp) => decide(popup.getByRole('radio', { name }).first());
/**
 * Relies on the sessions being listed in the order in which they were started. At least one must
 * exist.
 */
const newest = () => [...computer.sessions.values()].at(-1)!;
const picture = async (name: string, of = phone) => {
    await of.page.waitForTimeout(300);
    await of.picture(`new-session-${name}`);
};

/**
 * Waits for the computer's name first, since the choices depend on what that computer reports. In
 * the panel, the first button opens the folder and the last one the worktree.
 */
async function fill(harness: string, folder: string, worktree: RegExp, text: string): Promise<void> {
    await page.goto(`${app.url}/new`);
    await button("Ada's laptop").waitFor();
    await button(/^Agent: /).click();
    await choose(harness);
    await panel.getByRole('button').first().click();
    await popup.getByRole('textbox').fill(folder);
    await page.keyboard.press('Enter');
    await panel.getByRole('button').last().click();
    await choose(worktree);
    await prompt.fill(text);
}

async function expectAnswer(text: string): Promise<void> {
    await page.waitForURL('**/session/*');
    await phone.text(text).first().waitFor();
    await page
        .getByText(/git status --short|That is done|Worked /)
        .first()
        .waitFor();
    // The exact list shows that the message arrived once and with nothing else. It is read after
    // the agent's reply, when a text sent twice would have had time to arrive.
    expect((await receivedBy(newest())).map((message) => message.text)).toEqual([text]);
}

const IN_FOLDER = /no worktree|Main/;
const IN_NEW = /new worktree|Create New/;

it('begins at the computer and the folder of the latest session', async () => {
    await button('~/notes').waitFor();
    await picture('collapsed');
    await button('~/notes').click();
    await picture('folder');
    await popup.getByRole('textbox').fill('');
    await button('~').waitFor();
    // An emptied field means the home folder, as the button shows with "~". The field itself must
    // stay empty and not be filled with that.
    expect(await popup.getByRole('textbox').inputValue()).toBe('');
});

it('names folders by their ends, which tell them apart', async () => {
    const packages = '~/nordlicht-handel/kundenportal/entwicklung/packages';
    for (const path of ['backend', 'frontend']) await computer.startSession({ path: `${packages}/${path}` });
    await page.reload();
    await panel.getByRole('button').first().click();
    for (const name of ['packages/backend', 'packages/frontend']) {
        const path = popup.getByText(name);
        await path.waitFor();
        // The end of the path can be read in full while the path as a whole is cut, so the cut has
        // to fall at its beginning.
        expect([await isUncut(path, name), await isUncut(path)]).toEqual([true, false]);
    }
    await choose(/frontend/);
    // The field gets the focus back a moment after the choice.
    await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe('INPUT');
    await page.keyboard.press('Enter');
    await popup.waitFor({ state: 'detached' });
    expect(await isUncut(panel.getByText('packages/frontend'), 'packages/frontend')).toBe(true);
});

it('takes a choice from the keyboard too', async () => {
    await phone.play('pressBack');
    await button(/^Agent: /).click();
    await popup.getByRole('radio', { name: 'codex' }).press('Enter');
    await button(/^Agent: codex/).waitFor();
});

// The first value is the label on the screen, the second the name the computer records. That name
// also goes into the new folder's name, so each round finds its folder missing and is asked
// whether to create it.
it.each([
    ['claude code', 'claude'],
    ['codex', 'codex'],
    ['antigravity', 'agy'],
    ['jorvi', 'kez'],
])('starts %s in a folder, a new worktree and a folder that must be made', async (label, harness) => {
    await fill(label, `${home}/app`, IN_FOLDER, 'In the folder');
    await button('Send').click();
    await expectAnswer('In the folder');
    expect([newest().harness, newest().path]).toEqual([harness, `${home}/app`]);

    await fill(label, `${home}/app`, IN_NEW, 'In a worktree');
    await button('Send').click();
    await expectAnswer('In a worktree');
    expect(newest().path).not.toBe(`${home}/app`);

    await fill(label, `~/fresh-${harness}`, IN_FOLDER, 'In a new folder');
    await button('Send').click();
    await page.getByText('Create Directory?').waitFor();
    await button('Create').click();
    await expectAnswer('In a new folder');
    // The home sign is resolved on the way: "~/fresh-codex" typed here becomes the full path below
    // the computer's home.
    expect(newest().path).toBe(`${home}/fresh-${harness}`);
    await button('Back').last().click();
    await page.waitForURL(`${app.url}/`);
});

it('keeps every field through a refusal and a reload, and then starts in the chosen worktree', async () => {
    // The worktree chosen here exists already, because the tests above have made some in this
    // folder.
    await fill('claude code', '~/app/', new RegExp(WORKTREE_DIR), 'Go on here');
    // Reads the chosen worktree from the stored draft, as the screen shows just a label. It is
    // compared with the path of the started session at the end.
    const path = await page.evaluate(() => /"worktreeKey":"([^"]+)"/.exec(Object.values(localStorage).join())?.[1]);
    await button('Settings').click();
    await picture('settings');
    await popup.getByRole('button', { name: /PERMISSION MODE/ }).click();
    await picture('modes');
    await choose(/^plan/i);
    await phone.play('pressBack');
    await local.command('spawn error "No licence"');
    await button('Send').click();
    await page.getByText('No licence').waitFor();
    await local.command('spawn ok');

    // Loads the screen anew and lets it send by itself. Nothing is chosen or typed after the
    // refusal, so text, worktree and mode can come only from what was kept.
    await page.goto(`${app.url}/new?autoSubmit=1`);
    await expectAnswer('Go on here');
    expect([newest().path, (await receivedBy(newest()))[0]?.meta.permissionMode]).toEqual([path, 'plan']);
});

it('opens a picker only when the keyboard has gone, and lets the folder ride on it', async () => {
    await page.goto(`${app.url}/new`);
    await button('Expand').click();
    await phone.play('showKeyboard', 320);
    await expect.poll(() => button('~/app/').count()).toBe(1);
    await button('~/app/').click();
    await popup.waitFor();
    // The height is read as soon as the picker is there, so the keyboard must be gone by then and
    // not slide away beneath it.
    expect(await phone.play('keyboardHeight')).toBe(0);
    await phone.play('showKeyboard', 320);
    // With 320 of 915 pixels taken by the keyboard, the picker has to end above 595.
    await expect.poll(() => popup.boundingBox().then((box) => box!.y + box!.height)).toBeLessThan(915 - 320);
    await picture('keyboard');
});

it('the second tap of a double tap chooses nothing from the picker that the first one has opened', async () => {
    await page.goto(`${app.url}/new`);
    const finger = await takeFinger(phone);
    const folder = panel.getByRole('button').first();
    const settings = ['PERMISSION MODE', 'MODEL', 'EFFORT'].map((name) => popup.getByRole('button', { name }));
    const tapTwice = async (opener: Locator, after: number) => {
        await lookAt(opener);
        // The place is measured before the first tap, because afterwards the picker may cover the
        // opener. Both taps then hit the same point, with times exactly `after` milliseconds
        // apart.
        const [choice, place, at] = [await opener.textContent(), await middleOf(opener), await finger.now()];
        await finger.tap(place, at);
        await finger.tap(place, at + after);
        await popup.getByRole('radio').first().waitFor();
        // A setting opens its choices as a page inside the popup, so its button can be read only
        // after going back. The folder's button stays in the panel.
        if (opener !== folder) await popup.getByRole('button', { name: 'Back' }).click();
        expect(await opener.textContent()).toBe(choice);
    };
    await button("Ada's laptop").waitFor();
    for (const gap of [60, 150, 300]) {
        await lookAt(button('Expand'));
        await finger.tapTwice(await middleOf(button('Expand')), gap);
        await lookAt(button('Collapse'));
        expect(await popup.count()).toBe(0);
        await button('Collapse').tap();
    }
    await tapTwice(folder, 150);
    await phone.play('pressBack');
    await button('Settings').click();
    // Each setting gets a gap of its own: 150 for the permission mode, 250 for the model and 350
    // for the effort.
    for (const [at, setting] of settings.entries()) await tapTwice(setting, [150, 250, 350][at]!);
    await phone.play('pressBack');

    // On a phone that lies on its side the list reaches over "Send".
    await prompt.fill('Half a thought');
    await page.setViewportSize({ width: 800, height: 360 });
    for (const gap of [60, 150, 300]) {
        await panel.getByRole('button').last().click();
        await lookAt(popup.getByRole('radio').first());
        await finger.tapTwice(await middleOf(button('Send')), gap);
        await popup.waitFor({ state: 'detached' });
        // An enabled "Send" shows that neither tap went through the closing list and sent the
        // text.
        expect(await button('Send').isEnabled()).toBe(true);
    }
    // The tests below share this page and expect it upright again.
    await page.setViewportSize(PHONE);
});

it.each([0, 4_000])(
    'whoever taps "Send" until the session is there, after some %i ms, does not stop its task',
    async (ms) => {
        await page.goto(`${app.url}/new`);
        await button("Ada's laptop").waitFor();
        await prompt.fill('Take your time');
        local.relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms, times: 1 });
        computer.pace.tempo = 100;
        const finger = await takeFinger(phone);
        const place = await middleOf(button('Send'));
        let at = await finger.now();
        // Each tap is dated 900 milliseconds after the one before, until the session's address
        // appears. `at` is then already one step ahead, so the tap after the loop continues the
        // same rhythm and lands where "Stop" now is.
        for (; !page.url().includes('/session/'); at += 900) await finger.tap(place, at);
        // A trial click would be another tap, after which the finger counts as having rested.
        await expect.poll(() => button('Stop').isEnabled()).toBe(true);
        await finger.tap(place, at);

        // Who presses it after a look at the session means it.
        await page.waitForTimeout(1_600);
        expect(newest().working).toBe(true);
        // Without a given time this tap counts as made now, after the pause. It is the one that
        // must stop the task.
        await finger.tap(place);
        await expect.poll(() => newest().working).toBe(false);
        computer.pace.tempo = 0;
    },
);

it('sends nothing to a computer that is offline, and still lets it be changed', async () => {
    await local.command('machine offline');
    const tablet = onSessionScreen(await openSignedIn('/new', { theme: 'dark', size: TABLET }));
    await tablet.page.getByText('Machine is offline').waitFor();
    await tablet.button('Expand').click();
    expect(await tablet.button('Send').isDisabled()).toBe(true);
    // "Send" is disabled, but the computer can still be opened and the list shows when it was last
    // seen.
    await tablet.button("Ada's laptop").last().click();
    await tablet.page.getByRole('radio', { name: /last seen/ }).waitFor();
    await picture('offline-tablet', tablet);
});
