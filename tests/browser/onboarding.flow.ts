/*
 * Drives the app in a browser against a local relay and a simulated computer, from the first
 * screen of a user without an account to a paired computer, another server or a logout. All tests
 * share the one stage opened here, while each opens its own phone and closes it at the end. To
 * reach states that pass quickly or come rarely, the tests cut off the relay, hold or fake
 * answers, or move the page's clock. An absence is checked with a count that does not wait, so it
 * has to follow something that proves the screen has got that far.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { answerPairing, openDeadPairing, openPairing } from '../../dev/computer/pairing';
import { startRelay } from '../../dev/relay/startRelay';
import { answer, press } from './support/controls';
import { openPhone, PHONE, TABLET } from './support/phone';
import { cutOff } from './support/relayOutage';
import { openStage } from './support/stage';

/**
 * Without a test account there are no credentials to hand to a phone, so each test has to press
 * 'Connect my computer' to get an account of its own.
 */
const { local, app } = await openStage({ testAccount: false, seed: 1 });

async function paste(page: Page, link: string): Promise<void> {
    await press(page, 'Paste link instead');
    // The link as a narrow terminal breaks it. A field of one line shows the break as a blank.
    await page.getByRole('textbox').fill(`  ${link.slice(0, 20)} ${link.slice(20)}\n`);
    await answer(page, 'Connect');
}

it('somebody new has an account and a computer within seconds, also past a relay that was away', async () => {
    const { page, context, picture, close } = await openPhone(app.url);
    const signIns: string[] = [];
    // A sign-in posts the account's public key. The length of the list therefore counts attempts,
    // and its distinct values count accounts. The listener has to be there before the first press.
    page.on('request', (request) => {
        if (request.url() === `${local.relay.url}/v1/auth`) signIns.push(request.postDataJSON().publicKey);
    });
    const create = page.getByRole('button', { name: 'Connect my computer' });
    await create.waitFor();
    await picture('welcome');

    // The relay goes away before the press, so the first attempt is sure to fail. The double click
    // checks that an impatient user starts one attempt and not two: a second one would add another
    // entry to `signIns`.
    let bringBack = await cutOff(context, local.relay.url);
    await create.dblclick();
    await page.getByText("Can't connect to the server.").waitFor();
    expect(signIns).toHaveLength(1);
    // The relay has to be back before 'Retry', or the second attempt would fail like the first.
    await bringBack();
    await answer(page, 'Retry');
    await page.getByText('Install the helper on your computer').waitFor();
    // A new attempt creates a new account, and uses nothing of the failed one.
    expect(new Set(signIns).size).toBe(2);
    await picture('install-step');

    await press(page, 'Continue');
    // Closing the message with 'OK' uncovers the page again, so that the next call finds the paste
    // button.
    const refused = async (link: string, message: string) => {
        await paste(page, link);
        await page.getByText(message).waitFor();
        await answer(page, 'OK');
    };
    // These two fail for different reasons. The first has a path other than that of a pairing
    // link, the second has the right form with `AbC` in the place of the key.
    await refused('jorvi:///account?AbC', 'Invalid authentication URL');
    await refused('jorvi://terminal?AbC', 'Failed to connect terminal');
    const expired = await openPairing(local.computer);
    // Expires before it is pasted, so the app meets a request that did exist but has run out.
    expired.expire();
    await refused(expired.link, 'This pairing request has expired.');
    // This link is pasted twice, first while the relay is away and then after its return. The
    // second paste can succeed only if the failed attempt has not used the link up.
    const link = await local.pairingLink();
    bringBack = await cutOff(context, local.relay.url);
    await refused(link, 'Failed to connect terminal');
    await bringBack();

    await paste(page, link);
    // The name may stand in several places, and a Playwright locator with more than one match
    // refuses to wait, hence `first()`.
    await page.getByText("Ada's laptop").first().waitFor({ timeout: 20_000 });
    expect(await page.getByText('Link your computer').count()).toBe(0);
    await close();
});

