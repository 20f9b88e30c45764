/*
 * Checks the gallery's text fields, rows and status labels by what the browser itself reports:
 * values, the clipboard, box sizes, computed styles and what is read out. One app serves all
 * tests, and each opens a phone on the section it needs. System settings such as the colour scheme
 * are changed while the page stays open, so the controls have to react without a reload.
 */
import { expect, it } from 'vitest';
import { openPhone } from './support/phone';
import { openAppAlone } from './support/stage';

const app = await openAppAlone();

/**
 * Section names such as "Text fields" contain a blank, so they have to be encoded for the URL.
 */
const open = (section: string) => openPhone(`${app.url}/gallery?section=${encodeURIComponent(section)}`);

it('keeps the text, the caret and the owner of a field in step', async () => {
    const phone = await open('Text fields');
    const { keyboard } = phone.page;
    const field = phone.page.getByPlaceholder('Message');
    await field.click();
    await keyboard.type('Hello there');
    await keyboard.press('ArrowLeft');
    // "Hello there" has 11 characters, so the caret stands at 11 after typing and at 10 after one
    // step to the left.
    await phone.page.getByText('11 letters, caret at 10').waitFor();

    // The field's owner handles Enter, so the text stays as it is.
    await keyboard.press('Enter');
    await phone.page.getByText('Sent: Hello there').waitFor();
    expect(await field.inputValue()).toBe('Hello there');

    await phone.page.getByText('Fill').click();
    await keyboard.type('!');
    // The mark lands after the fifth letter and not at the end, so filling the field has also
    // placed the caret and left the focus there.
    expect(await field.inputValue()).toBe('Hello! world');

    // Nine breaks make ten lines. Their content is 220 px high, but the field stops growing at 120
    // and scrolls the rest.
    for (let line = 0; line < 9; line++) await keyboard.press('Shift+Enter');
    expect(await field.evaluate((element) => [element.clientHeight, element.scrollHeight])).toEqual([120, 220]);

    const owned = phone.page.getByText('The owner keeps this text');
    // The owner ignores the change, so the field has to return to the owner's text instead of
    // showing what was typed.
    await owned.fill('gone');
    expect(await owned.inputValue()).toBe('The owner keeps this text, whatever is typed');
    expect(phone.errors).toEqual([]);
    await phone.close();
});

it('copies the text of a row on which a finger rests', async () => {
    const phone = await open('Rows');
    await phone.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    const copied = phone.page.getByText('Hold to copy copied to clipboard');
    const row = phone.page.getByRole('button', { name: 'Hold to copy' });

    // Lifts the finger after 300 ms and looks 400 ms later. That is 700 ms after the touch, as
    // long as the hold that copies below, so a timer that outlived the lifting would show here.
    await row.click({ delay: 300 });
    await phone.page.waitForTimeout(400);
    expect(await copied.count()).toBe(0);

    await row.click({ delay: 700 });
    await copied.waitFor();
    expect(await phone.page.evaluate(() => navigator.clipboard.readText())).toBe('k3z-01');
    expect(phone.errors).toEqual([]);

    // Clears the first message away, so that the second hold reaches the row.
    await phone.page.getByRole('button', { name: 'OK' }).click();
    await phone.page.evaluate(() => {
        // Replaced only now, after the successful copy and the check of the errors, because the
        // rejection is wanted from here on.
        navigator.clipboard.writeText = () => Promise.reject(new Error('refused'));
    });
    await row.click({ delay: 700 });
    await phone.page.getByText('Failed to copy text to clipboard').waitFor();
    await phone.close();
});

it('keeps the title of a row in sight beside a long detail', async () => {
    const phone = await open('Rows');
    const title = phone.page.getByText('A long detail');
    await title.waitFor();
    // A height of 24 and an overflow of 0: the title is neither wrapped nor cut off, however long
    // the detail beside it is.
    expect(await title.evaluate((text) => [text.clientHeight, text.scrollWidth - text.clientWidth])).toEqual([24, 0]);
    await phone.close();
});

it('shows a light on a label that is read out, until the system asks for less motion', async () => {
    const phone = await open('Status');
    // Counts the elements whose background is clipped to their letters, which is how the light can
    // run through a text. Nothing else on the page may use that, or the number 3 would be off.
    const lights = () =>
        phone.page.evaluate(
            () =>
                [...document.querySelectorAll('*')].filter((one) => getComputedStyle(one).backgroundClip === 'text')
                    .length,
        );
    await phone.page.getByText('Rename the settings').first().waitFor();
    await expect.poll(lights).toBe(3);
    // The effect must not cost the label its place in the accessibility tree.
    expect(await phone.page.locator('body').ariaSnapshot()).toContain('Rename the settings');
    await phone.page.emulateMedia({ reducedMotion: 'reduce' });
    await expect.poll(lights).toBe(0);
    await phone.close();
});

it('redraws a view in the colours of a new theme, also where one style overrides another', async () => {
    const phone = await open('Rows');
    const color = () => phone.page.getByText('Log out').evaluate((element) => getComputedStyle(element).color);
    // Waits for the light colour first, so that the change below is seen to start from it.
    await expect.poll(color).toBe('rgb(244, 67, 54)');
    await phone.page.emulateMedia({ colorScheme: 'dark' });
    await expect.poll(color).toBe('rgb(244, 143, 177)');
    await phone.close();
});
