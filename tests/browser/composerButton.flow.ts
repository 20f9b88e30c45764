/*
 * Drives the composer's button on the gallery page through taps, holds, slides and keys, and reads
 * the outcome from the gallery's event log, the page's error list and the fields. The first four
 * tests share one page, so the log and the errors grow from test to test and the checks count on
 * that order. The last test opens a page of its own, because it changes what the browser can do
 * before the app loads.
 */
import { afterAll, expect, it } from 'vitest';
import { takeBackWord } from './support/inputMethod';
import { openPhone } from './support/phone';
import { onSessionScreen } from './support/sessionScreen';
import { openAppAlone } from './support/stage';
import { holdMicrophone } from './support/talk';

const app = await openAppAlone();
const screen = onSessionScreen(await openPhone(`${app.url}/gallery?section=Composer`));
const { page, button, errors, picture, close } = screen;
afterAll(close);

const expectEvents = (last: RegExp) => expect.poll(() => page.getByRole('log').textContent()).toMatch(last);

/** Whether any view is pushed sideways while something happens. */
async function shakes(happen: () => Promise<void>): Promise<void> {
    // The handle keeps the state object inside the page, where the observer goes on writing to it.
    // A plain `evaluate` would return a copy that stays false.
    const seen = await page.evaluateHandle(() => {
        const state = { isShaken: false };
        const moved = ({ target }: MutationRecord) =>
            /translateX\(-?[1-3]/.test((target as HTMLElement).style.transform);
        new MutationObserver((changes) => {
            // Once true it stays true, so a view that is back in its place before anybody asks
            // still counts.
            state.isShaken ||= changes.some(moved);
        }).observe(document.body, { subtree: true, attributeFilter: ['style'] });
        return state;
    });
    await happen();
    await page.waitForFunction(({ isShaken }) => isShaken, seen);
}

it('records while it is held, and takes the recording back after a slide upward', async () => {
    await button('Hold to talk').tap();
    // The two events may come in either order, but the whole log must match, so a short tap may
    // not record.
    await expectEvents(/^(hint release|release hint)$/);
    await picture('composer-states');

    const hold = async (...slides: number[]) => {
        const finger = await holdMicrophone(screen);
        await expectEvents(/record$/);
        for (const up of slides) await finger.slide(up);
        await finger.lift();
    };
    // The place where the finger is lifted decides, not the farthest one: 61 cancels, while 120
    // followed by 60 releases. The limit therefore lies between 60 and 61.
    await hold(30, 61);
    await expectEvents(/record cancel$/);
    await hold(30, 120, 60);
    await expectEvents(/cancel record release$/);
});

it('shakes and keeps the text when it may not send', async () => {
    await shakes(() => button('Send').first().tap());
    expect([await page.getByPlaceholder('Blocked').inputValue(), await page.getByRole('log').textContent()]).toEqual([
        'Not now',
        expect.not.stringContaining('sent'),
    ]);
});

it('shakes and offers to stop again when stopping fails, also by Escape', async () => {
    const failures = () => errors.filter((line) => line.startsWith('Abort RPC call failed:')).length;
    await shakes(() => button('Stop').tap());
    await button('Stop').waitFor();
    const field = page.getByPlaceholder('Cannot be stopped');
    await field.focus();
    // Neither way of taking back a word may count as a wish to stop: one failure is on record
    // before and after, and the plain Escape below makes it two.
    for (const isSafari of [false, true]) await takeBackWord(screen, isSafari);
    await button('Stop').waitFor();
    expect(failures()).toBe(1);
    await field.press('Escape');
    await expect.poll(failures).toBe(2);
});

it('turns wide above 700 points, with the text and the focus where they were', async () => {
    const field = page.getByPlaceholder('Talk');
    await page.setViewportSize({ width: 700, height: 900 });
    await button('Hold to talk').waitFor();
    await field.fill('Half a thought');
    await page.setViewportSize({ width: 701, height: 900 });
    await button('Codex').waitFor();
    // These keys go to whatever has the focus. The mark ends up behind the text only if focus and
    // caret outlived the change at 701.
    await page.keyboard.type('!');
    expect(await field.inputValue()).toBe('Half a thought!');
    await picture('composer-states-wide');
});

it('an older browser that loads no typefaces shows the app, and all lines of a text', async () => {
    const other = onSessionScreen(await openPhone(`${app.url}/gallery?section=Composer`));
    await other.context.route(/\.ttf/, (route) => route.abort());
    await other.context.addInitScript(() => {
        CSS.supports = () => false;
        document.addEventListener('DOMContentLoaded', () => {
            const style = document.createElement('style');
            // The answer of `CSS.supports` changes nothing in how the browser lays out, so the
            // property itself is switched off too.
            style.textContent = 'textarea { field-sizing: fixed !important }';
            document.head.append(style);
        });
    });
    // The blocked typefaces and the script take effect from the next load on.
    await other.page.reload();
    const field = other.page.getByPlaceholder('Talk');
    const height = () => field.evaluate((box) => box.clientHeight);
    await field.waitFor();
    const low = await height();
    await field.fill('1\n2\n3\n4');
    // A line is 22 pixels high: four lines add 66 to the height of one, and going back to two must
    // leave 22.
    expect(await height()).toBe(low + 3 * 22);
    await field.fill('1\n2');
    expect(await height()).toBe(low + 22);
    const loaded = () =>
        other.page.evaluate(() => Array.from(document.fonts, ({ family, status }) => status === 'loaded' && family));
    // Without a stand-in the browser would take its own typeface, which has serifs.
    await expect.poll(loaded).toContain('IBMPlexSans-Regular');
    await other.close();
});
