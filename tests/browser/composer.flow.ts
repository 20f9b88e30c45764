/*
 * Drives the message composer in a real browser page by touch, keys and clipboard, and checks what
 * the page shows as well as what the session behind it receives. One stage, computer and screen
 * are opened as the module loads and shared by the tests, which therefore depend on their order. A
 * test usually begins by putting a session of its own on the screen; the two that do not act on
 * the one the test before left there. Since the page changes asynchronously, results are mostly
 * polled for.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { Session } from '../../dev/computer/session';
import { lookAt } from './support/controls';
import { playEscape } from './support/escape';
import { middleOf, takeFinger } from './support/finger';
import { isUncut } from './support/isUncut';
import { PHONE } from './support/phone';
import { pickFromLibrary, picturesOf, png } from './support/sentPictures';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage({ seed: 11 });
const { computer, command } = stage.local;
await command('machine kez');
const screen = await openSession(stage, await computer.startSession());
const { page, field, button, text } = screen;

const radio = (name: string | RegExp) => page.getByRole('radio', { name });
/**
 * An open completion list has one marked entry, so the tests use this locator both for the entry
 * Enter or Tab would take and for whether a list is open at all.
 */
const marked = () => page.locator('[aria-current=true]').filter({ visible: true });
const expectField = (value: string) => expect.poll(() => field.inputValue()).toBe(value);

async function start(harness: Session['harness']): Promise<Session> {
    const session = await computer.startSession({ harness });
    await screen.show(session);
    return session;
}

/**
 * Waits until the menu has left the page, so that the next call neither taps through a closing
 * menu nor finds an option of the same name in it.
 */
async function choose(control: string | RegExp, option: string | RegExp): Promise<void> {
    await button(control).tap();
    await radio(option).tap();
    await page.getByRole('radiogroup').waitFor({ state: 'detached' });
}

// A null effort means that the harness offers no such control for that model. The Flash row names
// no model in its expected meta, so whatever model arrives with it passes.
it.each([
    ['claude', /^Plan/, /^Sonnet 5/, /^High/, { permissionMode: 'plan', model: 'claude-sonnet-5', effort: 'high' }],
    ['codex', /^Read/, /Astra/, /^Low/, { permissionMode: 'read-only', model: 'gpt-6-astra', effort: 'low' }],
    ['agy', /^Yolo/, /Flash/, /^High/, { permissionMode: 'bypassPermissions', effort: 'high' }],
    ['agy', /^Default/, /Sonnet/, null, { permissionMode: 'default', model: 'Claude Sonnet 4.6 (Thinking)' }],
    ['kez', /^Read only/, /^M Small/, /^High/, { permissionMode: 'read-only', model: 'm-small', effort: 'high' }],
] as const)(
    '%s gets the chosen mode, model and effort with the next message',
    async (harness, mode, model, effort, meta) => {
        const session = await start(harness);
        await choose(/PERMISSION MODE/, mode);
        await choose(/^MODEL/, model);
        if (effort) await choose(/^EFFORT/, effort);
        else expect(await button(/^EFFORT/).count()).toBe(0);
        await screen.send('Go on');
        // toMatchObject allows further fields within a message but not further messages: exactly
        // one must have arrived.
        await expect.poll(() => receivedBy(session)).toMatchObject([{ text: 'Go on', meta }]);
        expect(await button('Add photo').count()).toBe(harness === 'agy' ? 0 : 1);
        expect(screen.errors).toEqual([]);
    },
);

it('"Hold to talk" covers none of the modes that were chosen while the button was for sending', async () => {
    await page.setViewportSize({ width: 360, height: 640 });
    await start('agy');
    const words = text('Hold to talk');
    // As the table above shows, agy has an effort control with Flash and none with Sonnet. At this
    // width the additional control takes the room of the words. The third round goes back to
    // Sonnet to see the words return.
    for (const [model, hasRoom] of [
        [/Sonnet/, true],
        [/Flash/, false],
        [/Sonnet/, true],
    ] as const) {
        // Text in the field makes the button one for sending while the model changes; emptying the
        // field afterwards brings "Hold to talk" back, which then has to fit the new row of
        // controls.
        await field.fill('Go on');
        await choose(/^MODEL/, model);
        await field.fill('');
        // The button goes by this name even when the words themselves are not shown, so it is
        // awaited in every round and the words are counted separately.
        await button('Hold to talk').waitFor();
        await expect.poll(() => words.count()).toBe(hasRoom ? 1 : 0);
    }
    // The page is shared, so the later tests need the usual size back.
    await page.setViewportSize(PHONE);
});

