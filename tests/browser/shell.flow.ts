/*
 * Checks what lies around the single screens: starting, failing, following notifications, logging
 * out, the tablet's sidebar and the change of theme. The tests share one relay, one computer and
 * one account, but each opens phones of its own and closes them, so stored credentials or a
 * log-out on one phone do not carry over to the next. Where a start has to go wrong, the phone is
 * given altered credentials or an app whose relay does not answer.
 */
import { expect, it } from 'vitest';
import { normalizeSecretKey } from '@/auth/secretKeyBackup';
import { decide } from './support/controls';
import { openPhone, TABLET } from './support/phone';
import { serveApp } from './support/serveApp';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 1 });

const pathOf = (url: string) => new URL(url).pathname;

it('starts for somebody new, and without the relay for somebody known', async () => {
    const fresh = await openPhone(app.url);
    await fresh.page.getByRole('button', { name: 'Connect my computer' }).waitFor();
    expect(fresh.errors).toEqual([]);
    await fresh.close();

    // This copy of the app is pointed at an address where no relay answers. Somebody known must
    // still reach the sessions, with a notice about the connection.
    const lonely = await serveApp('http://127.0.0.1:9');
    const known = await openPhone(lonely.url, { credentials: local.testAccount!.credentials });
    await known.page.getByText('Sessions').first().waitFor();
    await known.page.getByText("Can't connect to the server.").waitFor();
    await known.close();
    await lonely.close();
});

it('a start that fails says why, keeps the account, and lets the person decide', async () => {
    // Only the secret is replaced, by one that decodes to 5 bytes where the app needs 32, so the
    // start fails on the key.
    const credentials = { ...local.testAccount!.credentials, secret: 'c2hvcnQ' };
    const { page, close } = await openPhone(app.url, { credentials });
    const readStored = () => page.evaluate(() => localStorage.getItem('secure/auth_credentials'));
    await page.getByText('Invalid secret key length: 5, expected 32').waitFor();

    // Trying again loads the whole page. Both are started together, because the load could be over
    // before a later wait began.
    await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: 'Try again' }).click()]);
    await page.getByText('Invalid secret key length').waitFor();
    // A failed start must not touch the stored account. If it were gone, the empty string would
    // make JSON.parse throw and the test fail.
    expect(JSON.parse((await readStored()) ?? '')).toEqual(credentials);

    await page.getByRole('button', { name: 'Sign out' }).click();
    const question = page.getByRole('alertdialog');
    await question.getByText('backed up your secret key').waitFor();
    // Searched for inside the dialog, since the button that opened it has the same name.
    await question.getByRole('button', { name: 'Sign out' }).click();
    await page.getByRole('button', { name: 'Connect my computer' }).waitFor();
    expect(await readStored()).toBeNull();
    await close();
});

it('a start that fails keeps nobody from their secret key', async () => {
    const { secret } = local.testAccount!.credentials;
    // Here the secret is intact and the token is what breaks the start, so the key can still be
    // handed out.
    const { page, context, close } = await openPhone(app.url, { credentials: { token: 'a.b', secret } });
    // Reading the clipboard from the page would otherwise wait for a permission that nobody
    // grants.
    await context.grantPermissions(['clipboard-read', 'clipboard-write']);
    await decide(page.getByRole('button', { name: 'Copy secret key' }));
    await page.getByText('Secret key copied').waitFor();
    const copied = await page.evaluate(() => navigator.clipboard.readText());
    // The copied text may be written differently from the stored key, so it is normalised before
    // the two are compared.
    expect(normalizeSecretKey(copied)).toBe(secret);
    await close();
});

it('a screen that fails leaves the way to the others', async () => {
    const { page, close } = await openSignedIn('/gallery?section=Failure');
    const fail = page.getByRole('button', { name: 'Fail', exact: true });
    // Retry comes first because it stays on the screen, whose Fail button is needed again. Back
    // leaves it for home.
    for (const way of ['Retry', 'Back']) {
        await fail.click();
        await page.getByText('This screen was asked to fail').waitFor();
        await page.getByRole('button', { name: way, exact: true }).click();
    }
    await page.getByText('Sessions').first().waitFor();
    expect(pathOf(page.url())).toBe('/');
    await close();
});

it('a tapped notification opens its session once, and Back leads home', async () => {
    const { page, errors, play, close } = await openSignedIn();
    const home = page.getByText('Sessions').first();
    await home.waitFor();

    await play('tapNotification', { url: 'https://app.example/session/s%201?from=push' }, 'first');
    await page.waitForURL('**/session/s%201');
    // The same notification again, now naming the session by id instead of by address: "s%201" and
    // "s 1" are one session. Had it opened twice, a single step back would not reach home.
    await play('tapNotification', { sessionId: 's 1' }, 'first');
    await page.goBack();
    await home.waitFor();
    expect(pathOf(page.url())).toBe('/');

    // A tap on a notification that launches the app.
    const launch = { notification: { request: { identifier: 'second', content: { data: '{"sessionId":"s2"}' } } } };
    // The response is laid down before the app loads, as if the tap had launched it.
    // sessionStorage survives both the goto and the later reload in this tab.
    await page.evaluate(
        (response) => sessionStorage.setItem('last-notification-response', response),
        JSON.stringify({ ...launch, actionIdentifier: 'default' }),
    );
    await page.goto(app.url);
    await page.waitForURL('**/session/s2');
    await page.goBack();
    await home.waitFor();
    // The launch is over, so loading again must stay at home and not follow the old tap a second
    // time.
    await page.reload();
    await home.waitFor();
    expect(pathOf(page.url())).toBe('/');
    expect(errors).toEqual([]);
    await close();
});

