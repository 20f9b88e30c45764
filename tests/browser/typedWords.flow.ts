/*
 * Follows text from the keyboard to the session and checks that it is neither lost, doubled nor
 * sent twice when its writer leaves, clicks elsewhere, restarts the app or loses the connection.
 * All tests share one page, two sessions and the relay's faults, so they run in order and each has
 * to leave the field empty for the next. Small helpers type, go back and leave the screen in
 * different ways. The tests compare the field with what the session has really received.
 */
import { afterEach, expect, it } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { decide, lookAt } from './support/controls';
import { playEscape } from './support/escape';
import { PHONE, TABLET } from './support/phone';
import { pickFromLibrary, picturesOf, png } from './support/sentPictures';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

/** Whatever is typed is sent once, or stands where its writer finds it. */

const stage = await openStage();
const { relay, computer } = stage.local;
const [first, second] = [await computer.startSession(), await computer.startSession()];
const screen = await openSession(stage, first);
const { page, field, button } = screen;

// A delay or an error status that one test sets would otherwise slow down or fail the sending in
// the next.
afterEach(() => relay.faults.clear());

const ARROW = 'Scroll to the newest message';
/**
 * Polls, because the draft may come back into the field only some time after the screen is shown.
 */
const expectField = (value: string) => expect.poll(() => field.inputValue()).toBe(value);
/**
 * Extends the text that is already there: End puts the caret behind it, and the keys come one by
 * one. Using fill here would replace the draft and hide its loss.
 */
const typeOn = async (text: string) => {
    await field.press('End');
    await field.pressSequentially(text);
};
/**
 * More than one Back button can match, and the last is pressed. Waiting for the address keeps the
 * next step from acting on the screen that is being left.
 */
const goBack = async (session: typeof first) => {
    await button('Back').last().click();
    await page.waitForURL(`**/session/${session.id}`);
};

it('a session that lies twice in the way back shows the same draft in both places', async () => {
    await typeOn('One');
    await screen.show(second);
    await screen.show(first);
    await expectField('One');
    await typeOn(' two');
    // The way back now holds first, second, first. The words were typed on the upper first, and
    // two steps back reach the lower one, which has to show them as well.
    await goBack(second);
    await goBack(first);
    await expectField('One two');

    await screen.show(second);
    await screen.show(first);
    await typeOn(' three');
    await button('Send').click();
    await expectField('');
    // The lower copy had shown "One two" before the sending. If it still did, its writer could
    // send those words a second time.
    await goBack(second);
    await goBack(first);
    await expectField('');
    expect((await receivedBy(first)).map(({ text }) => text)).toEqual(['One two three']);
    expect(screen.errors).toEqual([]);
});

it('what is typed while a new session starts stands in its composer, and not in the form', async () => {
    await page.goto(`${stage.app.url}/new`);
    const prompt = page.getByPlaceholder(/^Ask /);
    await prompt.fill('Fix the parser');
    // Holding back the start for a second and a half leaves time to type on before the page moves
    // to the new session.
    relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms: 1_500 });
    await button('Send').click();
    await page.keyboard.type(' and add a test');
    await page.waitForURL('**/session/*');
    // The blank that was typed before "and" is gone, since the words now begin a message of their
    // own.
    await expectField('and add a test');
    // The next keys go to whatever has the focus, so the field has to own it before the typing
    // goes on.
    await expect.poll(() => field.evaluate((box) => box === document.activeElement)).toBe(true);
    await page.keyboard.type(' for it');
    await expectField('and add a test for it');
    const started = [...computer.sessions.values()].at(-1)!;
    await expect.poll(async () => (await receivedBy(started)).map(({ text }) => text)).toEqual(['Fix the parser']);
    await screen.pictures('typed-started');

    await page.goto(`${stage.app.url}/new`);
    await prompt.waitFor();
    // The words went over to the composer, and a copy left in the form would start the next
    // session with them.
    expect(await prompt.inputValue()).toBe('');
    expect(screen.errors).toEqual([]);
});

