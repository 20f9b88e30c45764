/*
 * Measures where things stand on the session screen: the order of header, newest line and
 * composer, the header's colour, the notices and the marking of text. Sizes, system bars and the
 * keyboard are changed while the page is open, and positions are polled until the layout has
 * settled. Each test opens its own screen and closes it, but the session is shared. The last test
 * adds messages to it, so it has to run after those that take "The last word." for the newest
 * line.
 */
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { PHONE, TABLET } from './support/phone';
import { findUnnamed } from './support/screenReader';
import { openSession } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage({ seed: 14 });
const { computer, command } = stage.local;
/**
 * The scene fills this session with a turn, and the message played after it becomes the newest
 * line that the first two tests look for.
 */
const session = await computer.startSession({ title: 'Fix the login test' });
await command('turn');
await session.play((turn) => turn.say('The last word.'));

const SIDEWAYS = { width: 740, height: 360 };
const BARS = { top: 24, bottom: 24 };
const KEYBOARD = 320;

/**
 * Rounded to whole pixels. The view must be visible, since an invisible one has no box.
 */
async function edges(view: Locator) {
    const { y, height } = (await view.boundingBox())!;
    return { top: Math.round(y), bottom: Math.round(y + height) };
}

it.each(['light', 'dark'] as const)('keeps the newest line and the composer in sight, in %s', async (theme) => {
    const screen = await openSession(stage, session, { theme });
    const { page, field, button, text, play } = screen;
    const newest = text('The last word.');
    const send = button(/^(Send|Hold to talk)$/);
    /**
     * From top to bottom: the header, the newest line, the composer, and whatever covers the lower edge of the screen.
     */
    const standInOrder = (floor: number) =>
        expect
            .poll(async () => {
                const views = [page.getByRole('heading', { name: 'Fix the login test' }), newest, field, send];
                const found = (await Promise.all(views.map(edges))).flatMap(({ top, bottom }) => [top, bottom]);
                const all = [BARS.top, ...found, floor];
                // An edge may overlap the one before it by 2 pixels. After a bottom edge at 602 a
                // top edge at 600 passes, one at 599 does not.
                return all.every((edge, index) => index === 0 || edge >= all[index - 1]! - 2) || all;
            })
            .toBe(true);

    await play('setSafeArea', BARS);
    // The branch and its line counts arrive later than the rest, so the layout is measured once
    // they are there.
    await button(/^Fix the login test\s*main\s*\+\d+\s*-\d+$/).waitFor();
    await standInOrder(PHONE.height - BARS.bottom);
    expect(await findUnnamed(page)).toEqual([]);
    await screen.picture(`session-upright-${theme}`);

    const { bottom } = await edges(field);
    await field.fill('Write the stand-in');
    await play('showKeyboard', KEYBOARD);
    await standInOrder(PHONE.height - KEYBOARD);
    // The keyboard covers the lower system bar, so the composer gives up that margin and rises by
    // 320 - 24 = 296 pixels.
    expect((await edges(field)).bottom).toBe(bottom - KEYBOARD + BARS.bottom);
    await screen.picture(`session-keyboard-${theme}`);
    await play('hideKeyboard');

    await page.setViewportSize(SIDEWAYS);
    await standInOrder(SIDEWAYS.height - BARS.bottom);
    // Turning the phone lays the screen out anew, and the unsent words must survive it.
    expect(await field.inputValue()).toBe('Write the stand-in');
    await screen.picture(`session-sideways-${theme}`);

    await page.setViewportSize(TABLET);
    await button('Details').waitFor({ state: 'detached' });
    await standInOrder(TABLET.height - BARS.bottom);
    expect(await field.inputValue()).toBe('Write the stand-in');
    await screen.picture(`session-tablet-${theme}`);
    await play('showKeyboard', KEYBOARD);
    await standInOrder(TABLET.height - KEYBOARD);

    // Without the Details button the title is the way to the session's details on a tablet.
    await page.getByRole('heading', { name: 'Fix the login test' }).click();
    await page.waitForURL('**/info');
    expect(screen.errors).toEqual([]);
    await screen.close();
});

it('raises the header only while the transcript lies under it, also after the phone was turned', async () => {
    // Tall enough for the whole transcript to fit, so that none of it lies under the header at
    // first.
    const tall = { width: PHONE.width, height: 3000 };
    const { page, text, close } = await openSession(stage, session, { size: tall });
    const barColour = () =>
        page.getByRole('heading', { name: 'Fix the login test' }).evaluate((title) => {
            let view: Element = title;
            // The title itself is transparent. The loop climbs to the nearest ancestor that paints
            // a background, which is the colour one sees behind it.
            while (getComputedStyle(view).backgroundColor === 'rgba(0, 0, 0, 0)') view = view.parentElement!;
            return getComputedStyle(view).backgroundColor;
        });
    await text('The last word.').waitFor();
    const atRest = await barColour();

    await page.setViewportSize({ width: PHONE.width, height: 420 });
    // At a height of 420 the transcript no longer fits and runs under the header, which must then
    // look different from its resting state.
    await expect.poll(barColour).not.toBe(atRest);
    await page.setViewportSize(SIDEWAYS);
    await expect.poll(barColour).toBe(atRest);
    // Between the two sizes the list is never too long for the screen, so it has nothing to tell the header.
    await page.setViewportSize({ width: TABLET.width, height: tall.height });
    await page.setViewportSize(tall);
    await page.getByRole('button', { name: /^MODEL/ }).click();
    await expect.poll(barColour).toBe(atRest);
    await close();
});