it('opens a menu once the keyboard has gone, and closes it by a tap beside it or by Back', async () => {
    await start('claude');
    await field.tap();
    await screen.play('showKeyboard', 320);
    await button(/^MODEL/).tap();
    await page.getByRole('radiogroup', { name: 'MODEL' }).waitFor();
    // Read once and not polled: by the time the menu is there, the keyboard must already be gone.
    expect(await screen.play('keyboardHeight')).toBe(0);
    // Taps a bare point of the page, whatever lies there, so the point has to stay outside the
    // menu.
    await page.touchscreen.tap(200, 150);
    await page.getByRole('radiogroup').waitFor({ state: 'detached' });

    await button(/^EFFORT/).tap();
    await radio(/^Medium/).waitFor();
    // Back answers whether the page had a use for it: true while it closes the menu, false once
    // nothing is left to close.
    expect(await screen.play('pressBack')).toBe(true);
    await page.getByRole('radiogroup').waitFor({ state: 'detached' });
    expect(await screen.play('pressBack')).toBe(false);

    // The menu also works from the keyboard alone.
    const control = button(/^EFFORT/);
    const hasFocus = (view: Element) => view === document.activeElement;
    await control.focus();
    await page.keyboard.press('Enter');
    await expect.poll(() => radio(/^Medium/).evaluate(hasFocus)).toBe(true);
    await page.keyboard.press('Escape');
    await expect.poll(() => control.evaluate(hasFocus)).toBe(true);
    await page.getByRole('radiogroup').waitFor({ state: 'detached' });
});

it('does not open a menu whose control is pressed again while the keyboard leaves', async () => {
    await screen.play('showKeyboard', 320);
    // Both clicks run within one call in the page, so the second surely comes before the keyboard
    // has left. Two taps from the test would have a round trip between them.
    await button(/^MODEL/).evaluate(async (control: HTMLElement) => {
        control.click();
        control.click();
        // Longer than a menu ever waits for the keyboard, by the page's own clock.
        await new Promise((waited) => setTimeout(waited, 600));
    });
    expect([await screen.play('keyboardHeight'), await page.getByRole('radiogroup').count()]).toEqual([0, 0]);
});

it.each(['claude', 'codex', 'kez'] as const)('%s gets two pictures', async (harness) => {
    const session = await start(harness);
    await pickFromLibrary(screen, png('one.png', 120), png('slip.png', 40), png('two.png', 80));
    // The second click of the pair comes when slip.jpg may already be gone and its neighbour has
    // moved up. It must not delete two.jpg, which the next check expects to arrive.
    await button('Delete slip.jpg').dblclick();
    await button('Send').tap();
    await expect.poll(() => picturesOf(session)).toEqual(['one.jpg 120', 'two.jpg 80']);
    await expect.poll(() => button(/^Delete /).count()).toBe(0);
});

it('waits for pictures for as long as somebody looks for them', async () => {
    const input = page.locator('input[type=file]');
    await button('Add photo').tap();
    // The listener is set up before the tap; the other way round the event could pass unnoticed.
    await Promise.all([page.waitForEvent('filechooser'), button('Photo Library').tap()]);
    // Safari forgets an input that is not in the page.
    expect(await input.count()).toBe(1);
    await input.dispatchEvent('cancel');
    expect(await input.count()).toBe(0);
});