// Each row gives the words for the title and a way to send. Neither way clicks the field
// afterwards, so the typing that follows arrives only if the app has moved the focus there itself.
it.each<[string, () => Promise<void>]>([
    ['clicks "Send" twice', () => button('Send').dblclick()],
    [
        'presses it by the keyboard',
        async () => {
            // A disabled button takes no focus, and this one takes no press while its screen is new.
            await expect.poll(() => button('Send').isEnabled()).toBe(true);
            await button('Send').focus();
            await page.keyboard.press('Enter');
            // The field takes the focus before a finger reaches the next key, but later on a busy machine.
            await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe('TEXTAREA');
        },
    ],
])('whoever %s types on in the field', async (_, send) => {
    for (const size of [
        { width: 1200, height: 800 },
        { width: 412, height: 915 },
    ]) {
        await page.setViewportSize(size);
        await screen.show(first);
        await typeOn('One');
        await send();
        await expectField('');
        await page.keyboard.type('two');
        await expectField('two');
        await field.fill('');
    }
    await page.goto(`${stage.app.url}/new`);
    await page.getByPlaceholder(/^Ask /).fill('Fix the parser');
    relay.faults.set({ kind: 'delay', at: 'spawn-jorvi-session', ms: 1_500 });
    await send();
    await page.keyboard.type('and add a test');
    await page.waitForURL('**/session/*');
    await expectField('and add a test');
    // The page and its draft are shared, so the leftover words are removed before the next test.
    await field.fill('');
});

