/*
 * Puts the app into badly timed or broken situations and checks that the damage stays small:
 * answers that arrive after their screen was left, lists and dialogs that cannot be drawn, second
 * taps that land on something new. Three sessions in one folder are started first, and the
 * signed-in groups navigate between them. Each group opens one page that its tests share and
 * closes it at the end, so a test may rely on the screen and state the one before has left.
 * `holdBack` fixes the order of events where a request has to be overtaken.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, describe, expect, it, onTestFinished } from 'vitest';
import { openPairing } from '../../dev/computer/pairing';
import { button } from './support/controls';
import { openPhone, type Phone, TABLET } from './support/phone';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 3 });
const [first, second, third] = [
    await local.computer.startSession({ title: 'First', path: 'app' }),
    await local.computer.startSession({ title: 'Second', path: 'app' }),
    await local.computer.startSession({ title: 'Third', path: 'app' }),
];

/**
 * A row's name begins with the title and has the folder "app" further on, which keeps other
 * buttons with the same title out. The title becomes part of a regular expression, so special
 * characters in it would need escaping.
 */
const row = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title}.*app`) }).first();
/**
 * Compares the path alone, without the query. It passes at once if the path already fits, so a
 * check that nothing moves needs a pause before it.
 */
const reach = (page: Page, path: string) => expect.poll(() => new URL(page.url()).pathname).toBe(path);
const boxOf = async (part: Locator) => (await part.boundingBox())!;

/**
 * Registers the closing as soon as the phone is open, so it is closed even when the test fails
 * halfway. It has to be called while a test runs.
 */
async function forThisTest(opening: Promise<Phone>): Promise<Phone> {
    const phone = await opening;
    onTestFinished(phone.close);
    return phone;
}

/**
 * Keeps the requests to an address waiting. `asked` resolves at the first one, `release` lets them continue or fail.
 */
async function holdBack(page: Page, address: string) {
    let release = (_passes: boolean) => {};
    const released = new Promise<boolean>((resolve) => {
        release = resolve;
    });
    // Requests wait on the same promise, which settles once. After `release(true)` later requests
    // to the address pass straight through, after `release(false)` they fail, and a second call
    // changes nothing.
    await page.route(address, async (route) => ((await released) ? route.continue() : route.abort()));
    // The wait for the request begins here, before the caller does what causes it, so even a very
    // quick request is not missed.
    return { asked: page.waitForRequest(address), release };
}

// Vitest awaits this callback while it collects the tests, so the page is open before the first of
// them runs.
describe('beside the sidebar', async () => {
    const { page, play, errors, picture, close } = await openSignedIn('/', { size: TABLET });
    afterAll(close);

    it('a session takes the place of the one before, and is the one that was tapped', async () => {
        await row(page, 'First').click();
        await reach(page, `/session/${first.id}`);
        // A finger that rests on a row prepares the session's screen. Then the list takes the finger over.
        await row(page, 'Third').evaluate(async (target) => {
            const finger = new Touch({ identifier: 1, target });
            const send = (type: string, touches: Touch[]) =>
                target.dispatchEvent(new TouchEvent(type, { bubbles: true, touches, changedTouches: [finger] }));
            send('touchstart', [finger]);
            // The first pause ends after the press has begun, the second after the finger has rested. Timers keep this
            // order on a busy machine too.
            for (const pause of [60, 100]) await new Promise((resolve) => setTimeout(resolve, pause));
            // A cancelled touch leaves no finger on the screen, hence the empty list. It is not a
            // touchend, so the row must not count it as a tap.
            send('touchcancel', []);
        });
        // The title now stands twice, in the list and on the prepared screen, while the address
        // still names the first session.
        await expect.poll(() => page.getByText('Third', { exact: true }).count()).toBe(2);
        await reach(page, `/session/${first.id}`);
        await play('tapNotification', { sessionId: second.id }, 'second');
        await reach(page, `/session/${second.id}`);
        await row(page, 'Third').click();
        await reach(page, `/session/${third.id}`);
        await picture('sidebar');
        // Three sessions were shown, yet one step back leads home. This holds only if each took
        // the place of the one before instead of being stacked on it.
        await button(page, 'Back').last().click();
        await reach(page, '/');
        expect(errors).toEqual([]);
    });

    it('every button is large enough, and takes the touches on it', async () => {
        await page.goto(`${app.url}/friends`);
        for (const name of ['Zen mode', 'Back', 'New session', 'Settings', 'Add Friend']) {
            const { width, height } = await boxOf(page.getByRole('button', { name }).first());
            expect(Math.min(width, height), name).toBeGreaterThanOrEqual(44);
        }
        const zen = button(page, 'Zen mode');
        const { x, y, width } = await boxOf(zen);
        // Clicks one pixel inside the right edge, so the button has to take touches out to its
        // border and not just on its icon.
        await page.mouse.click(x + width - 1, y + 20);
        await expect.poll(() => zen.getAttribute('aria-pressed')).toBe('true');
        await picture('sidebar-hidden');
        // Ends Zen mode again, since the next test needs the list beside the screen.
        await zen.click();
    });

    it('a list that cannot be drawn leaves the screen beside it', async () => {
        await page.addInitScript(() => {
            // The object is built before anything is assigned, so the real formatter is read and
            // kept under a second name before the first one is emptied. As an init script this
            // runs ahead of the app's own code on each load.
            Object.assign(Intl, { DateTimeFormat: undefined, realDateTimeFormat: Intl.DateTimeFormat });
        });
        await page.goto(`${app.url}/server`);
        await button(page, 'Retry').waitFor();
        await page.getByRole('textbox', { name: 'Server URL' }).waitFor();
        await picture('sidebar-failed');
        // Repaired in the running page, because a reload would run the init script and break the
        // formatter again. "Retry" must draw the list anew without one.
        await page.evaluate('Intl.DateTimeFormat = Intl.realDateTimeFormat');
        await button(page, 'Retry').click();
        await row(page, 'First').waitFor();
    });
});

describe('on the phone', async () => {
    const { page, play, close } = await openSignedIn();
    afterAll(close);

    it('the home comes without a schema being compiled, and with a session of an impossible time', async () => {
        await third.record.updateMetadata((metadata) => {
            // A Date reaches to 8.64e15 milliseconds. 9e15 lies beyond that and gives an invalid
            // date, which the list has to survive.
            metadata.lastMeaningfulMessageAt = 9e15;
        });
        // The proxy counts each `new Function(...)` and then passes it on, so code that compiles
        // still works and merely shows up in the number. It must be in place before the app's
        // scripts run, hence the reload after it.
        await page.addInitScript(`
            globalThis.compiled = 0;
            globalThis.Function = new Proxy(Function, { construct: (real, texts) => (compiled++, new real(...texts)) });
        `);
        await page.reload();
        await row(page, 'Third').waitFor();
        expect(await page.evaluate('compiled')).toBe(0);
    });

    it('a tapped notification takes the menu of another session away', async () => {
        await row(page, 'First').hover();
        await page.mouse.down();
        await page.getByRole('alertdialog').waitFor();
        // The button goes up when the menu is already there, so the press has become a hold and
        // does not open the session.
        await page.mouse.up();
        await play('tapNotification', { sessionId: second.id }, 'over a menu');
        await reach(page, `/session/${second.id}`);
        await page.getByRole('alertdialog').waitFor({ state: 'detached' });
        await page.goBack();
    });

    it('a slow pairing leaves the session that was opened meanwhile', async () => {
        const { link, paired } = await openPairing(local.computer);
        await page.goto(`${app.url}/terminal?${link.split('?')[1]}`);
        // The answer to the pairing is held from before the tap. That leaves time to open the
        // session from the notification, and only then may the pairing finish.
        const { asked, release } = await holdBack(page, '**/v1/auth/response');
        await button(page, 'Accept Connection').click();
        await asked;
        await play('tapNotification', { sessionId: first.id }, 'while pairing');
        await reach(page, `/session/${first.id}`);
        release(true);
        await paired;
        await page.getByText('Accept Connection').waitFor({ state: 'attached' });
        // The path is already right at this moment, so the check after it would pass at once. The
        // pause gives a late navigation the time to show itself.
        await page.waitForTimeout(300);
        await reach(page, `/session/${first.id}`);
        // The pairing request is answered, so "Back" skips its screen.
        await page.goBack();
        await reach(page, '/');
    });

    it('an agent that waits shows while the daemon of its computer is stopped', async () => {
        await local.command('machine kez');
        await local.command('session permission');
        const waiting = row(page, 'A session that is permission').getByRole('img', { name: 'permission required' });
        await waiting.waitFor();
        local.computer.machine.goOffline();
        const opacity = () => row(page, 'First').evaluate((one) => getComputedStyle(one.firstElementChild!).opacity);
        // The dimmed row shows that the news of the stopped daemon has reached the list. Without
        // this wait, the count below could be taken too early and prove nothing.
        await expect.poll(opacity).toBe('0.6');
        expect(await waiting.count()).toBe(1);
    });
});

it('signed out, a link leads home, and a late answer waits for its screen', async () => {
    const { page } = await forThisTest(openPhone(`${app.url}/settings/language`));
    const dialog = page.getByRole('alertdialog');
    await button(page, 'Connect my computer').waitFor();
    await reach(page, '/');

    await button(page, 'Server').click();
    await page.getByRole('textbox', { name: 'Server URL' }).fill(local.relay.url);
    const check = await holdBack(page, `${local.relay.url}/`);
    await button(page, 'Save').click();
    await check.asked;
    await button(page, 'Back').click();
    // The wait is set up before the release, or the response could come and go unnoticed.
    const checked = page.waitForResponse(`${local.relay.url}/`);
    check.release(true);
    await checked;

    const code = await holdBack(page, '**/v1/auth/account/request');
    await button(page, 'Restore an existing account').click();
    await code.asked;
    await page.getByRole('button', { name: /secret key/i }).click();
    await reach(page, '/restore/manual');
    const failed = page.waitForEvent('requestfailed');
    code.release(false);
    await failed;
    // The failed request belongs to the screen underneath. The pause gives its message time to
    // appear wrongly over this one, and going back must then bring it up.
    await page.waitForTimeout(300);
    expect(await dialog.count()).toBe(0);
    await page.goBack();
    await dialog.getByText("Can't connect to the server").waitFor();
});

describe('the kit', async () => {
    const { page, picture, close } = await openPhone(app.url);
    afterAll(close);
    const open = (section: string) => page.goto(`${app.url}/gallery?section=${encodeURIComponent(section)}`);

    it('a dialog that cannot be drawn costs only itself', async () => {
        await open('Dialogs');
        await button(page, 'Broken component').click();
        await page.getByRole('alertdialog').getByText('An unknown error occurred').waitFor();
        await button(page, 'OK').click();
        await page.getByText('Answer: none yet').waitFor();
    });

    it('a second tap that lands on a destructive answer does nothing', async () => {
        // Both taps come from the page itself, because a busy machine may pause between two steps of the test.
        await button(page, 'Delete').evaluate(async (opener: HTMLElement) => {
            // The second button of the dialog is the destructive one. The loop looks again after
            // each zero timer, so the click comes almost as soon as the button exists.
            const find = () => document.querySelectorAll<HTMLElement>('[role=alertdialog] [role=button]')[1];
            opener.click();
            while (!find()) await new Promise((resolve) => setTimeout(resolve));
            find()?.click();
        });
        // The dialog must still be open after the early click, and the answer unchanged. The click
        // after that comes late enough to count. The page is still the "Dialogs" section from the
        // test before.
        await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).hover({ timeout: 5_000 });
        expect(await page.getByText('Answer: none yet').count()).toBe(1);
        await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
        await page.getByText('Answer: true').waitFor();
    });

    it('a malformed preview leaves its avatar', async () => {
        await open('Avatars');
        await expect.poll(() => page.locator('img[src^="data:image/png"]').count()).toBeGreaterThanOrEqual(3);
        expect(await button(page, 'Retry').count()).toBe(0);
    });

    it('a short title leaves its room to the detail', async () => {
        await open('Rows');
        const isCut = (text: string) =>
            page.getByText(text, { exact: true }).evaluate((one) => one.scrollWidth > one.clientWidth);
        expect([await isCut('adas-laptop.office.example'), await isCut('A long detail')]).toEqual([false, false]);
        await picture('rows');
    });

    it('fields have names, and so has a spinner that stands alone', async () => {
        await open('Text fields');
        for (const name of ['Message', 'Title', 'Fixed text']) await page.getByRole('textbox', { name }).waitFor();
        // Nobody releases this request, so the screen keeps loading and its spinner stays.
        await holdBack(page, '**/v1/auth/account/request');
        await page.goto(`${app.url}/restore`);
        await page.getByRole('progressbar', { name: 'Loading...' }).waitFor();
    });
});