it('pastes a picture, scaled down, and says so when there is none', async () => {
    const session = await start('claude');
    await screen.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    const paste = async () => {
        await button('Add photo').tap();
        await button('Paste from Clipboard').tap();
    };
    // A clipboard with only words in it has no picture to offer. The message has to be dismissed
    // before the composer can be used again.
    await page.evaluate(() => navigator.clipboard.writeText('words'));
    await paste();
    await text('Nothing to Paste').waitFor();
    await button('OK').tap();

    await page.evaluate(async () => {
        // 4000 pixels wide, so it has to be scaled down: the picture that arrives measures 3072.
        const canvas = new OffscreenCanvas(4000, 30);
        canvas.getContext('2d')?.fillRect(0, 0, 2000, 30);
        await navigator.clipboard.write([new ClipboardItem({ 'image/png': await canvas.convertToBlob() })]);
    });
    await paste();
    // The delete button shows that the picture has been taken in. Sending earlier could leave it
    // out of the message.
    await button(/^Delete pasted_/).waitFor();
    await screen.send('This one');
    await expect.poll(() => picturesOf(session)).toEqual([expect.stringMatching(/^pasted_\d+\.jpg 3072$/)]);
});

// The second value is the colour of the outline, the third the background expected behind it,
// which has to contrast with the outline.
it.each([
    ['dark lines, also around light areas', 'black', 'white'],
    ['light lines', 'white', 'black'],
])('a picture that one can see through, with %s, can be read', async (_what, lines, background) => {
    await start('claude');
    await screen.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    await page.evaluate(async (colour) => {
        const canvas = new OffscreenCanvas(900, 600);
        const context = canvas.getContext('2d')!;
        Object.assign(context, { fillStyle: 'white', strokeStyle: colour, lineWidth: 3 });
        // The area is white in both cases: 280,000 pixels against a few thousand of outline. A
        // background chosen by the bulk of the pixels would be black both times and swallow the
        // black outline.
        context.fillRect(100, 100, 700, 400);
        context.strokeRect(100, 100, 700, 400);
        await navigator.clipboard.write([new ClipboardItem({ 'image/png': await canvas.convertToBlob() })]);
    }, lines);
    await button('Add photo').tap();
    await button('Paste from Clipboard').tap();
    const corner = page.getByRole('img', { name: /^pasted_/ }).evaluate(async (image: HTMLImageElement) => {
        // Drawing an image that is not decoded yet would leave the canvas empty, and the pixel
        // read would be transparent black.
        await image.decode();
        const context = new OffscreenCanvas(1, 1).getContext('2d')!;
        // Drawn unscaled onto a canvas of one pixel, which keeps just the top left corner. The
        // drawing starts near 100, 100, so the corner shows pure background.
        context.drawImage(image, 0, 0);
        return [...context.getImageData(0, 0, 1, 1).data];
    });
    expect(await corner).toEqual(background === 'white' ? [255, 255, 255, 255] : [0, 0, 0, 255]);
    await button(/^Delete pasted_/).tap();
});