it('a link that was opened outside the app pairs only after a yes', async () => {
    const { link, paired } = await openPairing(local.computer);
    // The part behind the question mark is the key. The web address below carries the same key
    // under `/terminal`.
    const key = link.split('?')[1]!;
    const { page, close } = await openPhone(`${app.url}/terminal?${key}`);
    // Without an account, the user first creates one and is then asked about the computer.
    await press(page, 'Connect my computer');
    // The question shows the first 12 characters of the key and three dots. Finding them here
    // proves that the key was kept while the account was being created.
    await page.getByText(`${key.slice(0, 12)}...`).waitFor();
    // The same screen without a key must show an error. Nothing has been accepted up to here, so
    // the pairing is still open when the full address is loaded next.
    await page.goto(`${app.url}/terminal`);
    await page.getByText('Invalid Connection Link').waitFor();
    await page.goto(`${app.url}/terminal?${key}`);
    await press(page, 'Accept Connection');
    // Settles on the computer's side, so the test sees both ends of the pairing: first the
    // computer, then the name on the phone.
    await paired;
    await page.getByText("Ada's laptop").first().waitFor({ timeout: 20_000 });
    await close();
});

it('a server is taken when it is one of ours, and outlives the account', async () => {
    // A second relay with accounts of its own. The stage does not know it, so this test has to
    // close it.
    const other = await startRelay();
    const { page, close } = await openPhone(app.url);
    // `host` keeps the port and drops the protocol, which is the form the app shows.
    const address = new URL(other.url).host;
    const save = async (url: string) => {
        await page.getByRole('textbox', { name: 'Server URL' }).fill(url);
        await press(page, 'Save');
    };
    await press(page, 'Server');
    // Four ways to be refused, each with its own message: text that is no address, a relay's
    // address with a path that it answers with an error, a web server that is no relay, and an
    // address where no connection comes about.
    for (const [url, message] of [
        ['relay.example', 'Invalid format'],
        [`${other.url}/nowhere`, 'Server returned an error'],
        [app.url, 'Not a valid Ombrix Server'],
        ['http://127.0.0.1:9', 'Failed to connect to server'],
    ] as const) {
        await save(url);
        await page.getByText(message).waitFor();
    }
    // The slash and the blank at the end must not matter. 'Cancel' has to leave the official
    // server in place but keep the typed text, since 'Save' is pressed again without filling the
    // field.
    await save(`${other.url}/ `);
    await answer(page, 'Cancel');
    await page.getByText('Official server').waitFor();
    await press(page, 'Save');
    await answer(page, 'Continue');
    await page.getByText('Currently using custom server').waitFor();
    await press(page, 'Back');
    await page.getByText(address).waitFor();

    // The account is created at the server just saved. 'Continue' then ticks off the install step,
    // which matters after the logout below.
    await press(page, 'Connect my computer');
    await press(page, 'Continue');
    await press(page, 'Settings');
    await page.getByText('nothing is lost').waitFor();
    await press(page, 'Log out and start over');
    await answer(page, 'Logout');
    await page.getByRole('button', { name: 'Connect my computer' }).waitFor();
    // The logout removes the account but not the chosen server, so the welcome screen still names
    // the address.
    await page.getByText(address).waitFor();

    // This step was ticked off with the first account. The new account begins with it again.
    await press(page, 'Connect my computer');
    await page.getByText('Install the helper on your computer').waitFor();
    // Both accounts, the one before the logout and the one after it, must be at the second relay.
    // A count of one would mean that the new account went elsewhere.
    expect(other.accounts.all()).toHaveLength(2);

    await page.goto(`${app.url}/server`);
    // The first press is the button on the page, the second confirms it in the dialog of the same
    // name. Afterwards nobody is signed in and the address is gone from the welcome screen.
    await press(page, 'Reset Connection');
    await answer(page, 'Reset Connection');
    await page.getByRole('button', { name: 'Connect my computer' }).waitFor();
    expect(await page.getByText(address).count()).toBe(0);
    await close();
    await other.close();
});