it('whoever clicks elsewhere in the middle of a sentence types on, and presses nothing again', async () => {
    const session = await computer.startSession();
    const received = async () => (await receivedBy(session)).map(({ text }) => text);
    // An answer that ends with this block shows each option as a button, which the test presses
    // further down.
    const offers = '<options>\n<option>Commit it</option>\n<option>Leave it as it is</option>\n</options>';
    const questions = [{ question: 'Which?', header: 'Which', options: [{ label: 'Red' }, { label: 'Blue' }] }];
    // The turn is begun, not played to its end: it stops at the first request until "Yes" is
    // pressed, and then at the question.
    await session.begin(async (turn) => {
        await turn.use(finishedTool('Bash', { command: 'git push' }, 'Done'), { ask: true });
        await turn.use(finishedTool('AskUserQuestion', { questions }, 'Done'), { ask: true });
    });
    await page.setViewportSize(TABLET);
    await screen.show(session);

    let typed = '';
    // Clicks something, then types without touching the field again, so the words land there only
    // if the focus came back. The text grows with each call: " then a menu", then " then a menu
    // then a request". A lost or doubled key therefore shows at the next comparison.
    const typeAfter = async (what: string, click: () => Promise<void>) => {
        await click();
        await page.keyboard.type(` then ${what}`);
        typed += ` then ${what}`;
        await expectField(typed);
    };
    await field.click();
    // A second Escape was meant for the menu, too, and does not stop the agent.
    await typeAfter('a menu', async () => {
        await button(/^PERMISSION MODE/).click();
        await page.getByRole('radiogroup').first().waitFor();
        await playEscape(page, 'down', 'up', 'down', 'up');
    });
    await typeAfter('a request', () => decide(button('Yes')));
    const blue = page.getByRole('radio', { name: 'Blue' });
    await typeAfter('a choice', () => decide(blue));
    expect(await blue.getAttribute('aria-checked')).toBe('true');
    // "Blue" is only marked and nothing here submits it, so the turn is still open and has to end
    // before another is played.
    session.abort();
    // Sixty lines make the answer taller than the screen. Without them there would be nothing to
    // scroll away from, and no arrow.
    await session.play((turn) => turn.say(`${'A line.\n\n'.repeat(60)}What now?\n\n${offers}`));
    await typeAfter('an answer', () => decide(button('Commit it')));
    // Only the pressed option was sent. The half-written sentence is still in the field, as the
    // line before has checked.
    await expect.poll(received).toEqual(['Commit it']);
    await typeAfter('the arrow', async () => {
        // The wheel scrolls what lies under the pointer, so the pointer goes over the transcript
        // first. The poll turns the wheel again until the arrow is there.
        await page.mouse.move(TABLET.width / 2, 300);
        await expect.poll(() => page.mouse.wheel(0, -1500).then(() => button(ARROW).count())).toBe(1);
        await button(ARROW).click();
    });
    await typeAfter('a model', async () => {
        await button(/^PERMISSION MODE/).click();
        await page.getByRole('radio', { name: /^Sonnet/ }).click();
        await page.getByRole('radiogroup').first().waitFor({ state: 'detached' });
    });
    await pickFromLibrary(screen, png('plan.png', 60));
    await field.press('Control+End');
    await typeAfter('a picture', () => button('Delete plan.jpg').click());

    // A text that is marked on an answer stays marked, and neither that nor a blank after it presses the answer.
    const answer = button('Leave it as it is');
    await lookAt(answer);
    const { x, y, height } = (await answer.boundingBox())!;
    await page.mouse.move(x + 14, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + 70, y + height / 2, { steps: 4 });
    await page.mouse.up();
    // The drag begins 14 pixels inside the button, which can fall before or behind the first
    // letter, so both "Leave" and "eave" will do.
    expect(await page.evaluate(() => String(getSelection()))).toMatch(/^L?eave/);
    await page.keyboard.press('Space');
    // Nor do a blank and Enter press an answer that was clicked while nobody wrote.
    await decide(answer);
    await page.keyboard.press('Space');
    await page.keyboard.press('Enter');
    // A third entry would mean that the blank or Enter had pressed the answer once more.
    await expect.poll(received).toEqual(['Commit it', 'Leave it as it is']);
    // And Tab goes on from there.
    await page.keyboard.press('Shift+Tab');
    expect(await page.evaluate(() => document.activeElement?.textContent)).toBe('Commit it');

    await page.goto(`${stage.app.url}/new`);
    const prompt = page.getByPlaceholder(/^Ask /);
    await prompt.fill('Fix');
    await button(/^Agent: /).click();
    await page.getByRole('radio', { name: 'codex' }).click();
    await button(/^Agent: codex/).waitFor();
    await page.keyboard.type(' the parser');
    expect(await prompt.inputValue()).toBe('Fix the parser');
    await button(/^Agent: /).click();
    await page.getByRole('radio', { name: 'codex' }).waitFor();
    // A click beside the popup closes it, and the focus has to return to the prompt in this case
    // too.
    await page.mouse.click(TABLET.width / 2, 100);
    await page.getByTestId('new-session-popup').waitFor({ state: 'detached' });
    await page.keyboard.type(' now');
    expect(await prompt.inputValue()).toBe('Fix the parser now');
    await prompt.fill('');
    await page.setViewportSize(PHONE);
});

const restart = async () => {
    // The system ends the app without waiting for a pause in the typing.
    await screen.play('setAppState', 'background');
    await page.reload();
    await field.waitFor();
};
const showDetails = async () => {
    await button('Details').click();
    await page.waitForURL('**/info');
    await goBack(first);
};
/**
 * Leaves by opening the other session on top, so the first one is shown anew and not uncovered by
 * going back.
 */
const showAnother = async () => {
    await screen.show(second);
    await screen.show(first);
};
/**
 * Presses Back until the home is reached, however many screens lie in between. Each round waits
 * for a new address, or the loop would read the old one and press too often.
 */
const goHome = async () => {
    while (new URL(page.url()).pathname !== '/') {
        const address = page.url();
        await button('Back').last().click();
        await page.waitForURL((next) => next.href !== address);
    }
    await screen.show(first);
};

