/*
 * Follows one phone page through a week with two computers on the same relay and account: sleep,
 * loss of contact, equal session names, a change of time zone and the removal of both machines.
 * The second computer runs from the beginning but joins the account only in its own test. Time
 * passes by setting the page's clock and then sending the app to the background and back, while
 * the test's own clock runs on normally. Sessions, layout and online state are handed from test to
 * test, so none of them can run alone or in another order. The first test is the exception and
 * uses trials, an app server and a phone of its own.
 */
import { afterAll, expect, it } from 'vitest';
import { runCommand } from '../../dev/computer/command';
import { Computer } from '../../dev/computer/computer';
import { minimalMachineMetadata } from '../../dev/computer/records/machineMetadata';
import type { Local } from '../../dev/startLocal';
import { startTrial } from '../../dev/startTrial';
import { answer, button, hold, press } from './support/controls';
import { openPhone, PHONE, TABLET } from './support/phone';
import { serveApp } from './support/serveApp';
import { openStage } from './support/stage';

// One week with a phone whose app is never started anew: each test continues where the one before it ended.

const { local, openSignedIn } = await openStage({ seed: 30 });
const phone = await openSignedIn();
const { page } = phone;
const text = (words: string | RegExp) => page.getByText(words, { exact: true });
// Touching a row prepares its session's screen, which is invisible and has the same title.
const row = (title: string) => text(title).filter({ visible: true });

const second = await Computer.start({ relay: local.relay, tempo: 0, seed: 31 });
afterAll(() => second.close());

it('the trial is started twice, and each time the computer whose code comes first is paired', async () => {
    const first = await startTrial({ tempo: 0 });
    const app = await serveApp(first.relay.url);
    // The link's part after the question mark is the key. It is put behind the address of the
    // served app, so that the browser opens the pairing there.
    const keyOf = async (trial: Local) => (await trial.pairingLink()).split('?')[1];
    const newcomer = await openPhone(`${app.url}/terminal?${await keyOf(first)}`);
    const laptop = newcomer.page.getByText("Ada's laptop").first();
    await press(newcomer.page, 'Connect my computer');
    await press(newcomer.page, 'Accept Connection');
    await laptop.waitFor();
    const left = await first.computer.session();
    await first.close();

    // The second trial takes over the port of the first, because the app was served with that
    // relay's address and has to reach the new one there. The first trial must be closed before,
    // or the port would still be taken.
    const again = await startTrial({ tempo: 0, port: first.relay.port });
    // A wide browser tab was left on a session of the first trial.
    await newcomer.page.setViewportSize(TABLET);
    await newcomer.page.goto(`${app.url}/session/${left.id}`);
    await newcomer.page.getByRole('heading', { name: 'Session has been deleted' }).waitFor();
    await press(newcomer.page, 'Back');
    await newcomer.page.setViewportSize(PHONE);
    await newcomer.page.getByText('Link your computer').waitFor();
    await newcomer.pictures('week-second-trial');
    // What was paired with the first trial must not linger after the second has taken its place.
    expect(await laptop.count()).toBe(0);
    await newcomer.page.goto(`${app.url}/terminal?${await keyOf(again)}`);
    await press(newcomer.page, 'Accept Connection');
    await laptop.waitFor();
    // The agent had begun its work long before this start of the app.
    await newcomer.page.goto(app.url);
    await newcomer.page.locator('[aria-busy=true]', { hasText: 'Make the order list smooth' }).waitFor();
    await newcomer.pictures('week-workday');
    await newcomer.close();
    await app.close();
    await again.close();
});

/** Takes pictures at both widths, in light and in dark. */
async function look(name: string): Promise<void> {
    for (const size of [
        { width: 360, height: 640 },
        { width: 412, height: 915 },
    ]) {
        await page.setViewportSize(size);
        // The pictures carry the width in their name. The page keeps the last size, 412 by 915,
        // until a test sets another.
        await phone.pictures(`week-${name}-${size.width}`);
    }
}

