/*
 * Drives the gallery through Playwright, which shows one section of the app's controls per URL,
 * and checks dialogs, themes, the header, a menu, a switch and a fade by what the page shows and
 * measures. One app, opened before the tests, serves them all; each test opens its own phone on a
 * section and closes it as its last step. Within a test the steps build on each other: an answer,
 * a chosen theme or a viewport size stays in force for what follows, so they can't be reordered
 * freely.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { press } from './support/controls';
import { takeBackWord } from './support/inputMethod';
import { openPhone } from './support/phone';
import { openAppAlone } from './support/stage';

const app = await openAppAlone();

const openSection = (section: string, options?: Parameters<typeof openPhone>[1]) =>
    openPhone(`${app.url}/gallery?section=${section}`, options);

/**
 * The point lies 800 px down, so it only hits the page while the phone still has its tall first
 * size. After the viewport shrinks to 360, a tap beside something needs a point of its own.
 */
const beside = (page: Page) => page.mouse.click(20, 800);

it('asks, and takes an answer only from where it may come', async () => {
    const phone = await openSection('Dialogs');
    const { page, errors, picture, close } = phone;
    const dialog = page.getByRole('alertdialog');
    // Texts are printed in quotation marks and other values without, so "null" as a typed text
    // would differ from a cancelled prompt. The marks also keep the blanks around a text from
    // being trimmed when getByText compares.
    const answered = (answer: string) => page.getByText(`Answer: ${answer}`, { exact: true }).waitFor();

    // Neither a tap beside the dialog nor Escape answers a question with no.
    await press(page, 'Confirm');
    await dialog.waitFor();
    await beside(page);
    await page.keyboard.press('Escape');
    // Gives a dialog that wrongly took the tap or the key time to go away. The OK below would then
    // find nothing to press.
    await page.waitForTimeout(300);
    await press(page, 'OK');
    await answered('true');

    // The dialog returns a text as it was typed, from the first key on.
    await press(page, 'Prompt');
    await dialog.waitFor();
    // Nothing focuses the field first: the keys go to whatever has the focus, so the first blank
    // arrives only if the prompt has taken it by itself.
    await page.keyboard.type(' My session ');
    // Escape that takes back a half-written word leaves the dialog open.
    for (const isSafari of [false, true]) await takeBackWord(phone, isSafari);
    await page.keyboard.press('Enter');
    await answered('" My session "');
    await press(page, 'Prompt');
    await dialog.waitFor();
    await beside(page);
    await dialog.waitFor();
    // Unlike the question above, a prompt does take Escape for a cancel, and its answer is then
    // null rather than an empty text.
    await page.keyboard.press('Escape');
    await answered('null');

    // A question that was covered by another one comes back as it was asked.
    await press(page, 'Two prompts');
    // A locator looks anew at each use. Once the second prompt is answered, this one finds the
    // field of the first, and later that of the prompt on the low screen.
    const field = page.getByRole('textbox');
    await page.getByRole('textbox', { name: 'Second' }).fill('changed');
    await press(page, 'OK');
    await answered('"changed"');
    expect(await field.inputValue()).toBe('first');
    await press(page, 'Cancel');

    // A menu keeps all its entries, and on a low screen the last one can be reached.
    await page.setViewportSize({ width: 640, height: 360 });
    await press(page, 'Action menu');
    // Seven counts Cancel as well. The click that follows has to scroll to it in a viewport 360 px
    // high, and fails if it can't be brought into reach.
    expect(await dialog.getByRole('button').count()).toBe(7);
    await dialog.getByRole('button', { name: 'Cancel' }).click();
    await answered('"Cancel"');

    // A keyboard leaves this much of a phone on its side: the message gives way, the field and its buttons stay whole.
    await page.setViewportSize({ width: 640, height: 136 });
    // The exact name is needed, because a loose match would also find "Two prompts".
    await page.getByRole('button', { name: 'Prompt', exact: true }).press('Enter');
    const card = async () => (await dialog.boundingBox())!;
    const typed = async () => (await field.boundingBox())!;
    // Polls until the field's top is no higher than the card's. The lines below then check the
    // rest of the stack: the field ends above OK, and OK ends within the 136 px that are left.
    await expect.poll(async () => (await typed()).y - (await card()).y).toBeGreaterThanOrEqual(0);
    const buttons = (await dialog.getByRole('button', { name: 'OK' }).boundingBox())!;
    expect((await typed()).y + (await typed()).height).toBeLessThanOrEqual(buttons.y);
    expect(buttons.y + buttons.height).toBeLessThanOrEqual(136);
    await picture('prompt-above-keyboard');
    await press(page, 'Cancel');
    // Must come before the next tap beside, which is aimed at a height of 340 and would miss a
    // screen of 136.
    await page.setViewportSize({ width: 640, height: 360 });

    await press(page, 'Own component');
    await page.getByText('A component of the caller').waitFor();
    await page.mouse.click(20, 340);
    await page.getByText('A component of the caller').waitFor({ state: 'detached' });
    expect(errors).toEqual([]);
    await close();
});

it('tells a failure in the words that were meant for the person', async () => {
    const { page, close } = await openSection('Dialogs');
    await press(page, 'Refused');
    // A long reason has to wrap inside the card. If it were laid out on one line, its box would be
    // wider than the card's.
    const reason = (await page.getByText(/^No such file: a_name/).boundingBox())!;
    const card = (await page.getByRole('alertdialog').boundingBox())!;
    expect(reason.width).toBeLessThan(card.width);
    await press(page, 'OK');
    await press(page, 'Broken');
    await page.getByText('An unknown error occurred').waitFor();
    await close();
});

