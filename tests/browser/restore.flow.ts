/*
 * Tests the ways back into an existing account, by a code that another phone reads and by a typed
 * secret key, and what becomes of a stored token that the relay refuses. The stage's test account
 * is the one to be restored, and a phone starts signed out unless it is given credentials. What
 * counts as signed in is read from the browser's storage as well as from the screen. Several tests
 * cut off the relay or hold an answer back, and have to begin waiting for an event before they
 * cause it.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { formatSecretKeyForBackup } from '@/auth/secretKeyBackup';
import { Tokens } from '../../dev/relay/tokens';
import { answer, press } from './support/controls';
import { openPhone, PHONE } from './support/phone';
import { readQrCode } from './support/readQrCode';
import { cutOff } from './support/relayOutage';
import { openStage } from './support/stage';

const { local, app } = await openStage({ seed: 1 });

/**
 * Gives an empty object when nothing is stored, so a signed-out phone can be compared with `{}`.
 */
const readStored = (page: Page) =>
    page.evaluate(() => JSON.parse(localStorage.getItem('secure/auth_credentials') ?? '{}'));

it('another phone reads the code and lets this one in', async () => {
    const { page, context, errors, close, picture } = await openPhone(app.url, { theme: 'dark' });
    const polls: number[] = [];
    page.on('request', (request) => {
        if (request.url().endsWith('/v1/auth/account/request')) polls.push(Date.now());
    });
    // If there is no connection, the code appears once there is one. It stays when the connection is lost again.
    let bringBack = await cutOff(context, local.relay.url);
    await press(page, 'Restore an existing account');
    await page.getByText("Can't connect to the server.").waitFor();
    await answer(page);
    // `undefined` means that no code can be read from the screen.
    expect(await readQrCode(page)).toBeUndefined();
    await bringBack();
    await expect.poll(() => readQrCode(page)).toBeTruthy();
    bringBack = await cutOff(context, local.relay.url);
    // The failed request proves that the app has met the outage before the relay comes back. The
    // answer awaited after that shows that it asks again, with a code still on the screen.
    await page.waitForEvent('requestfailed');
    await bringBack();
    await page.waitForResponse('**/v1/auth/account/request');
    expect(await readQrCode(page)).toBeTruthy();
    // On half of a phone's screen the whole code fits, with readable words below it.
    await page.setViewportSize({ width: 412, height: 430 });
    await expect.poll(() => readQrCode(page)).toBeTruthy();
    const words = (await page.getByText('Scan this code with your other phone.').boundingBox())!;
    // Words squeezed into a narrow column would wrap into many lines and grow taller than this.
    expect(words.height).toBeLessThan(60);
    await picture('restore-half');
    // This is wide enough for the sidebar, through which a tablet leads back. But while nobody is signed in, there is
    // no sidebar.
    await page.setViewportSize({ width: 915, height: 412 });
    await press(page, 'Back');

    // The app asks for no answer to a code that is no longer on the screen.
    await press(page, 'Restore an existing account');
    await expect.poll(() => readQrCode(page)).toMatch(/^jorvi:\/\/\/account\?[\w-]{43}$/);
    const left = await readQrCode(page);
    await press(page, 'Back');
    // The first pause lets a request that was under way at 'Back' still be counted. During the
    // second, longer one no further request may appear.
    await page.waitForTimeout(1_200);
    const asked = polls.length;
    await page.waitForTimeout(2_200);
    expect(polls).toHaveLength(asked);

    await press(page, 'Restore an existing account');
    await expect.poll(() => readQrCode(page)).toBeTruthy();
    const link = await readQrCode(page);
    // Each visit to the screen makes a new code, so the one that was left is not used again.
    expect(link).not.toBe(left);
    await page.setViewportSize(PHONE);
    // Forgets what the outages have left behind, so that the check below covers the sign-in alone.
    // Setting the length keeps the same array, which a new one would not.
    errors.length = 0;
    // The command plays the other phone: it takes the link read from the picture and lets this
    // phone in.
    expect(await local.command(`link-device ${link}`)).toBe('The other phone is signed in');
    await page.getByText("Ada's laptop").first().waitFor({ timeout: 20_000 });
    expect(new URL(page.url()).pathname).toBe('/');
    expect((await readStored(page)).secret).toBe(local.testAccount!.credentials.secret);
    expect(errors).toEqual([]);
    await close();
});