it('an account without a computer may still hold data, and is not thrown away lightly', async () => {
    const { page, play, picture, close } = await openPhone(app.url);
    await press(page, 'Connect my computer');
    await press(page, 'Continue');

    // The clock has to be replaced before the link is pasted, so that the timers the app starts
    // for this attempt can be moved forward below.
    await page.clock.install();
    await paste(page, await openDeadPairing(local.computer));
    // This wait begins after the paste, so it takes an answer that arrives from then on. The list
    // has no new computer in it, and the app must go on showing 'Connecting…' instead of opening
    // the sessions.
    await page.waitForResponse('**/v1/machines');
    await page.getByRole('button', { name: 'Connecting…' }).waitFor();
    expect(await page.getByText('Opening your sessions').count()).toBe(0);
    // Jumps past the time for which the app waits for the computer, so the test need not sit
    // through 16 seconds.
    await page.clock.fastForward(16_000);
    await page.getByText('This pairing request has expired').waitFor();
    await answer(page, 'OK');

    const used = await openPairing(local.computer);
    // Somebody else answers the request first. The app then waits in vain as with the dead
    // pairing, but has to give another reason.
    await answerPairing(local.computer, used.link);
    await paste(page, used.link);
    await page.waitForResponse('**/v1/machines');
    expect(await page.getByText('Opening your sessions').count()).toBe(0);
    await page.clock.fastForward(16_000);
    await page.getByText('This code was used before').waitFor();
    await picture('used-code');
    await answer(page);

    await press(page, 'Scan QR code');
    await page.getByText('This browser cannot read QR codes').waitFor();
    // Looked for inside the dialog, because the page beneath has a button with the same name.
    await page.getByRole('dialog').getByRole('button', { name: 'Paste link instead' }).click();
    await page.getByRole('textbox').waitFor();
    await answer(page, 'Cancel');
    // The permission has to be set before the scanner is opened. This refusal is final: the app
    // may not ask again.
    await play('playCameraPermission', { granted: false, canAskAgain: false });
    await press(page, 'Scan QR code');
    await page.getByText('Camera permissions are required to connect terminal').waitFor();
    await answer(page, 'Cancel');

    // First the camera sees a code of another phone.
    const { link, paired } = await openPairing(local.computer);
    await play('playCameraPermission', { granted: true, canAskAgain: true });
    await press(page, 'Scan QR code');
    // The 'Cancel' button shows that the scanner is open. A code is played only after that.
    await page.getByRole('button', { name: 'Cancel' }).waitFor();
    await play('scanCode', 'jorvi:///account?AbC');
    await page.getByText('Settings › Account › Link New Device').waitFor();
    await answer(page);
    await press(page, 'Scan QR code');
    await page.getByRole('button', { name: 'Cancel' }).waitFor();
    await play('scanCode', link);
    await paired;
    // The session gives the account something to lose. Removing the computer afterwards leaves an
    // account that has no computer but still has data, which is what the rest of this test needs.
    await local.computer.startSession({ harness: 'claude', path: 'app' });
    await page.getByText("Ada's laptop").first().waitFor({ timeout: 20_000 });
    await local.command('machine remove');
    await press(page, 'Link your computer');

    await page.goto(`${app.url}/onboarding/settings`);
    const startOver = page.getByRole('button', { name: 'Log out and start over' });
    await startOver.click();
    // With data in the account the app must ask about the secret key. The reassurance that nothing
    // is lost belongs to an empty account.
    await page.getByText('backed up your secret key').waitFor();
    expect(await page.getByText('nothing is lost').count()).toBe(0);
    // This answer leads to the account settings instead of logging out, so the phone is still
    // signed in for the reset below.
    await answer(page, 'Account');
    await page.waitForURL('**/settings/account');

    await page.goto(`${app.url}/server`);
    await press(page, 'Reset Connection');
    // Resetting the connection would also sign the user out, so it has to give the same warning.
    await page.getByText('backed up your secret key').waitFor();
    await picture('reset-connection');
    await close();
});