it('fades the notices while one reads further up, on an upright phone only', async () => {
    await command('history 200');
    const long = await computer.session();
    // The old version brings up one notice and the dead agent the other, so both compete with the
    // transcript for room.
    await long.record.updateMetadata((metadata) => Object.assign(metadata, { version: '0.9.9' }));
    for (const line of ['task done', 'result-voice']) await command(line);
    long.die();
    const screen = await openSession(stage, long);
    const { page, button, text } = screen;
    const resume = button('Resume Session');
    // The wheel turns whatever lies under the mouse, so the pointer is moved there first: 200 is
    // inside the phone's transcript, 800 is beside the tablet's sidebar.
    const scroll = async (x: number, by: number) => {
        await page.mouse.move(x, 300);
        await page.mouse.wheel(0, by);
    };
    await resume.waitFor();
    await button('CLI Update Required').click({ trial: true });
    await screen.picture('session-inactive');
    await page.setViewportSize(SIDEWAYS);
    // The room left for reading: from the lower edge of the Details button down to the higher of
    // the two inactive notices. Sideways it must be at least 100 pixels.
    const transcriptHeight = async () => {
        const notice = await Promise.all([text('This session is inactive.'), resume].map(edges));
        return Math.min(...notice.map(({ top }) => top)) - (await edges(button('Details'))).bottom;
    };
    await expect.poll(transcriptHeight).toBeGreaterThanOrEqual(100);
    await page.setViewportSize(PHONE);

    // Scrolling is part of the poll, so it is repeated until the list has moved far enough for the
    // notice to go.
    await expect.poll(() => scroll(200, -500).then(() => resume.count())).toBe(0);
    // The round button takes the place of the bars, and all of it can be touched.
    await expect.poll(() => scroll(200, -500).then(() => button('Scroll to the newest message').count())).toBe(1);
    // A trial click at a point near the button's lower edge fails if something else covers it
    // there.
    await button('Scroll to the newest message').click({ trial: true, position: { x: 22, y: 42 }, timeout: 15_000 });
    await screen.picture('session-reading');
    await expect.poll(() => scroll(200, 5000).then(() => resume.count())).toBe(1);

    await page.setViewportSize(TABLET);
    await expect.poll(() => scroll(800, -500).then(() => button('Scroll to the newest message').count())).toBe(1);
    // On a tablet the notice stays usable although the transcript is scrolled up.
    await resume.click({ trial: true });
    await screen.close();
});

it('what a mouse marks ends with its message, and a marking that ends elsewhere presses nothing there', async () => {
    const other = await computer.startSession({ title: 'Beside it' });
    await session.play((turn) => turn.say('1. Zero.\n2. And a half.'));
    await session.play((turn) => turn.say('One, two and three.'));
    await session.play((turn) => turn.say('Four, five and six.'));
    const { page, text, close, field } = await openSession(stage, session, { size: TABLET });
    const marked = () => page.evaluate(() => String(getSelection()).trim());
    // Drags from a point on the line, where 0 is its left end and 1 its right, to the given place
    // and returns the marked text. A y of 0 stands for the height of the line itself.
    const mark = async (line: Locator, part: number, to: { x: number; y: number }) => {
        const { x, y, width, height } = (await line.boundingBox())!;
        const middle = y + height / 2;
        await page.mouse.move(x + width * part, middle);
        await page.mouse.down();
        // The intermediate steps make the page see a drag and not a single jump.
        await page.mouse.move(to.x, to.y || middle, { steps: 4 });
        await page.mouse.up();
        return marked();
    };
    const [upper, lower] = [text('One, two and three.'), text('Four, five and six.')];
    const placeOf = async (view: Locator) => (await view.boundingBox())!;
    const { x, width } = await placeOf(upper);
    // The drag ends in the next message, yet the marking stops at the end of the one it began in.
    // The next line checks the same thing upwards.
    expect(await mark(upper, 0, await placeOf(lower))).toBe('One, two and three.');
    expect(await mark(lower, 1, await placeOf(upper))).toBe('Four, five and six.');
    // Starts on the number of a list item: the item's words are marked, the number is not.
    expect(await mark(text('2.'), 0.5, await placeOf(upper))).toBe('And a half.');
    expect(await mark(upper, 0, await placeOf(field))).toBe('One, two and three.');
    await upper.click({ clickCount: 3, position: { x: 30, y: 8 } });
    expect(await marked()).toBe('One, two and three.');

    // Marked text that is dragged away stays marked, and the keys still mark on.
    await upper.dblclick({ position: { x: 10, y: 8 } });
    await page.mouse.down();
    await page.mouse.move(x + width, 100);
    await page.mouse.up();
    // The double click marked "One". After the drag, one more character is added by key, which
    // gives "One," and shows that the marking has kept its anchor.
    await page.keyboard.press('Shift+ArrowRight');
    expect(await marked()).toBe('One,');

    const beside = page.getByRole('button', { name: /Beside it/ });
    const row = await placeOf(beside);
    expect(await mark(lower, 1, { x: row.x + row.width - 4, y: 0 })).toBe('Four, five and six.');
    await page.mouse.move(x + width, 10);
    // The button is released on the row of another session, which must neither open it nor change
    // what is marked.
    expect(await mark(lower, 1, { x: row.x + row.width - 4, y: row.y + row.height / 2 })).toBe('Four, five and six.');
    // A navigation that must not happen gives nothing to wait for, so it gets a fixed time to show
    // itself.
    await page.waitForTimeout(300);
    expect(page.url()).toContain(session.id);
    // An extension that clicks by letters sends no pointer before it.
    await beside.dispatchEvent('click', { detail: 1 });
    await page.waitForURL(`**/${other.id}`);
    await close();
});