it('a log-out leaves nothing of the account, here or at its relay', async () => {
    const { page, play, close } = await openSignedIn('/onboarding/settings');
    const logOut = page.getByRole('button', { name: 'Log out and start over' });
    await logOut.waitFor();
    const granted = { status: 'granted', granted: true, canAskAgain: true };
    await play('playPushPhone', { permission: granted, projectId: 'p', token: 'ExponentPushToken[phone]' });
    // Leaving and coming back gives the app an occasion to notice the permission and register its
    // push token.
    await play('setAppState', 'background');
    await play('setAppState', 'active');
    // Asks the relay directly with the account's token, not through the page, so it still works
    // once the phone has forgotten its credentials.
    const registered = async () => {
        const { token } = local.testAccount!.credentials;
        const headers = { authorization: `Bearer ${token}`, 'x-ombrix-client': 'android/1.0.0' };
        const answer = await fetch(`${local.relay.url}/v1/push-tokens`, { headers });
        return ((await answer.json()) as { tokens: unknown[] }).tokens.length;
    };
    await expect.poll(registered).toBe(1);

    await logOut.click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Logout' }).click();
    await page.getByRole('button', { name: 'Connect my computer' }).waitFor();
    // Read once, without polling: the push token has to be gone by the time the start screen
    // appears.
    expect(await registered()).toBe(0);
    expect(pathOf(page.url())).toBe('/');
    expect(await page.evaluate(() => Object.keys(localStorage))).toEqual([]);
    await close();
});

it('a tablet keeps the sidebar beside every screen, and hides it on demand', async () => {
    const { page, errors, close } = await openSignedIn('/', { size: TABLET });
    const back = page.getByRole('button', { name: 'Back', exact: true });
    const newSession = page.getByRole('button', { name: 'New session' });
    await newSession.first().waitFor();
    expect(await back.isDisabled()).toBe(true);

    await page.getByRole('button', { name: 'Settings' }).click();
    await page.waitForURL('**/settings');
    await back.click();
    await expect.poll(() => pathOf(page.url())).toBe('/');
    expect(await back.isDisabled()).toBe(true);

    // A session that is open already does not open again: one step leads back.
    await local.command('session waiting');
    const row = page.getByText('A session that is waiting').first();
    await row.click();
    await page.waitForURL('**/session/*');
    // The second click is on the session already shown. It must add no step to the history, or the
    // one press of Back would end at the session again.
    await row.click();
    await back.click();
    await expect.poll(() => pathOf(page.url())).toBe('/');

    // However often the user looks elsewhere between two sessions, only one session's screen exists, and one step leads
    // home.
    await local.command('session thinking');
    const names = ['A session that is thinking', 'A session that is waiting'];
    await row.click();
    await page.waitForURL('**/session/*');
    // Four rounds through the settings, alternating between the two sessions.
    for (const name of [...names, ...names]) {
        await page.getByRole('button', { name: 'Settings' }).click();
        await page.waitForURL('**/settings');
        await page.getByText(name).first().click();
        await page.waitForURL('**/session/*');
        await page.getByRole('heading', { name }).waitFor();
        // Each session screen has one message field, so a second field would mean that an earlier
        // screen was still there underneath.
        await expect.poll(() => page.getByPlaceholder('Type a message ...').count()).toBe(1);
    }
    await back.click();
    await expect.poll(() => pathOf(page.url())).toBe('/');

    const zen = page.getByRole('button', { name: 'Zen mode' });
    await zen.click();
    await newSession.first().waitFor({ state: 'hidden' });
    await zen.click();
    await newSession.first().waitFor();
    // At a width of 767 the tablet layout ends, and the button is removed from the page rather
    // than hidden.
    await page.setViewportSize({ width: 767, height: 800 });
    await zen.waitFor({ state: 'detached' });
    expect(errors).toEqual([]);
    await close();
});

it('icons take the colours of a new theme, also where two styles looked alike in the old one', async () => {
    const open = async (theme: 'light' | 'dark') => {
        const phone = await openSignedIn(`/terminal?${'a'.repeat(43)}`, { theme });
        await phone.page.getByRole('button', { name: 'Accept Connection' }).waitFor();
        return phone;
    };
    const [byDay, byNight] = [await open('light'), await open('dark')];
    // Gives the colours in document order, so the two phones are compared icon by icon.
    const iconColors = ({ page }: typeof byDay) =>
        page.locator('[aria-hidden=true]').evaluateAll((icons) => icons.map((icon) => getComputedStyle(icon).color));
    // Only the running page changes from dark to light, without a reload. The phone that started
    // in light shows what its icons should then look like.
    await byNight.page.emulateMedia({ colorScheme: 'light' });
    await expect.poll(() => iconColors(byNight)).toEqual(await iconColors(byDay));
    await byDay.close();
    await byNight.close();
});
