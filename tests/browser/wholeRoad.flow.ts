/*
 * Drives one phone page through a single long test: it pairs a computer, works in a session in a
 * new worktree, sends a picture and a spoken message, lives through a relay outage, changes the
 * language, archives, logs out and restores the account. The steps build on each other and cannot
 * be reordered, since the session, its address and the secret key are captured on the way and
 * needed near the end. Results are read from the page and also straight from the computer object.
 * The stage opens without a test account, so the page has to make the connection itself.
 */
import { expect, it } from 'vitest';
import { it as italian } from '@/text/tables/it';
import { drawBadge } from '../../dev/computer/scratch/png';
import { decide } from './support/controls';
import { openPhone } from './support/phone';
import { cutOff } from './support/relayOutage';
import { onSessionScreen } from './support/sessionScreen';
import { onSettings } from './support/settingsScreens';
import { openStage } from './support/stage';
import { speak } from './support/talk';

const { local, app } = await openStage({ testAccount: false, seed: 1 });
const { computer, relay } = local;

it('a person goes the whole road, from no account to finding their work again', { timeout: 300_000 }, async () => {
    const phone = await openPhone(app.url);
    const screen = onSessionScreen(phone);
    const { page, button, text } = screen;
    const { press, answer, choice } = onSettings(phone);
    // Takes the last match in document order, because a plain click would fail as soon as two
    // elements named Back are on the page.
    const back = () => button('Back').last().click();

    await button('Connect my computer').click();
    await button('Continue').click();
    await button('Paste link instead').click();
    await page.getByRole('textbox').fill(await local.pairingLink());
    await answer('Connect');
    await text("Ada's laptop").first().waitFor();

    // Starts a session in a new worktree, whose agent asks before it writes.
    await page.goto(`${app.url}/new`);
    await button("Ada's laptop").waitFor();
    await button('~').click();
    await page.getByPlaceholder('Enter project path').fill('~/app');
    await page.keyboard.press('Enter');
    await button('no worktree').click();
    await choice('new worktree').click();
    await button('Settings').click();
    await page.getByRole('button', { name: /PERMISSION MODE/ }).click();
    await choice('Default').click();
    await phone.play('pressBack');
    await button('Send').click();
    await text('No messages yet').waitFor();
    // The message above proves that the session exists by now. It is the first in the map, and the
    // outage and the archive step use the same object.
    const [session] = computer.sessions.values();
    expect(session?.path).toContain('worktrees');
    const address = page.url();

    await button('Add photo').click();
    // The wait for the chooser has to begin before the tap, or the event could pass unheard.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button('Photo Library').tap()]);
    await chooser.setFiles({
        name: 'logo.png',
        mimeType: 'image/png',
        buffer: drawBadge(120, [33, 99, 214], [245, 215, 110]),
    });
    // The file goes in as logo.png but is awaited as logo.jpg, so this holds only once the app has
    // listed it under its new name.
    await button('Delete logo.jpg').waitFor();
    await screen.send('Use this logo');
    await text('I see your picture.').waitFor();
    await text('- Use this logo').waitFor();
    await decide(button('Yes, allow all edits during this session'));
    await text('That is done: "Use this logo".').waitFor();

    await button('Details').click();
    await press('Changes');
    await page.getByRole('button', { name: /NOTES\.md/ }).click();
    await page.getByText('- Use this logo').filter({ visible: true }).waitFor();
    await back();
    await back();

    await local.command('voice text "Make it blue"');
    await speak(screen);
    await page.getByRole('textbox', { name: 'I heard:' }).waitFor();
    await button('Send').click();
    await text('That is done: "Make it blue".').waitFor();

    await session?.play(async (turn) => {
        await turn.say('The first half');
        // The first half must be on the page before the cut. The second is said while the page is
        // offline, so it can appear only if the page catches up after reconnect().
        await text('The first half').waitFor();
        const reconnect = await cutOff(phone.context, relay.url);
        relay.faults.set({ kind: 'connection', at: computer.account.id, action: 'dropWithoutRecovery' });
        await turn.say('The second half');
        await reconnect();
    });
    await text('The second half').waitFor();

    await page.goto(`${app.url}/settings/account`);
    await press('Secret Key');
    // Matches ten groups of five characters and one of two, 52 in all without the hyphens. The
    // text is filled in unchanged when the account is restored.
    const secretKey = await text(/^([A-Z2-7]{5}-){10}[A-Z2-7]{2}$/).innerText();
    await page.goto(`${app.url}/settings/language`);
    await choice('Italiano').click();
    // Confirming the language reloads the page, so the load event is awaited together with the
    // press.
    await Promise.all([page.waitForEvent('load'), answer('OK')]);

    // From here until the logout the labels come from the Italian table, as the page no longer
    // shows the English ones.
    const { profile, sessionInfo, common, settingsAccount } = italian();
    await page.goto(address);
    await button(profile.details).click();
    await press(sessionInfo.archiveSession);
    await expect.poll(() => session?.running).toBe(false);
    await page.waitForURL(({ pathname }) => pathname === '/');
    await page.goto(`${app.url}/settings/account`);
    await press(settingsAccount.logout);
    await answer(common.logout);
    // After the logout the English label is expected again, which is why the restore below uses
    // English names.
    await button('Connect my computer').waitFor();

    await page.goto(`${app.url}/restore/manual`);
    await page.getByRole('textbox', { name: 'Secret Key' }).fill(secretKey);
    await button('Restore').click();
    await text("Ada's laptop").first().waitFor();
    await page.goto(address);
    await text('That is done: "Make it blue".').waitFor();
    // The browser itself logs the requests that were cut off by the outage or by a reload.
    expect(phone.errors.filter((error) => !error.includes('net::ERR_'))).toEqual([]);
});