it('completes commands and files by touch', async () => {
    await start('claude');
    await field.fill('/');
    await button('/review-pr').tap();
    // The list must be gone before the observer starts, or its last moments would count towards
    // the maximum.
    await expect.poll(() => marked().count()).toBe(0);
    const seen = await page.evaluateHandle(() => {
        // Keeps the highest number of marked entries seen at once, also those that come and go
        // between two polls. Unlike marked() it counts fading ones too, so 1 at the end means that
        // two lists never overlapped.
        const lists = { most: 0 };
        new MutationObserver(() => {
            lists.most = Math.max(lists.most, document.querySelectorAll('[aria-current=true]').length);
        }).observe(document.body, { subtree: true, childList: true });
        return lists;
    });
    const mostLists = () => seen.evaluate(({ most }) => most);
    // Types into whatever has the focus, which shows that the tap on an entry left it in the
    // field.
    await page.keyboard.type('12');
    await expectField('/review-pr 12');
    await page.waitForTimeout(300);
    // The commands do not flash up again behind the chosen one.
    expect(await mostLists()).toBe(0);

    await field.fill('Look at @READ');
    await button(/^README\.md/).click();
    await page.keyboard.type('first');
    await expectField('Look at @README.md first');
    await marked().waitFor({ state: 'detached' });

    // In the middle of a text the chosen folder's files are offered next, in the same place. A second tap takes none.
    const finger = await takeFinger(screen);
    // Milliseconds between the two taps. After the first one the folder's files lie where the
    // folder was, so the second would take one of them if it counted.
    for (const gap of [60, 150, 300]) {
        const folder = button(/^assets\/icons\/ FOLDER/);
        await field.fill('see  first');
        // The last round's list may still be fading out.
        await expect.poll(() => folder.count()).toBe(0);
        // Six steps to the left, one for each character of " first", put the caret between the two
        // blanks.
        for (const _ of ' first') await page.keyboard.press('ArrowLeft');
        await page.keyboard.type('@icons', { delay: 80 });
        await lookAt(folder);
        await finger.tapTwice(await middleOf(folder), gap);
        // A folder is completed without a blank behind it, so the word stays open for its files.
        // The blank seen here was in the text before.
        await expectField('see @assets/icons/ first');
    }
    const logo = button(/^assets\/icons\/logo/);
    await lookAt(logo);
    await logo.tap();
    await expectField('see @assets/icons/logo.png first');
    // While a word grows, its list neither goes nor comes again.
    expect(await mostLists()).toBe(1);
});