it('whoever types, leaves and comes back by any way goes on where they were, and sends it once', async () => {
    await screen.show(first);
    // Earlier tests have sent to this session too, so only what comes after this count is
    // compared.
    const before = (await receivedBy(first)).length;
    let typed = '';
    for (const leave of [showAnother, showDetails, goHome, restart, showAnother]) {
        // The function's own name is typed, so the text tells which way lost it: after two rounds
        // it is " then showAnother then showDetails". A nameless function in the list would add
        // nothing to recognise.
        typed += ` then ${leave.name}`;
        await typeOn(` then ${leave.name}`);
        await leave();
        await expectField(typed);
    }
    await screen.send(typed);
    // Neither coming back nor a restart may bring back a draft that has been sent.
    await showAnother();
    await restart();
    await expectField('');
    await expect.poll(async () => (await receivedBy(first)).slice(before).map(({ text }) => text)).toEqual([typed]);
});

it('words that could not leave before the app ended are told where their writer looks', async () => {
    await screen.show(first);
    relay.faults.set({ kind: 'status', at: 'POST /v3/sessions/{id}/messages', status: 503 });
    await pickFromLibrary(screen, png('plan.png', 60));
    await screen.send('Do not forget the tests');
    // Leaving the app comes before the fault is cleared. The other way round, a further attempt
    // could deliver the message and nothing would be left to report.
    await page.goto('about:blank');
    relay.faults.clear();
    // Twenty newer messages in each session would push the unsent one far up if it stood at the
    // time of its writing.
    for (let index = 0; index < 20; index++) await second.tell({ type: 'message', message: `Elsewhere ${index}` });
    for (let index = 0; index < 20; index++) await first.tell({ type: 'message', message: `Since then ${index}` });
    await page.goto(`${stage.app.url}/session/${second.id}`);
    await screen.text('Elsewhere 19').waitFor();
    await screen.show(first);
    await screen.text(/^Not sent: The app was closed/).waitFor();
    await screen.pictures('typed-not-sent');
    const [unsent, newest] = [screen.text('Do not forget the tests'), screen.text('Since then 19')];
    const { y } = (await unsent.boundingBox())!;
    // y grows downwards, so the unsent message has to stand below the newest one and above the
    // field.
    expect([y > (await newest.boundingBox())!.y, y < (await field.boundingBox())!.y]).toEqual([true, true]);
    // The message is still there if the app ends right after it was seen.
    await restart();
    await typeOn('Then rest');
    await decide(button('Retry'));
    await button('Delete plan.jpg').waitFor();
    await screen.pictures('typed-taken-back');
    expect(await unsent.count()).toBe(0);
    // Taking the message back keeps what was typed meanwhile: the old words follow the new ones
    // after an empty line, and the picture returns with them.
    await expectField('Then rest\n\nDo not forget the tests');
    await button('Send').click();
    await expectField('');
    // Once more from a fresh start: the report of the failure must be gone now that the words have
    // arrived.
    await restart();
    await newest.waitFor();
    expect(await button('Retry').count()).toBe(0);
    expect(await picturesOf(first)).toEqual(['plan.jpg 60']);
    expect((await receivedBy(first)).at(-1)?.text).toBe('Then rest\n\nDo not forget the tests');
});

it('a command shows from the moment it was sent, and once', async () => {
    await screen.show(second);
    // The exact match within the transcript leaves out the composer and longer texts that merely
    // contain the command.
    const shown = page.getByTestId('transcript').getByText('/compact', { exact: true });
    await screen.send('/compact');
    await shown.waitFor();
    await screen.pictures('typed-command');
    // The command in the next line names no session, so the one it is meant for is chosen first.
    computer.choose(second);
    await stage.local.command('command-echoes');
    await screen.text('Compacted the conversation').waitFor();
    expect(await shown.count()).toBe(1);
});
