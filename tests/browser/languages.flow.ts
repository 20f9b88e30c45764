/*
 * Checks the app in several languages: which one a device's locale leads to, whether the texts fit
 * a small phone, and how a choice made by hand overrides the device and is taken back. Labels to
 * look for are written out or come from the app's own tables, which also tell the measuring code
 * which labels belong to the app. All tests share one stage, whose session with a permission
 * request is prepared before they run, while each test has a phone of its own.
 */
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { tables } from '@/text/tables';
import { readSettings } from '../../dev/computer/scenes/account/setting';
import { openPhone, type Phone } from './support/phone';
import { onSettings } from './support/settingsScreens';
import { openStage } from './support/stage';

const { local, app, openSignedIn } = await openStage({ seed: 21 });
await local.command('session thinking');
await local.computer.startSession();
await local.command('permission edit');
/**
 * The fitting test taps the notification of this session to reach the permission prompt, so it has
 * to be read after the command that asks for the permission.
 */
const session = await local.computer.session();

const NARROW = { width: 360, height: 780 };
const LOW = { width: 360, height: 640 };

/**
 * Registers the closing as soon as the phone is open, so it is also closed when a later
 * expectation fails.
 */
async function forThisTest(opening: Promise<Phone>) {
    const phone = onSettings(await opening);
    onTestFinished(() => phone.close());
    return phone;
}

/**
 * Flattens a table to its strings: { a: 'x', b: { c: 'y' } } gives ['x', 'y']. A leaf that is a
 * function has no values to walk through and adds nothing, so texts built from arguments are not
 * measured.
 */
const textsOf = (branch: object): string[] =>
    Object.values(branch).flatMap((leaf) => (typeof leaf === 'string' ? [leaf] : textsOf(leaf)));

/** Finds the texts that the page shows clipped, shortened or past its edge. */
const findCut = (page: Page, texts: string[]) =>
    page.evaluate((own) => {
        const labels = new Set(own);
        return [...document.querySelectorAll('[dir]')]
            .filter((label) => labels.has(label.textContent ?? '') && label.checkVisibility())
            .filter((label) => !label.closest('[data-testid=only-heard]'))
            .filter(
                (label) =>
                    label.scrollWidth > label.clientWidth + 1 ||
                    label.scrollHeight > label.clientHeight + 4 ||
                    label.getBoundingClientRect().right > window.innerWidth,
            )
            .map((label) => label.textContent);
    }, texts);

// Script decides, not region: Hong Kong gets the traditional letters. German stands for a language
// without a table and falls back to English.
it.each([
    ['zh-CN', '连接我的电脑', 'zh-Hans'],
    ['zh-Hant-HK', '連接我的電腦', 'zh-Hant'],
    ['de-DE', 'Connect my computer', 'en'],
])('a device set to %s is welcomed with "%s"', async (locale, connect, language) => {
    const { text, page } = await forThisTest(openPhone(app.url, { locale }));
    await text(connect).waitFor();
    // By this a browser chooses the voice, and the forms of Chinese letters.
    expect(await page.getAttribute('html', 'lang')).toBe(language);
});

it.each(['ru', 'ca', 'ja'] as const)(
    'home, a permission prompt, the settings and a pairing link fit a small phone: %s',
    async (code) => {
        const table = tables[code]();
        const phone = await forThisTest(openSignedIn('/', { locale: code, size: NARROW }));
        // Waits for the label and then for the fonts, since widths measured in a fallback font
        // would mean nothing. The expectation is soft, so one bad screen doesn't hide the results
        // of those after it.
        const look = async (screen: string, label: string) => {
            await phone.text(label).first().waitFor();
            await phone.page.evaluate(() => document.fonts.ready);
            await phone.picture(`language-${code}-${screen}`);
            // Japanese is drawn in whatever font the machine has, so only the pictures tell whether it fits.
            if (code !== 'ja') expect.soft(await findCut(phone.page, textsOf(table)), screen).toEqual([]);
        };

        await look('home', "Ada's laptop");
        await phone.press(table.settings.title);
        await look('settings', table.settings.appearance);
        await phone.press(table.settings.appearance);
        await look('appearance', table.settingsLanguage.currentLanguage);
        await phone.play('tapNotification', { sessionId: session.id }, code);
        await look('permission', table.claude.permissions.yesAllowAllEdits);

        // On the page of a pairing request, people see what they may accept together with both answers.
        const { acceptOnlyYourOwn, reject } = table.terminal;
        await phone.page.setViewportSize(LOW);
        await phone.page.goto(`${app.url}/terminal?${'a'.repeat(43)}`);
        await look('pairing', reject);
        // Both ends have to be on the screen at once: the note starts below the top edge, and the
        // last answer ends above 592, which is the height of 640 less 48.
        const [first, last] = [
            await phone.text(acceptOnlyYourOwn).boundingBox(),
            await phone.text(reject).boundingBox(),
        ];
        expect(first!.y).toBeGreaterThan(0);
        expect(last!.y + last!.height).toBeLessThan(LOW.height - 48);
    },
);

it("a choice wins over the device's language after the restart, until it is taken back", async () => {
    const { page, choice, answer, text } = await forThisTest(openSignedIn('/settings/language', { locale: 'zh-TW' }));
    // Reads the setting on the computer's side, so it shows what has reached the account and not
    // just what the phone displays.
    const chosen = async () => (await readSettings(local.computer)).preferredLanguage;
    await text('目前語言').waitFor();

    await choice('日本語').click();
    // The confirmation still speaks the old language, because the new one comes only with the
    // restart. So the button is Chinese here and "OK" when the choice is taken back from Japanese.
    await answer('確定');
    await text('セッション').first().waitFor();
    await expect.poll(chosen).toBe('ja');
    await page.goto(`${app.url}/settings/language`);
    await text('現在の言語').waitFor();

    await choice('自動').click();
    await answer('OK');
    await text('會話').first().waitFor();
    // Taking the choice back stores null and not the device's present language, so the app goes on
    // following the device.
    await expect.poll(chosen).toBeNull();

    await page.goto(`${app.url}/settings/language`);
    await text('目前語言').waitFor();
    // The restart cut off the relay's answer. So the phone sends its choice once more, which would win over a newer one.
    await page.waitForFunction(() => !localStorage.getItem('account/pending-settings')?.includes('preferredLanguage'));
    await local.command('setting preferredLanguage ja');
    // A choice that arrives from elsewhere is ticked but does not restart the app: the
    // confirmation below is still the Chinese one. Choosing the ticked entry has to work all the
    // same and bring in Japanese.
    await expect.poll(() => choice('日本語').getAttribute('aria-checked')).toBe('true');
    await choice('日本語').click();
    await answer('確定');
    await text('セッション').first().waitFor();
});
