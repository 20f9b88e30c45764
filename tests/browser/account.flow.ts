/*
 * Drives the account settings screen in a browser against a local relay whose faults can be
 * switched on. All tests share one signed-in page and one account, so they build on each other and
 * must run in this order: services and push tokens change from test to test, and logging out comes
 * last because it ends the session the others need. Further phones are opened only where a second
 * device has to take over the account.
 */
import { afterEach, expect, it } from 'vitest';
import { readSettings } from '../../dev/computer/scenes/account/setting';
import { openPhone } from './support/phone';
import { readQrCode } from './support/readQrCode';
import { cutOff } from './support/relayOutage';
import { onSettings } from './support/settingsScreens';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 19 });
const { faults } = local.relay;
// Prepares the account before the phone opens: "unheard-of" is a service the screen has no row
// for, and the token belongs to another phone and is deleted further down.
for (const line of [
    'profile picture',
    'services openai unheard-of gemini anthropic',
    'push-token ExponentPushToken[oldphone-0123456789]',
]) {
    await local.command(line);
}
const phone = onSettings(await openSignedIn('/settings'));
const { page, play, press, row, text, answer, told } = phone;
/**
 * Gathers console output across the tests, so that the secret key can be searched for in it later.
 */
const logged: string[] = [];
page.on('console', (message) => logged.push(message.text()));
await phone.context.grantPermissions(['clipboard-read', 'clipboard-write']);
await press('Account');

// Faults set without `times` last until they are cleared, so a test that fails halfway would
// otherwise pass its fault on to the next.
afterEach(() => faults.clear());

const { secret } = local.testAccount!.credentials;
const clipboard = () => page.evaluate(() => navigator.clipboard.readText());

it('another phone shows its code, and this one lets it in', async () => {
    const other = onSettings(await openPhone(app.url));
    await other.press('Restore an existing account');
    await expect.poll(() => readQrCode(other.page)).toBeTruthy();
    const link = (await readQrCode(other.page))!;
    // Codes are played only once the video element exists, that is, when the scanner is open.
    const scan = async (...codes: string[]) => {
        await press('Link New Device');
        await page.locator('video').waitFor();
        for (const code of codes) await play('scanCode', code);
    };
    await press('Link New Device');
    await told('This browser cannot read QR codes');

    await play('playCameraPermission', { granted: true, canAskAgain: true });
    // Fails one answer only, so the first scan of the valid link is refused and the later one goes
    // through.
    faults.set({ kind: 'status', at: '/v1/auth/account/response', status: 500, times: 1 });
    await scan(link);
    await told('Failed to link device');
    // The foreign code comes first, to show that the same scan still accepts the right one after
    // it.
    await scan('jorvi://terminal?abc', link);
    await told('Device linked successfully');
    await other.text("Ada's laptop").first().waitFor();
    // The other phone must hold the very secret of this account, not merely look signed in.
    expect(await other.page.evaluate(() => localStorage.getItem('secure/auth_credentials'))).toContain(secret);
    await other.close();
});

it('the revealed key restores the account elsewhere, and is hidden again on the next visit', async () => {
    // Ten groups of five characters and one of two, 52 in all, from the base32 alphabet.
    const key = text(/^([A-Z2-7]{5}-){10}[A-Z2-7]{2}$/);
    await press('Secret Key Tap to reveal');
    const shown = await key.innerText();
    await key.click();
    await told('Secret key copied to clipboard');
    expect(await clipboard()).toBe(shown);
    expect(await phone.unnamed()).toEqual([]);

    const third = onSettings(await openPhone(`${app.url}/restore/manual`));
    await third.page.getByRole('textbox', { name: 'Secret Key' }).fill(shown);
    await third.page.getByRole('button', { name: 'Restore', exact: true }).click();
    await third.text("Ada's laptop").first().waitFor();
    await third.close();

    await play('tapNotification', { sessionId: 'elsewhere' }, 'first');
    await page.waitForURL('**/session/elsewhere');
    // Waits for the key to leave the page altogether; being covered by the session's screen would
    // not be enough.
    await page.getByText(shown).waitFor({ state: 'detached' });
    await page.goto(`${app.url}/settings/account`);
    await row('Secret Key Tap to reveal').waitFor();
    // Entries under "secure/" are left out because the credentials belong there, as the first test
    // shows. Neither the raw secret nor its displayed form may turn up in other storage or in the
    // console.
    const kept = await page.evaluate(() =>
        Object.entries(localStorage).filter(([name]) => !name.startsWith('secure/')),
    );
    for (const form of [secret, shown]) expect(JSON.stringify([logged, kept])).not.toContain(form);
});