it('an account stays at its relay when another server is saved, also through a new start and the logout', async () => {
    const other = await startRelay();
    const { page, context, play, close } = await openPhone(app.url);
    const leaked: string[] = [];
    // Requests to the other relay are allowed, since saving a server checks it. They must not
    // carry the account's authorization, though. The listener stays until the end and so covers
    // the logout too.
    page.on('request', (request) => {
        if (request.url().startsWith(other.url) && request.headers().authorization) leaked.push(request.url());
    });
    // While an account is being created, no other one can be restored.
    let letThrough = () => {};
    // A promise runs its function at once, so `letThrough` is already the real one when the route
    // is set up. Until it is called, the sign-in hangs and the account stays half created.
    const isLetThrough = new Promise<void>((resolve) => (letThrough = resolve));
    await context.route('**/v1/auth', (route) => isLetThrough.then(() => route.continue()));
    await press(page, 'Connect my computer');
    await page.getByRole('button', { name: /^Restore/, disabled: true }).waitFor();
    letThrough();
    await press(page, 'Continue');

    await press(page, 'Settings');
    await page.getByRole('button', { name: /^Server/ }).click();
    await page.getByRole('textbox', { name: 'Server URL' }).fill(other.url);
    await press(page, 'Save');
    await answer(page, 'Continue');
    await page.getByText('Currently using custom server').waitFor();
    // Has to be called before the action that causes the request. In the lists below it stands
    // first for that reason, as a request sent earlier would be missed.
    const asksOwnRelay = () => page.waitForRequest(`${local.relay.url}/v1/account/profile`);
    // Coming back from the background and loading the page anew are two separate ways to connect
    // again. After both the app must ask the relay at which the account was created.
    await play('setAppState', 'background');
    await Promise.all([asksOwnRelay(), play('setAppState', 'active')]);
    await Promise.all([asksOwnRelay(), page.goto(`${app.url}/onboarding/settings`)]);
    await page.getByText('nothing is lost').waitFor();
    await press(page, 'Log out and start over');
    await answer(page, 'Logout');
    await page.getByRole('button', { name: 'Connect my computer' }).waitFor();
    expect(leaked).toEqual([]);
    await close();
    await other.close();
});

it('no first steps show before the relay has said that there is no computer', async () => {
    const { page, context, play, close } = await openPhone(app.url);
    let refusals = 0;
    // The header is needed because the relay has another origin than the app. Without it the
    // browser would hide the status 502 and report a failed connection instead.
    await context.route('**/v1/machines', (route) => {
        refusals++;
        return route.fulfill({ status: 502, headers: { 'Access-Control-Allow-Origin': '*' } });
    });
    await press(page, 'Connect my computer');
    // By then the app has stopped waiting for the list of computers.
    await expect.poll(() => refusals, { timeout: 30_000 }).toBeGreaterThanOrEqual(5);
    // Matches the wording of the first steps in any layout. The locator searches anew at each
    // count, so it also serves after the size has changed.
    const firstSteps = page.getByText(/Install the helper|Connect your computer|Install and run/);
    expect(await firstSteps.count()).toBe(0);
    await page.setViewportSize(TABLET);
    // Waits until the wide layout is drawn. Counting earlier could miss first steps that had not
    // appeared yet.
    await page.getByRole('button', { name: 'New session' }).waitFor();
    expect(await firstSteps.count()).toBe(0);
    await page.setViewportSize(PHONE);
    // The list of computers can be fetched again from here on. Coming back from the background
    // gives the app a reason to ask, and only the answer may bring up the first steps.
    await context.unroute('**/v1/machines');
    await play('setAppState', 'background');
    await play('setAppState', 'active');
    await page.getByText('Install the helper on your computer').waitFor({ timeout: 30_000 });
    await close();
});
