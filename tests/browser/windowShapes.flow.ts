/*
 * Resizes the window of one signed-in page and checks that nothing the person had set up is lost:
 * the scroll position and folding of the home, the closed state of a menu, the answers in a form.
 * The tests share this page and its computer, so each sets the window size it needs before it
 * looks. After a resize they wait for an element that belongs to the new shape, because the layout
 * changes some time after the call returns.
 */
import { afterAll, expect, it } from 'vitest';
import { PHONE } from './support/phone';
import { onSessionScreen } from './support/sessionScreen';
import { openStage } from './support/stage';

const SIDEWAYS = { width: 915, height: 412 };
const HALF = { width: 412, height: 430 };
const SPLIT_TABLET = { width: 740, height: 800 };
const UPRIGHT_TABLET = { width: 800, height: 1280 };

const { local, openSignedIn } = await openStage({ seed: 33 });
// Fills the list, so that it is longer than the window and has a position to lose.
await local.command('sessions 40');
const screen = onSessionScreen(await openSignedIn());
const { page, button, text, pictures } = screen;
afterAll(() => screen.close());

it('the home is as it was left when the phone has been turned there and back', async () => {
    const turnThereAndBack = async () => {
        await page.setViewportSize(SIDEWAYS);
        await button('Zen mode').waitFor();
        await page.setViewportSize(PHONE);
        await button('Filter').waitFor();
    };
    const row = text(/\(12\)$/);
    // Gives the row's rounded distance from the top of the window, or NaN while the row is not on
    // the page. NaN is neither greater nor less than 600, so the polls below go on until the row
    // is really there.
    const place = async () => ((await row.count()) ? Math.round((await row.boundingBox())!.y) : Number.NaN);
    const computer = button("Ada's laptop");
    await computer.waitFor();
    // Scrolls by setting scrollTop on the nearest ancestor that scrolls. The climb starts from the
    // computer or the row, whichever is found, so one of them is enough.
    const scrollTo = (top: number) =>
        computer
            .or(row)
            .first()
            .evaluate((view, to) => {
                let list = view.parentElement!;
                while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
                list.scrollTop = to;
            }, top);
    await expect.poll(place).toBeGreaterThan(600);
    await scrollTo(417);
    await expect.poll(place).toBeLessThan(600);
    // Read only after the poll has seen a number below 600, so NaN cannot become the value to
    // compare with.
    const before = await place();
    await turnThereAndBack();
    await expect.poll(place).toBe(before);
    // The place is also kept while a session covers the list.
    await row.click();
    await screen.field.waitFor();
    await page.setViewportSize(SIDEWAYS);
    await button('Zen mode').waitFor();
    await page.setViewportSize(PHONE);
    // The sideways layout has to be gone before Back is pressed, or the press could meet the old
    // shape.
    await button('Zen mode').waitFor({ state: 'detached' });
    await button('Back').click();
    await expect.poll(place).toBe(before);

    await scrollTo(0);
    await computer.click();
    await turnThereAndBack();
    // The click above folded the computer's group, and turning must not unfold it. The next click
    // opens it again for the picture.
    await expect.poll(() => computer.getAttribute('aria-expanded')).toBe('false');
    await computer.click();

    await page.setViewportSize(UPRIGHT_TABLET);
    await button('Zen mode').waitFor();
    await pictures('shapes-sidebar');
});

it('a wide composer says what its agent may do, and a turn closes the menu for good', async () => {
    const session = await local.computer.startSession({ metadata: { permissionMode: 'bypassPermissions' } });
    await page.setViewportSize(SPLIT_TABLET);
    await screen.show(session);
    const modes = button(/PERMISSION MODE/);
    await expect.poll(() => modes.textContent()).toMatch(/Yolo · /);
    await pictures('shapes-modes');
    await modes.click();
    const menu = page.getByRole('radiogroup').first();
    await menu.waitFor();
    await page.setViewportSize(PHONE);
    await menu.waitFor({ state: 'detached' });
    await page.setViewportSize(SPLIT_TABLET);
    await modes.waitFor();
    // Counted once and without waiting, after the wide composer is back: a menu that reopened with
    // it would be found here.
    expect(await menu.count()).toBe(0);
});

it('a half-filled form stays as it is in every shape of the window', async () => {
    await local.computer.startSession();
    await local.command('question mixed');
    await page.setViewportSize(PHONE);
    await screen.show(await local.computer.session());
    await text('2 more questions').click();
    const chosen = page.getByRole('checkbox', { name: /Postgres/ });
    const own = page.getByRole('textbox', { name: 'Your own answer' }).first();
    await chosen.click();
    await own.fill('Refunds');
    for (const shape of [SIDEWAYS, HALF, SPLIT_TABLET, PHONE]) {
        await page.setViewportSize(shape);
        // A trial click does the checks for a visible, enabled and uncovered button but does not
        // press it, so the form stays open for the next shape.
        await button('Send answer').click({ trial: true });
        expect([await chosen.isChecked(), await own.inputValue()]).toEqual([true, 'Refunds']);
    }
    // Above the keyboard of a phone on its side, the typed words can still be seen.
    await page.setViewportSize(SIDEWAYS);
    await screen.play('showKeyboard', 200);
    await own.press('End');
    await own.press('!');
    // Asks which element lies 20 pixels in from the field's left edge, at 4 and at 24 pixels below
    // its top. Both must be the field itself, so a field that is covered or scrolled out of the
    // window there does not count as seen.
    const isSeen = () =>
        own.evaluate((field) => {
            const { left, top } = field.getBoundingClientRect();
            return [4, 24].every((depth) => document.elementFromPoint(left + 20, top + depth) === field);
        });
    await expect.poll(isSeen).toBe(true);
    await screen.play('hideKeyboard');
    await page.setViewportSize(PHONE);
    expect(screen.errors).toEqual([]);
});