it('completes by keys, where Enter otherwise breaks the line and never sends', async () => {
    const session = await start('claude');
    const press = (key: string) => page.keyboard.press(key);
    await field.pressSequentially('/');
    await expect.poll(() => marked().textContent()).toMatch(/^\/compact/);
    await press('ArrowUp');
    await expect.poll(() => marked().textContent()).toBe('/pdf');
    // The marking runs in a circle: up from /compact, the first, led to /pdf, the last. Two steps
    // down pass /compact again and reach /clear.
    await press('ArrowDown');
    await press('ArrowDown');
    await expect.poll(() => marked().textContent()).toMatch(/^\/clear/);
    await press('Enter');
    await expectField('/clear ');
    await marked().waitFor({ state: 'detached' });
    // With no list open, Enter is a line break again.
    await press('Enter');
    await expectField('/clear \n');

    // Behind a blank Enter ends the line, unless the arrow keys have just marked another file.
    const line = 'Tidy @assets icons';
    // Going down and up again ends on the entry marked at first, which counts as no choice, so
    // Enter breaks the line. Tab completes without any arrow key.
    for (const [keys, result] of [
        [['Enter'], `${line}\n`],
        [['ArrowUp', 'Enter'], expect.stringMatching(/^Tidy @assets\/icons\/\S* $/)],
        [['ArrowDown', 'ArrowUp', 'Enter'], `${line}\n`],
        [['Tab'], expect.stringMatching(/^Tidy @assets\/icons\/\S* $/)],
    ] as const) {
        await field.fill('');
        await expect.poll(() => marked().count()).toBe(0);
        await field.pressSequentially(line);
        // "assets/" itself was only offered before the blank.
        await expect.poll(() => button(/^assets\//).count()).toBe(2);
        for (const key of keys) await press(key);
        // toEqual, since toBe would compare the stringMatching matchers by identity and never
        // succeed.
        await expect.poll(() => field.inputValue()).toEqual(result);
    }

    // In the middle of a text the caret stays behind the completed word.
    await field.fill('see  first');
    for (const _ of ' first') await press('ArrowLeft');
    await page.keyboard.type('@READM');
    await expect.poll(() => marked().textContent()).toContain('README.md');
    await press('Tab');
    await page.keyboard.type(',');
    // A blank already follows the word, so none is added and the comma lands right behind the
    // name.
    await expectField('see @README.md, first');
    expect(await receivedBy(session)).toEqual([]);

    // Escape closes the list until the next letter. Held down or pressed again at once it does not stop the agent.
    await command('permission bash');
    await text('permission required').waitFor();
    await field.fill('');
    // The last list may still be fading out.
    await marked().waitFor({ state: 'detached' });
    await field.pressSequentially('Look at @READM');
    await marked().waitFor();
    // Three downs without an up are a key held down; the down and up after them are a quick second
    // press. Only the list may close.
    await playEscape(page, 'down', 'down', 'down', 'up', 'down', 'up');
    await marked().waitFor({ state: 'detached' });
    await press('Enter');
    await expectField('Look at @READM\n');
    await press('Backspace');
    await marked().waitFor();

    // So does a click elsewhere, which still does what it is for.
    await button('Details').click();
    await text('Quick Actions').waitFor();
    await page.goBack();
    await text('permission required').waitFor();
    // It may still be on its way out.
    await marked().waitFor({ state: 'detached' });
    await field.press('End');
    await page.keyboard.type('E');
    await marked().click();
    await expectField('Look at @README.md ');
    // Sets the next Escape clearly apart from the list that has just closed, because this one is
    // meant to stop the agent.
    await page.waitForTimeout(500);
    await press('Escape');
    await text('permission required').waitFor({ state: 'detached' });

    // Whoever calls off what they have just sent presses it again and again while the agent begins.
    await text('online').waitFor();
    await press('Escape');
    let isStopped = false;
    // Not awaited, because the turn stays open until it is stopped; the flag tells when that has
    // happened.
    void session.play((turn) => turn.stay()).then(() => (isStopped = true));
    // Each poll presses Escape once more and then reads the flag, so the presses go on every 300
    // ms until one of them stops the turn.
    await expect.poll(() => press('Escape').then(() => isStopped), { interval: 300 }).toBe(true);
});

it('tells files of the same name apart by the folders next to them', async () => {
    const components = 'packages/frontend/src/components';
    for (const folder of ['account', 'checkout']) {
        mkdirSync(join(computer.scratch.home, 'portal', components, folder), { recursive: true });
        writeFileSync(join(computer.scratch.home, 'portal', components, folder, 'index.ts'), '');
    }
    await screen.show(await computer.startSession({ path: 'portal' }));
    await field.pressSequentially('@index');
    for (const file of ['account/index.ts', 'checkout/index.ts']) {
        const path = text(`${components}/${file}`);
        await path.waitFor();
        // The end that tells the files apart must be readable, while the whole path must not fit.
        // If it did, the check would prove nothing about shortening.
        expect([await isUncut(path, file), await isUncut(path)]).toEqual([true, false]);
    }
});

it('finds one file among 50,000', async () => {
    await command('many-files');
    await screen.show(await computer.session());
    await field.pressSequentially('@maps-34/src/hooks/');
    // The generous timeout leaves room for so many files to be listed and searched.
    await expect.poll(() => marked().textContent(), { timeout: 60_000 }).toContain('packages/maps-34/src/hooks/');
    await screen.picture('composer-files');
    expect(screen.errors).toEqual([]);
});

it('shows a withdrawn model, which cannot be chosen again', async () => {
    await command('withdrawn-model');
    await screen.show(await computer.session());
    await button(/^MODEL/).tap();
    // The model in use stays checked, so one sees what the session runs on, but it is disabled.
    const gone = radio(/^o-classic/);
    expect([await gone.isChecked(), await gone.isDisabled()]).toEqual([true, true]);
    await screen.picture('composer-withdrawn-model');
    await radio(/^M Large/).tap();
    await expect.poll(() => button(/^MODEL/).textContent()).toBe('M Large');
});

it('tells of the week only beside a context that is nearly full', async () => {
    await start('claude');
    await command('limits');
    await command('full-context 90');
    await button('90% context').tap();
    // A tap changes the share into amounts: 180k of 200k is the same 90%.
    await button('180k / 200k context').waitFor();
    await button('42% week').tap();
    await page.getByRole('menuitem', { name: /^Session · 91% Resets/ }).tap();
    await command('full-context 50');
    await button('42% week').waitFor({ state: 'detached' });
    // Matches either form of the label, the share or the amounts, so neither may remain at 50%.
    expect(await button(/context$/).count()).toBe(0);
});
