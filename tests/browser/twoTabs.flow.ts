/*
 * Drives several tabs of one browser context, which share its storage, and checks that signing in
 * or logging out in one tab reaches the others without the test reloading them. Both tests use the
 * stage that is opened once at the top. The first starts from a phone without an account, the
 * second from a signed-in one with unfinished text in two of its tabs.
 */
import { expect, it } from 'vitest';
import { press } from './support/controls';
import { openPhone } from './support/phone';
import { onSettings } from './support/settingsScreens';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 23 });

it('who signs in in one tab is signed in in the other, which offers no second account in its place', async () => {
    const first = await openPhone(app.url);
    const second = await first.context.newPage();
    await second.goto(app.url);
    await second.getByText('Connect my computer').waitFor();
    await press(first.page, 'Connect my computer');
    await second.getByText('Install the helper on your computer').waitFor();
    expect(first.errors).toEqual([]);
    await first.close();
});

it('who logs out in one tab is logged out in the other, which keeps nothing of the account', async () => {
    const session = await local.computer.startSession({ title: 'Still at work' });
    const atWork = await openSignedIn(`/session/${session.id}`);
    await atWork.page.getByPlaceholder('Type a message ...').fill('Half a thought');
    const writing = await atWork.context.newPage();
    await writing.goto(`${app.url}/artifacts/new`);
    await writing.getByRole('textbox', { name: 'TITLE' }).fill('Half a document');
    const other = onSettings({ ...atWork, page: await atWork.context.newPage() });
    await other.page.goto(`${app.url}/settings/account`);
    await other.press('Logout');
    await other.answer('Logout');
    await atWork.page.getByText('Connect my computer').waitFor();
    await writing.getByText('Connect my computer').waitFor();
    await other.text('Connect my computer').waitFor();
    // The other tabs held half a message and half a document, so an empty list also shows that no
    // draft outlived the logout.
    expect(await other.page.evaluate(() => Object.keys(localStorage))).toEqual([]);
    await atWork.close();
});