it('a laptop is closed with a session open, and wakes', async () => {
    // The record is kept, because the end of the test reads from it whether the archiving has
    // arrived.
    const { record } = await local.computer.startSession({ title: 'Write the report', harness: 'kez' });
    await local.computer.startSession({ title: 'Fix the login' });
    await row('Fix the login').click();
    await page.waitForURL(/\/session\//);
    await local.command('machine offline');
    await text('This session is inactive.').waitFor();
    await text('last seen just now').first().waitFor();
    // An hour passes with the phone in a pocket.
    await page.clock.setSystemTime(Date.now() + 3_600_000);
    // Coming back to the front is what makes the app look at the time again and renew "last seen".
    await phone.play('setAppState', 'background');
    await phone.play('setAppState', 'active');
    await text('last seen 1 hour ago').first().waitFor();
    await press(page, 'Back');
    await text('Not connected').waitFor();
    await row('Fix the login').waitFor();
    await look('asleep');

    // An ordinary session needs its computer for archiving. The app has to say so, and the row
    // must still be there after "OK".
    await hold(page, row('Fix the login'));
    await answer(page, 'Archive');
    await page.getByText('only be archived while it is connected').waitFor();
    await answer(page, 'OK');
    await row('Fix the login').waitFor();

    // A month passes, and nobody expects the laptop back. A session of Kez only leaves by "Archive".
    await page.clock.setSystemTime(Date.now() + 31 * 86_400_000);
    await phone.play('setAppState', 'background');
    await phone.play('setAppState', 'active');
    // The row is waited for as hidden and not as detached, since row only looks at visible
    // elements and the prepared screen may keep the title.
    await row('Fix the login').waitFor({ state: 'hidden' });
    await hold(page, row('Write the report'));
    await answer(page, 'Archive');
    await row('Write the report').waitFor({ state: 'hidden' });
    await look('gone');
    await expect.poll(async () => (await record.metadata()).lifecycleState).toBe('archived');

    // Back to the real time before the computer returns. The session whose row went away with the
    // month has to come back too, because it was never archived.
    await page.clock.setSystemTime(Date.now());
    await local.command('machine online');
    await text('Connected').waitFor();
    await row('Fix the login').waitFor();
    await look('awake');
});

it('a second computer that nobody has named is told from the first', async () => {
    const { account, keys } = local.testAccount!;
    await second.join(account, keys);
    // The metadata is the minimum, without a chosen name, so the heading shows "ada-laptop" and
    // never "My computer".
    await second.addMachine('commandLine', { ...minimalMachineMetadata(second.scratch.home), features: ['config'] });
    await button(page, 'ada-laptop').waitFor();
    expect(await text('My computer').count()).toBe(0);

    // The command goes to the second computer directly, while local.command serves the one that
    // belongs to the stage.
    await runCommand(second, 'session permission');
    await button(page, 'ada-laptop').click();
    await page.getByRole('img', { name: 'permission required' }).waitFor();
    await look('second');
    // A second press on the heading undoes the first, so the next test finds the group as it was.
    await button(page, 'ada-laptop').click();
});

it('of two sessions with one name each row tells its computer, and whoever waits there is seen', async () => {
    for (const computer of [local.computer, second]) await computer.startSession({ title: 'Clean up', path: 'app' });
    await press(page, 'Filter');
    await page.getByRole('menuitem', { name: 'Flat List' }).click();
    // A row's name holds the title, the folder and the computer in this order. The match minds
    // capitals and punctuation, so "Ada's laptop" and "ada-laptop" never stand for each other.
    const rowAt = (computer: string) => button(page, new RegExp(`^Clean up.* app.* ${computer}`));
    await rowAt("Ada's laptop").waitFor();
    await rowAt('ada-laptop').waitFor();
    // A session to which nobody has written yet names its computer as well.
    await rowAt("Ada's laptop").click();
    await row('No messages yet').waitFor();
    await expect.poll(() => row("Ada's laptop").count()).toBe(1);
    await press(page, 'Back');

    // The computer goes offline, but its agents go on.
    const [daemon] = second.machines.values();
    // Only the machine's daemon goes offline. The request for permission belongs to the session
    // and must stay visible, on the phone as on the tablet.
    daemon!.goOffline();
    await page.getByRole('button').filter({ hasText: 'ada-laptop' }).getByLabel('permission required').waitFor();
    await look('flat');
    await page.setViewportSize(TABLET);
    await rowAt('ada-laptop').waitFor();
    await page.getByRole('button').filter({ hasText: 'ada-laptop' }).getByLabel('permission required').waitFor();
    await phone.pictures('week-flat-tablet');
    await page.setViewportSize(PHONE);
    await second.goOnline();
});

it('by project, too, the sessions of Kez stand under the name of their computer', async () => {
    await local.computer.addMachine('kez');
    await local.computer.startSession({ title: 'Plan the week', harness: 'kez' });
    await press(page, 'Filter');
    await page.getByRole('menuitem', { name: 'Group by Project' }).click();
    // The name stands there twice, once for the ordinary sessions and once for those of Kez. The
    // second computer has none of the latter, so its name appears once.
    await expect.poll(() => row("Ada's laptop").count()).toBe(2);
    expect(await row('ada-laptop').count()).toBe(1);
    await press(page, 'Filter');
    // The next test reads a time from the rows of the flat list, so this layout is set again.
    await page.getByRole('menuitem', { name: 'Flat List' }).click();
});

it('after a flight the list tells the time of the new place', async () => {
    /** The place of the hands on a clock that shows the time of the first session. */
    const minutes = async () => {
        const time = await text(/^\d+:\d\d [AP]M$/)
            .first()
            .innerText();
        // "3:07 PM" is split at everything that is not a digit, and the first two parts are 3 and
        // 7, which gives 187 minutes. 12:05 counts as 5, and morning and afternoon are not told
        // apart.
        const [hour = 0, minute = 0] = time.split(/\D/).map(Number);
        return (hour % 12) * 60 + minute;
    };
    const before = await minutes();
    // Minutes from the test's own zone to Tokyo, which is 9 hours ahead of UTC. getTimezoneOffset
    // is negative to the east: for UTC+2 it is -120, so the flight is 420 minutes.
    const flight = 9 * 60 + new Date().getTimezoneOffset();
    const session = await phone.context.newCDPSession(page);
    await session.send('Emulation.setTimezoneOverride', { timezoneId: 'Asia/Tokyo' });
    await page.clock.setSystemTime(Date.now() + 2 * 3_600_000);
    await phone.play('setAppState', 'background');
    await phone.play('setAppState', 'active');
    // With 187 minutes before and a flight of 540, the sum with the extra day is 2167, and the
    // rest after 720 is 7: 3:07 has become 12:07. The added day keeps the sum positive when the
    // flight goes west.
    await expect.poll(minutes).toBe((before + flight + 24 * 60) % (12 * 60));
    await session.detach();
});

it('the key of the cloud voice goes to the computer that is named and chosen', async () => {
    const settings = await openSignedIn('/settings/voice');
    const onPage = settings.page;
    const names = ["Ada's laptop", 'ada-laptop'];
    const choose = async (name: string) => {
        // The button carries the name of the computer chosen at the moment, so either name has to
        // match.
        await onPage.getByRole('button', { name: /^Ada's laptop|^ada-laptop/ }).click();
        await answer(onPage, name);
    };
    for (const name of names) {
        await choose(name);
        await button(onPage, new RegExp(`^${name}`)).waitFor();
        await settings.pictures('voice-computer');
        await press(onPage, /^Cloud key/);
        await onPage.getByText(new RegExp(`^${name}\\s+The key is sent`)).waitFor();
        await settings.pictures(`voice-key-${name === 'ada-laptop' ? 'second' : 'first'}`);
        await answer(onPage, 'Cancel');
    }
    // The loop ended with the second computer chosen, so this key is meant for that one.
    await press(onPage, /^Cloud key/);
    await onPage.getByPlaceholder('Paste your key').fill('sk-1');
    await answer(onPage);
    await button(onPage, /^Cloud key.*Configured/).waitFor();
    const isSet = ({ config }: Computer) => config.report().items.some(({ value }) => value === 'configured');
    // Both computers are asked, because the key must also not have reached the one that was not
    // chosen.
    expect([isSet(local.computer), isSet(second)]).toEqual([false, true]);
    await settings.close();
});

it('after the last computer was removed its sessions stay, and there is a way to the next one', async () => {
    // The machines are copied into an array first, so removing them does not disturb the loop.
    for (const { id } of [...second.machines.values(), ...local.computer.machines.values()]) {
        local.testAccount!.account.machines.remove(id);
    }
    await button(page, 'Link your computer').waitFor();
    await row('Fix the login').waitFor();
    expect(await text('Connected').count()).toBe(0);
    await look('removed');

    // The app was left open over the weekend.
    await page.clock.setSystemTime(Date.now() + 2 * 86_400_000);
    await phone.play('setAppState', 'background');
    await phone.play('setAppState', 'active');
    await text(/^(Mon|Tue|Wed|Thu|Fri|Sat|Sun)$/)
        .first()
        .waitFor();

    await press(page, 'Link your computer');
    await page.waitForURL('**/settings');
    // Counts for the whole week, because the same page was used from the first test to the last.
    expect(phone.errors).toEqual([]);
});