it('follows the system or the person in what it looks like', async () => {
    const { page, close } = await openSection('Controls', { theme: 'dark' });
    // Returns a pair: the background of the label "Large", then that of the root. The two are
    // always opposite once a scheme is settled, as in the pairs below.
    const colours = () =>
        page.evaluate(() => {
            const label = [...document.querySelectorAll('[role=button] div')].find(
                (view) => view.textContent === 'Large',
            );
            const root = document.documentElement;
            return [getComputedStyle(label as Element).backgroundColor, getComputedStyle(root).backgroundColor];
        });
    const [light, dark] = [
        ['rgb(0, 0, 0)', 'rgb(245, 245, 245)'],
        ['rgb(245, 245, 245)', 'rgb(0, 0, 0)'],
    ];
    // The button carries the current preference and moves on to the next when pressed: adaptive,
    // light, dark and adaptive again. The argument is therefore what is set before the press, not
    // what is chosen by it.
    const chooseNext = (preference: string) => press(page, `Theme: ${preference}`);
    await page.getByText('Theme: adaptive').waitFor();
    expect(await colours()).toEqual(dark);

    // The system becomes light while the app follows it. The root gets a colour only if a scheme is chosen.
    await page.emulateMedia({ colorScheme: 'light' });
    // Both values are rgb(0, 0, 0): the label has already turned black for the light scheme, while
    // the root still has the black of the dark start.
    await expect.poll(colours).toEqual([light?.[0], dark?.[1]]);
    await chooseNext('adaptive');
    expect(await colours()).toEqual(light);
    await chooseNext('light');
    expect(await colours()).toEqual(dark);
    await chooseNext('dark');
    // The step after dark is adaptive again, so the light of the system shows through.
    expect(await colours()).toEqual(light);

    // Chooses the scheme in which the app started, after the system has changed to the other one.
    await chooseNext('adaptive');
    await page.emulateMedia({ colorScheme: 'dark' });
    await chooseNext('light');
    expect(await colours()).toEqual(dark);
    await close();
});

it('fits the header to how the phone is held', async () => {
    const { page, close } = await openSection('Header', { size: { width: 360, height: 640 } });
    const back = page.getByRole('button', { name: 'Back' });
    const heightOfHeader = () =>
        page
            .getByText('Session info')
            .locator('xpath=../..')
            .evaluate((row) => row.clientHeight);
    await back.first().waitFor();
    expect(await heightOfHeader()).toBe(64);
    await page.setViewportSize({ width: 640, height: 360 });
    await expect.poll(heightOfHeader).toBe(48);
    // Wide enough for the tall header again although the phone lies on its side, and at this size
    // there is no Back button at all.
    await page.setViewportSize({ width: 915, height: 412 });
    await expect.poll(heightOfHeader).toBe(64);
    expect(await back.count()).toBe(0);
    await close();
});

it('opens the menu of options with the keyboard too', async () => {
    const { page, close } = await openSection('Controls');
    const trigger = page.getByRole('button', { name: 'Display options' });
    await trigger.focus();
    await page.keyboard.press('Enter');
    await page.getByRole('menuitem', { name: 'Grouping: ✓ By project' }).waitFor();
    // One step down from where the keyboard opened the menu leads to "None", which the menu shows
    // as ticked when it is opened again.
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await page.getByRole('menu').waitFor({ state: 'detached' });
    await trigger.click();
    await page.getByRole('menuitem', { name: 'Grouping: ✓ None' }).waitFor();
    // Gives -1 when the focus is on no entry, so the numbers expected below also prove that the
    // focus is inside the menu. Up goes to the last entry, and Down from there wraps round to 0.
    const focused = () => page.getByRole('menuitem').evaluateAll((all) => all.indexOf(document.activeElement as never));
    await page.keyboard.press('ArrowUp');
    expect(await focused()).toBe((await page.getByRole('menuitem').count()) - 1);
    await page.keyboard.press('ArrowDown');
    expect(await focused()).toBe(0);
    await page.keyboard.press('Escape');
    await page.getByRole('menu').waitFor({ state: 'detached' });
    await close();
});

it('changes a switch once, also by a thumb that misses it a little', async () => {
    const { page, close } = await openSection('Controls');
    const control = page.getByRole('switch', { name: 'On', exact: true });
    await control.click();
    // The counter runs through the whole test. Click, Space and the near miss have to bring it to
    // 1, 2 and 3, so a press that counts twice would overshoot.
    await page.getByText('Changed 1 times').waitFor();
    await control.press('Space');
    await page.getByText('Changed 2 times').waitFor();
    const box = await control.boundingBox();
    // 8 px above the upper edge of the switch, so the press counts only if the area that takes
    // touches is larger than the box.
    await page.mouse.click((box?.x ?? 0) + 10, (box?.y ?? 0) - 8);
    await page.getByText('Changed 3 times').waitFor();
    await close();
});

it('shows what has hardly begun to fade as it is to come back', async () => {
    const { page, close } = await openSection('Overlays');
    // Both clicks run in one call in the page. Two clicks sent from here would have a round trip
    // between them, in which the fade could get under way.
    await page.getByRole('button', { name: 'Fade', exact: true }).evaluate(async (button: HTMLElement) => {
        button.click();
        // Lets React draw before the second click, while the browser has not drawn yet.
        await Promise.resolve();
        button.click();
    });
    const faded = page.getByText('Fades, and keeps its place').locator('..');
    // Leaves time for a fade that was not called off to become visible in the opacity.
    await page.waitForTimeout(400);
    expect(await faded.evaluate((view) => getComputedStyle(view).opacity)).toBe('1');
    await close();
});