it('a service is disconnected, also when the answer is lost, and a refusal is told', async () => {
    const services = () => page.getByRole('button', { name: /Tap to disconnect Active$/ }).allInnerTexts();
    const disconnect = async (title: string, said = 'Disconnect') => {
        await press(title);
        await answer(said);
    };
    // Three rows for four services: the unknown one is not shown.
    await expect
        .poll(services)
        .toEqual(['OpenAI Codex', 'Google Gemini', 'Claude Code'].map((title) => expect.stringContaining(title)));
    const bringBack = await cutOff(phone.context, local.relay.url);
    await disconnect('Google Gemini');
    await told('Failed to disconnect Google Gemini');
    await bringBack();
    faults.set({ kind: 'status', at: 'DELETE /v1/connect/{service}', status: 404, times: 1 });
    // Cancelling must send nothing. If it did, it would use up the single 404, and the next
    // attempt would succeed instead of reporting the failure.
    await disconnect('Claude Code', 'Cancel');
    await disconnect('Claude Code');
    await told('Failed to disconnect Claude Code');

    await disconnect('Google Gemini');
    await row('Google Gemini').waitFor({ state: 'detached' });
    // The deletion reaches the relay but its answer does not, so the row must still go, and no
    // dialog may claim a failure.
    faults.set({ kind: 'lostAnswer', at: 'DELETE /v1/connect/{service}', times: 1 });
    await disconnect('OpenAI Codex');
    await row('OpenAI Codex').waitFor({ state: 'detached' });
    await disconnect('GitHub');
    await row('GitHub').waitFor({ state: 'detached' });
    expect(await phone.dialog.count()).toBe(0);
    // Claude Code remains because its only confirmed attempt was refused, and the unknown service
    // is left untouched.
    expect(local.computer.account.profile.read()).toMatchObject({
        github: null,
        connectedServices: ['unheard-of', 'anthropic'],
    });
});

it('this device is registered for notifications, and the token of another is deleted', async () => {
    await text(/^The system has stopped prompting/).waitFor();
    // Has no `times`, so it outlasts the reload and any repeated request until it is cleared
    // below.
    faults.set({ kind: 'status', at: 'GET /v1/push-tokens', status: 403 });
    await page.reload();
    await text(/^The system has stopped prompting/).waitFor();
    // A list that could not be loaded must not be presented as an empty one.
    expect(await text('No registered push tokens').count()).toBe(0);
    faults.clear();
    await press('Failed to load push notification settings.');
    await text('Registered Tokens (1)').waitFor();

    // Without a line the phone still says what it knows itself, and the list comes by itself with the line.
    let cutShort = () => {};
    const isCutShort = new Promise<void>((resolve) => {
        cutShort = resolve;
    });
    // Holds the token request open until `cutShort` is called. That way the permission text is
    // seen while the list is still pending, and the error only after the request is aborted.
    await page.route('**/v1/push-tokens', (route) => isCutShort.then(() => route.abort()));
    faults.set({ kind: 'connection', at: '*', action: 'refuse' });
    await page.reload();
    await text(/^The system has stopped prompting/).waitFor();
    cutShort();
    await text('Failed to load push notification settings.').waitFor();
    await page.unroute('**/v1/push-tokens');
    faults.clear();
    await text('Registered Tokens (1)').waitFor();
    await press('Request Permission Again');
    await told('so Ombrix opened Settings instead');
    await press('Re-register This Device');
    await told('Push notifications are not enabled for this device yet.');

    // Notifications are allowed in the system's settings, but this build has no project for push messages.
    await play('setAppState', 'background');
    // The permission changes while the app is in the background; returning to the foreground must
    // be enough to show it, without a reload.
    await play('playPushPhone', { permission: { status: 'granted', granted: true, canAskAgain: true } });
    await play('setAppState', 'active');
    await text('Allowed').waitFor();
    await press('Request Permission Again');
    await told('Failed to request push notification permission.');
    await press('Re-register This Device');
    await told('Failed to refresh this device push token.');

    const token = 'ExponentPushToken[thisphone-9876543210]';
    await play('playPushPhone', { projectId: 'project', token });
    await press('Re-register This Device');
    await told('This device push token was refreshed.');
    await text('Registered Tokens (2)').waitFor();
    // Rows shorten a token to the first and last six characters between its brackets:
    // "thisphone-9876543210" becomes "thisph…543210".
    await row('thisph…543210').hover();
    // The button stays down until the dialog opens, which makes this a long press. It copies the
    // full token, not the shortened label.
    await page.mouse.down();
    await phone.dialog.waitFor();
    await page.mouse.up();
    await answer('OK');
    expect(await clipboard()).toBe(token);

    const deleteOld = async () => {
        await press('oldpho…456789');
        await phone.dialog.getByText('Remove oldpho…456789 from your account?').waitFor();
        await answer('Delete');
    };
    // The refused deletion leaves the row in place, so the same steps can be repeated and then
    // succeed.
    faults.set({ kind: 'status', at: 'DELETE /v1/push-tokens/{token}', status: 403, times: 1 });
    await deleteOld();
    await told('Failed to delete push token.');
    await deleteOld();
    await text('Registered Tokens (1)').waitFor();
    await text('This device').waitFor();
});

it('turning analytics off opts out', async () => {
    await phone.toggle('Analytics').click();
    await text('No data is shared').waitFor();
    // Polls because the text on the screen does not prove that the setting has reached the account
    // yet.
    await expect.poll(() => readSettings(local.computer)).toMatchObject({ analyticsOptOut: true });
});

it('logging out leaves nothing of the account on the device', async () => {
    // Cancelling comes first; the second round finds its button only if the account is still
    // signed in.
    for (const said of ['Cancel', 'Logout']) {
        await press('Logout');
        await answer(said);
    }
    await text('Connect my computer').waitFor();
    // Here the "secure/" entries count too: no key at all may remain.
    expect(await page.evaluate(() => Object.keys(localStorage))).toEqual([]);
});