it('a secret key typed from paper restores the account', async () => {
    const { page, context, picture, close } = await openPhone(`${app.url}/restore/manual`);
    const { secret } = local.testAccount!.credentials;
    const field = page.getByRole('textbox', { name: 'Secret Key' });
    // Copies the key as a person might from paper: digits for letters that look alike, small
    // letters, and blanks for hyphens. `BIG-O` becomes `819 0`.
    const misread = formatSecretKeyForBackup(secret)
        .replace(/[OIBG]/g, (letter) => String({ O: 0, I: 1, B: 8, G: 9 }[letter]))
        .toLowerCase()
        .replaceAll('-', ' ');
    // Makes sure that this secret has at least one letter to misread. Otherwise the test would
    // pass without trying it.
    expect(misread).toMatch(/[0189]/);
    const refused = async (message: string) => {
        await press(page, 'Restore');
        await page.getByText(message).waitFor();
        await answer(page);
    };
    await field.waitFor();
    // The field must have the focus by itself, so that the user can type at once.
    expect(await field.evaluate((element) => element === document.activeElement)).toBe(true);
    await refused('Please enter a secret key');
    // Without its first six characters the key is too short and is refused as invalid.
    await field.fill(misread.slice(6));
    await refused('Invalid secret key.');

    // The typed key is still there when the relay can be reached again.
    await field.fill(misread);
    const bringBack = await cutOff(context, local.relay.url);
    await refused("Can't connect to the server.");
    await bringBack();
    expect(await field.inputValue()).toBe(misread);

    // With one wrong letter it is another key, which would open a new account.
    const mistyped = misread.replace(/^./, (letter) => (letter === 'c' ? 'd' : 'c'));
    // The replaced first character surely differs, and the length stays the same: `c` becomes `d`,
    // and anything else, such as `8`, becomes `c`. The key is well formed but belongs to no
    // account.
    await field.fill(mistyped);
    await press(page, 'Restore');
    await page.getByText('opens a new, empty account').waitFor();
    await picture('empty-account');
    await answer(page, 'Type again');
    expect(await field.inputValue()).toBe(mistyped);
    // Nothing may be stored while the question is open. Storing first and asking later would
    // already have signed the user in.
    expect(await readStored(page)).toEqual({});

    await field.fill(misread);
    await press(page, 'Restore');
    await page.getByText("Ada's laptop").first().waitFor({ timeout: 20_000 });
    expect((await readStored(page)).secret).toBe(secret);
    await close();
});

it('a key whose answer comes after its screen was left signs nobody in', async () => {
    const { page, context, close } = await openPhone(app.url);
    await press(page, 'Restore an existing account');
    await press(page, 'Use a secret key instead');
    await page.getByRole('textbox', { name: 'Secret Key' }).fill(local.testAccount!.credentials.secret);
    let letGo = () => {};
    const isLate = new Promise<void>((resolve) => (letGo = resolve));
    // Holds back one sign-in only, that of the typed key. Without `times: 1` the new account
    // created below would hang as well.
    await context.route('**/v1/auth', (route) => isLate.then(() => route.continue()), { times: 1 });
    const asked = page.waitForRequest('**/v1/auth');
    await press(page, 'Restore');
    // The request must be on its way before the screen is left, or there would be no late answer
    // to test.
    await asked;
    // Two steps back: from the key to the code, and from there to the welcome screen.
    await press(page, 'Back');
    await press(page, 'Back');
    await press(page, 'Connect my computer');
    await expect.poll(() => readStored(page)).toHaveProperty('secret');
    // Keeps what the new account has stored, to compare it after the late answer has arrived.
    const own = await readStored(page);
    const answered = page.waitForResponse('**/v1/auth');
    letGo();
    await answered;
    // That nothing happens cannot be waited for, so the late answer gets a second to do harm.
    // Neither a message nor other credentials may come of it.
    await page.waitForTimeout(1_000);
    expect(await page.getByRole('alertdialog').count()).toBe(0);
    expect(await readStored(page)).toEqual(own);
    await close();
});

it('a token that the relay no longer takes keeps nobody out, and an account that it has lost is told of', async () => {
    const { account, credentials } = local.testAccount!;
    // The token comes from a `Tokens` made here and not from the relay, which has to refuse it.
    // The secret is still right, so the app has what it needs to ask for a new token.
    const lostToken = (sub: string) => ({ ...credentials, token: new Tokens('lost').issue({ sub, key: '' }) });
    const signedInAs = (sub: string) => openPhone(app.url, { credentials: lostToken(sub) });
    const known = await signedInAs(account.id);
    await known.page.getByText("Ada's laptop").first().waitFor();
    // Compares the token too. The phone must have replaced the refused one by itself, without
    // asking the user.
    await expect.poll(() => readStored(known.page)).toEqual(credentials);
    // Starts after the token was replaced, so its title can reach the phone only if news arrives
    // with the new token.
    await local.computer.startSession({ title: 'Comes by the new connection' });
    await known.page.getByText('Comes by the new connection').waitFor();

    // Another tab started before the token was replaced, and has heard nothing of the relay since.
    const store = (held: object) =>
        known.page.evaluate((text) => localStorage.setItem('secure/auth_credentials', text), JSON.stringify(held));
    // A page of the same context shares the storage with the first one. The order matters: it
    // loads with the refused token while the relay is out of its reach, then the good token is
    // stored as another tab would do it, and only then can it connect.
    const asleep = await known.context.newPage();
    await asleep.route(`${local.relay.url}/**`, (route) => route.abort('connectionrefused'));
    await store(lostToken(account.id));
    await asleep.goto(app.url);
    // Shows that the tab has already tried with the old token before the storage changes beneath
    // it.
    await asleep.waitForEvent('requestfailed');
    await store(credentials);
    await asleep.unroute(`${local.relay.url}/**`);
    await asleep.getByText('Comes by the new connection').waitFor();
    await known.close();

    // The token names an account that was never created at this relay. The app has to say so
    // instead of trying on without a word.
    const lost = await signedInAs('another-account');
    await lost.page.getByText("doesn't know your account").first().waitFor();
    await lost.pictures('unknown-account');
    // The notice offers the logout, but the warning about the secret key still comes before it.
    // The welcome screen afterwards proves that the user is not stuck.
    await answer(lost.page, 'Logout');
    await lost.page.getByText('backed up your secret key').waitFor();
    await answer(lost.page, 'Logout');
    await press(lost.page, 'Connect my computer');
    await lost.close();
});
