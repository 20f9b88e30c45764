/*
 * Speaks to the app through a played microphone and follows the words from the recording over the
 * transcript and the approval gate to the session. The first tests share one phone and one
 * session, while later ones open a phone of their own with openOther. Settings, gate and
 * transcript are changed by command lines on the stage, so each test starts from the state that
 * afterEach restores. What arrived is compared with expectSent, which counts from the end of the
 * previous test, or with the newest session where a voice start has made one.
 */
import { afterEach, expect, it, onTestFinished } from 'vitest';
import { SPOKEN_TEXT } from '../../dev/computer/facilities/transcriber';
import { decide, lookAt } from './support/controls';
import { middleOf, takeFinger } from './support/finger';
import type { PhoneOptions } from './support/phone';
import { findUnnamed } from './support/screenReader';
import { onSessionScreen, openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';
import { holdMicrophone, speak } from './support/talk';

// These tests put the clock forward, which must not make the connection look dead.
const stage = await openStage({ heartbeat: { intervalMs: 3_600_000, timeoutMs: 3_600_000 } });
const { computer, command, relay, testAccount } = stage.local;
const session = await computer.startSession({ metadata: { permissionMode: 'bypassPermissions' } });
const screen = await openSession(stage, session);
const { page, button, text, play } = screen;
await play('playMicrophone', { permission: 'granted', level: -20 });

const heard = page.getByRole('textbox', { name: 'I heard:' });
const sent = async () => (await receivedBy(session)).map((message) => message.text);
/**
 * Number of messages the session had when the last test ended. With 3 counted and 4 received,
 * expectSent compares only the fourth.
 */
let before = 0;
/** Expects these texts to be all that has reached the session since the test began. */
const expectSent = (...texts: string[]) => expect.poll(async () => (await sent()).slice(before)).toEqual(texts);
// Puts faults, gate and transcript back before it counts, so that the next test begins at a known
// state. The poll at the end fails a test that leaves the microphone open or a file behind.
afterEach(async () => {
    relay.faults.clear();
    computer.gate.close();
    // Without words, the second line brings back the usual transcript, SPOKEN_TEXT.
    for (const line of ['gate by-text', 'voice text']) await command(line);
    before = (await sent()).length;
    await expect.poll(async () => [await play('isMicrophoneOpen'), await play('listFiles')]).toEqual([false, []]);
});

/**
 * Takes the topmost element at the middle of the view and asks whether it belongs to the view.
 * Something that covers it gives false, and so does a middle outside the window, where no element
 * is found. It runs inside the page and so can use nothing from this file.
 */
const isOnTop = (view: Element) => {
    const { x, y, width, height } = view.getBoundingClientRect();
    return view.contains(document.elementFromPoint(x + width / 2, y + height / 2));
};

/** Opens another phone for the length of one test. */
async function openOther(path: string, options?: PhoneOptions) {
    const other = onSessionScreen(await stage.openSignedIn(path, options));
    // Closes the phone even if the test fails, so that it cannot go on listening during later
    // tests.
    onTestFinished(other.close);
    return other;
}

/**
 * Speaks and confirms, but does not wait for the sending, because many callers expect a gate or an
 * error next. It needs the setting that shows each transcript first: one that is sent by itself
 * would leave it waiting for the text box.
 */
async function say(words: string): Promise<void> {
    await command(`voice text "${words}"`);
    await speak(screen);
    await heard.waitFor();
    await decide(button('Send').first());
}

it('hints at a tap, drops what is slid away, and sends what was checked', async () => {
    await button('Hold to talk').tap();
    await text('Press and hold to talk').waitFor();
    const finger = await holdMicrophone(screen);
    // The pattern leaves out 0:00, so at least one second has been recorded.
    await text(/^0:0[1-9]$/).waitFor();
    await screen.picture('voice-recording');
    // Sliding up in two steps before lifting drops the recording, where lifting in place would
    // have it transcribed.
    for (const up of [30, 90]) await finger.slide(up);
    await finger.lift();
    await expect.poll(() => play('isMicrophoneOpen')).toBe(false);
    expect(await heard.count()).toBe(0);

    await speak(screen);
    expect(await heard.inputValue()).toBe(SPOKEN_TEXT);
    // The blanks at both ends are there to be removed: the session gets the text without them.
    await heard.fill(' Run only the quick tests ');
    // Low and wide windows are the hard cases, as the text and its button must both stay uncovered
    // in each.
    for (const [width, height] of [
        [740, 360],
        [412, 430],
        [1280, 800],
        [412, 915],
    ] as const) {
        await page.setViewportSize({ width, height });
        for (const view of [heard, button('Send').first()]) {
            await expect.poll(() => view.evaluate(isOnTop), { message: `${width} × ${height}` }).toBe(true);
        }
        await screen.picture(`voice-heard-${width}-${height}`);
    }
    await decide(button('Send'));
    await expectSent('Run only the quick tests');
});

// Runs in both modes, because a recording that was cut off has to wait for its speaker even where
// trusted transcripts are sent by themselves.
it.each(['confirm_always', 'auto_trusted'])(
    'with %s ends a recording after thirty seconds, waits for a missing model, and goes on from there',
    async (mode) => {
        await command(`setting voiceTranscriptConfirm ${mode}`);
        // The setting outlives the test, so it is put back even after a failure. Later tests rely
        // on being asked.
        onTestFinished(async () => void (await command('setting voiceTranscriptConfirm confirm_always')));
        const hurried = await openOther(`/session/${session.id}`);
        const { clock } = hurried.page;
        await hurried.button('Hold to talk').waitFor();
        await hurried.play('playMicrophone', { permission: 'granted', level: -20 });
        await command('voice missing 1');
        // During the recording, time passes only when the test says so, however quick or slow the machine is.
        await clock.install();
        await clock.pauseAt(Date.now() + 15_000);
        const finger = await holdMicrophone(hurried);
        // The clock stands still, so the hold would never be noticed. Steps of 100 ms let the
        // app's timers run until the microphone opens.
        await expect.poll(() => clock.runFor(100).then(() => hurried.play('isMicrophoneOpen'))).toBe(true);
        // The limit is thirty seconds, so after 25 of them the warning has to say that 5 are left.
        await clock.runFor(25_000);
        await hurried.text('5 seconds left').waitFor();
        // Reaches the limit while the finger is still down. The later lift finds the recording
        // already over and must not end it twice.
        await clock.fastForward(5_000);
        await clock.resume();
        await hurried.text(/is getting ready/).waitFor();
        await finger.lift();
        await clock.fastForward(10_000);
        const words = hurried.page.getByRole('textbox', { name: 'I heard:' });
        await words.waitFor();
        // Twenty repetitions make more than 400 characters, enough to overflow the field and make
        // it scroll.
        const rest = 'and then what is slow '.repeat(20).trim();
        await command(`voice text "${rest}"`);
        await speak(hurried);
        await expect.poll(() => words.inputValue()).toBe(`${SPOKEN_TEXT} ${rest}`);
        // The new words stand at the end, so the field has scrolled there.
        const below = () => words.evaluate((field) => field.scrollHeight - field.clientHeight - field.scrollTop);
        await expect.poll(below).toBeLessThan(2);
        await hurried.pictures(`voice-cut-off-${mode}`);
        await clock.fastForward(10_000);
        // Ten more seconds have passed, and still nothing may have left without a press.
        await expectSent();
        await decide(hurried.button('Send'));
        await expectSent(`${SPOKEN_TEXT} ${rest}`);
    },
);

it('sends a trusted transcript by itself unless it is undone, and never an unsure one', async () => {
    await command('setting voiceTranscriptConfirm auto_trusted');
    onTestFinished(async () => void (await command('setting voiceTranscriptConfirm confirm_always')));
    // The setting would send a trusted transcript unasked, but an unsure one still has to stop for
    // a check.
    await command('voice unsure');
    await speak(screen);
    await text('Low confidence — please verify').waitFor();
    await screen.picture('voice-check');
    await decide(button('Cancel'));
    await command('voice text "Undone"');
    await speak(screen);
    await button('Undo').click();
    await command('voice text "Covered"');
    await speak(screen);
    await button('Undo').waitFor();
    // Leaves the screen while the words can still be undone. They are not sent behind the
    // speaker's back but come back into the field.
    await button('Details').click();
    await text('Quick Actions').waitFor();
    await button('Back').last().click();
    await expect.poll(() => screen.field.inputValue()).toBe('Covered');
    await screen.field.fill('');
    await command('voice text');
    await speak(screen);
    await text('Sending soon: Run the tests and tell m…').waitFor();
    // The whole list is compared, so this also shows that the cancelled, the undone and the
    // covered words never arrived.
    await expectSent(SPOKEN_TEXT);
});

it('keeps the words when the gate is closed', async () => {
    await command('gate deny');
    await say('List the files');
    await text(/^Failed to send/).waitFor();
    await command('gate allow');
    // The text is not spoken again, so Retry can only succeed if the app has kept it.
    await decide(button('Retry'));
    await expectSent('List the files');
});

// Each row names the gate, the button to press, the notice that follows and whether the command
// reaches the session.
it.each([
    ['no-bypass', 'Approve once', 'Approved — command sent', true],
    ['forgets-bypass', "Approve & don't ask again this session", /^This command type cannot skip confirmation/, true],
    ['by-text', 'Reject', 'Rejected — command not executed', false],
])('at a gate with %s, "%s" tells how it went', async (gate, decision, notice, isSent) => {
    await command(`gate ${gate}`);
    await say('Delete the logs');
    await text(/Auto-deny in \d+s/).waitFor();
    // A gate that allows no lasting approval must not offer it: the count is 0 for "no-bypass" and
    // 1 for the other two. The empty list means that no control lacks a name for a screen reader.
    expect([await button(/this session/).count(), await findUnnamed(page)]).toEqual([gate === 'no-bypass' ? 0 : 1, []]);
    await screen.picture('voice-gate');
    await decide(button(decision));
    await text(notice).waitFor();
    await expectSent(...(isSent ? ['Delete the logs'] : []));
});

it('moves no button when it has told long enough how the last one ended', async () => {
    await say('Delete the logs');
    await decide(button('Reject'));
    await speak(screen);
    await heard.waitFor();
    const placeOfSend = () => button('Send').first().boundingBox();
    const notice = text('Rejected — command not executed');
    // Comparing places proves something only if the notice is still there at the first measuring
    // and gone at the second.
    expect(await notice.count()).toBe(1);
    // Inside this test the name stands for a place on the screen and hides the message count of
    // the same name.
    const before = await placeOfSend();
    await notice.waitFor({ state: 'detached' });
    expect(await placeOfSend()).toEqual(before);
    await decide(button('Cancel'));
});

it('shows what it asks about beside the answer on a phone that lies sideways, and above an open keyboard', async () => {
    // The page is shared, so its size is kept here and restored at the end.
    const upright = page.viewportSize()!;
    await page.setViewportSize({ width: 640, height: 360 });
    await say('Delete the drafts');
    await button('Approve once').waitFor();
    const question = [text('Confirm execution'), text('Delete the drafts')];
    for (const view of [...question, button('Approve once')]) {
        await expect.poll(() => view.evaluate(isOnTop)).toBe(true);
    }
    await page.setViewportSize({ width: 360, height: 640 });
    await screen.field.focus();
    // A keyboard of 260 on a screen 640 high leaves 380 for the question.
    await play('showKeyboard', 260);
    for (const view of question) await expect.poll(() => view.evaluate(isOnTop)).toBe(true);
    await screen.picture('voice-gate-keyboard');
    // The card scrolls to its buttons.
    await decide(button('Reject'));
    await play('hideKeyboard');
    await expectSent();
    await page.setViewportSize(upright);
});

it('closes the question of a session that is left, and gives back what was said there', async () => {
    await say('Delete the drafts');
    await button('Approve once').waitFor();
    await screen.show(await computer.startSession());
    // The computer must not go on waiting for an answer that nobody can give any more.
    await expect.poll(() => computer.gate.pending).toBeNull();
    await button('Back').last().click();
    await expect.poll(() => screen.field.inputValue()).toBe('Delete the drafts');
    await screen.field.fill('');

    // The same for words that were heard but not yet confirmed: leaving the session puts them into
    // its field.
    await speak(screen);
    await heard.fill('Keep them');
    await button('Back').last().click();
    await button('Start a voice session on this computer').waitFor();
    await screen.show(session);
    await expect.poll(() => screen.field.inputValue()).toBe('Keep them');
    await screen.field.fill('');
    await expectSent();
});

it('asks no more once a kind of command is approved for the session', async () => {
    await say('Reboot the server');
    await decide(button(/this session/));
    await expectSent('Reboot the server');
    // Nobody answers a gate this time. The wording differs from the first command, yet it counts
    // as the same kind and goes through.
    await say('Reboot it again');
    await expectSent('Reboot the server', 'Reboot it again');
});

it('gives a command back for editing, and lets one time out', async () => {
    await say('Pay the bill');
    await decide(button(/^Discard & edit command/));
    await expect.poll(() => screen.field.inputValue()).toBe('Pay the bill');
    await screen.field.fill('');
    // No button is pressed after this, so the question has to end by itself, and the words return
    // to the field as with an edit.
    await command('gate pending 1');
    await say('Pay it now');
    await text('Timed out — auto-denied').waitFor();
    await expect.poll(() => screen.field.inputValue()).toBe('Pay it now');
    await screen.field.fill('');
    await expectSent();
});

it('does not call a command sent whose approval got no answer', async () => {
    await say('Wipe the cache');
    await button('Approve once').waitFor();
    // The gate is answered directly at the computer, and the relay then returns "null" for the
    // phone's own answer. The phone thus cannot tell how its approval went, and must not claim
    // that the command was sent. The reference exists only while the question is open, hence the
    // wait before.
    const { ref } = computer.gate.pending!;
    computer.gate.respond(ref, 'approve_once');
    relay.faults.set({ kind: 'callAnswer', at: 'voice-gate-respond', answer: 'null' });
    await decide(button('Approve once'));
    await text('Approved but failed to send — please retry').waitFor();
    await expectSent();
    await lookAt(button('Retry'));
    // Two quick presses must still send the command just once.
    await button('Retry').dblclick();
    await expectSent('Wipe the cache');
});

it('lets no spoken result talk into an open microphone or from a locked phone, nor go on by itself afterwards', async () => {
    const talker = await computer.startSession();
    const listener = await openOther(`/session/${talker.id}`);
    await listener.play('playMicrophone', { permission: 'granted', level: -20 });
    // Holds the microphone, lets something happen meanwhile and checks that the result stays
    // paused with its Play button off. It then slides the recording away, so that nothing is sent,
    // and waits until the button can be used again.
    const record = async (meanwhile: () => Promise<unknown>) => {
        const finger = await holdMicrophone(listener);
        await listener.text(/^0:0[1-9]$/).waitFor();
        await meanwhile();
        await listener.text('Paused').waitFor();
        expect(await listener.button('Play').isDisabled()).toBe(true);
        await listener.pictures('voice-result-waits');
        for (const up of [30, 90]) await finger.slide(up);
        await finger.lift();
        await expect.poll(() => listener.button('Play').isEnabled()).toBe(true);
    };
    await record(() => command('result-voice "Come meanwhile"'));
    // The result came during the recording and must not start by itself once the microphone is
    // closed.
    expect(await listener.play('countPlays')).toBe(0);
    // The clip is shorter than the time that it takes to begin a recording, so it is played slowly.
    await listener.page.evaluate(() => {
        const { play } = HTMLMediaElement.prototype;
        // Written as a function with its own this, because the clip is reached through it. A rate
        // of 0.1 makes the clip last ten times as long.
        HTMLMediaElement.prototype.play = function () {
            this.playbackRate = 0.1;
            return play.call(this);
        };
    });
    const finger = await takeFinger(listener);
    // Two taps in quick succession have to start the clip once, and not start it and pause it
    // again.
    await finger.tapTwice(await middleOf(listener.button('Play')), 150);
    await listener.text('Playing').waitFor();
    // Here the clip is already playing when the recording begins. The count stays at 1 afterwards,
    // so it was paused and did not go on alone.
    await record(async () => {});
    expect(await listener.play('countPlays')).toBe(1);
    await listener.button('Play').click();
    await listener.text('Playing').waitFor();

    await listener.play('setAppState', 'background');
    await listener.text('Paused').waitFor();
    await command('result-voice "Come to a locked phone"');
    await listener.text('Come to a locked phone').waitFor();
    await listener.text('Paused').waitFor();
    await listener.play('setAppState', 'active');
    // The two plays are the double tap and the click on Play. Neither the new result nor the
    // return to the app has added one.
    expect(await listener.play('countPlays')).toBe(2);
    await lookAt(listener.button('Play'));
    await listener.button('Play').click();
    await listener.text('Playing').waitFor();

    // The phone lets the app sleep, so it hears of the result only after its user has come back.
    await listener.play('setAppState', 'background');
    await listener.text('Paused').waitFor();
    const at = testAccount!.account.id;
    // The refusal is set before the connection is dropped, or the app could connect again at once
    // and hear of the result too early. Calling wakeUp lifts this refusal when the user is back.
    const wakeUp = relay.faults.set({ kind: 'connection', at, action: 'refuse' });
    relay.faults.set({ kind: 'connection', at, action: 'drop' });
    await command('result-voice "Come to a phone that sleeps"');
    await listener.play('setAppState', 'active');
    wakeUp();
    await listener.text('Come to a phone that sleeps').waitFor();
    await listener.text('Paused').waitFor();
    // Only the click before the phone slept has been added. A result that is heard of late stays
    // paused too.
    expect(await listener.play('countPlays')).toBe(3);
});

it('opens no microphone for somebody who has left while the permission was asked, and tells of a refusal', async () => {
    await play('playMicrophone', { permission: 'asking' });
    const finger = await holdMicrophone(screen);
    await page.waitForTimeout(400);
    // Clicks by script, so that the finger stays on the microphone while the screen changes.
    await button('Details').evaluate((details: HTMLElement) => details.click());
    await text('Quick Actions').waitFor();
    // The permission arrives only now, when the screen that asked for it has been left.
    await play('playMicrophone', { permission: 'granted' });
    // There is no event to wait for when nothing should happen, so the app gets a second in which
    // it could wrongly open the microphone.
    await page.waitForTimeout(1_000);
    expect(await play('isMicrophoneOpen')).toBe(false);
    await finger.lift();
    await button('Back').last().click();

    // The shared phone keeps this refusal. The tests that follow each open another phone.
    await play('playMicrophone', { permission: 'refused' });
    const again = await holdMicrophone(screen);
    await text('Microphone permission is required for voice commands').waitFor();
    await again.lift();
    await button('OK').click();
});

it('takes a command from one tap on the home to a new session, by the microphone of the browser', async () => {
    // No playMicrophone here, unlike on the other phones, so the recording goes through the
    // browser's own microphone.
    const home = await openOther('/');
    await home.button('Start a voice session on this computer').click();
    await home.text(/^0:0[1-9]$/).waitFor();
    await home.text('Tap the microphone to send').waitFor();
    await home.pictures('voice-recording-unheld');
    // A screen reader presses the button by a click, without a touch.
    await home.button('Send').evaluate((microphone: HTMLElement) => microphone.click());
    await home.page.getByRole('textbox', { name: 'I heard:' }).waitFor();
    await decide(home.button('Send'));
    const started = [...computer.sessions.values()].at(-1)!;
    await expect.poll(async () => (await receivedBy(started)).map((message) => message.text)).toEqual([SPOKEN_TEXT]);
});

it('sends nothing unseen that a voice start has recorded until its speaker turned to another app', async () => {
    await command('setting voiceTranscriptConfirm auto_trusted');
    onTestFinished(async () => void (await command('setting voiceTranscriptConfirm confirm_always')));
    const home = await openOther('/');
    await home.play('playMicrophone', { permission: 'granted', level: -20 });
    await home.button('Start a voice session on this computer').click();
    await home.text(/^0:0[1-9]$/).waitFor();
    await home.play('setAppState', 'background');
    // Turning away ends the recording. Even with trusted transcripts sent by themselves, the words
    // wait in the field, because their speaker has not seen them.
    await expect.poll(() => home.field.inputValue()).toBe(SPOKEN_TEXT);
    expect(await receivedBy([...computer.sessions.values()].at(-1)!)).toEqual([]);
});

it('leaves the microphone that ends a recording where it is when the agent begins to ask', async () => {
    const home = await openOther('/');
    await home.play('playMicrophone', { permission: 'granted', level: -20 });
    await home.button('Start a voice session on this computer').click();
    await home.text(/^0:0[1-9]$/).waitFor();
    // The voice start has made the newest session, which is taken as the last in the list, and the
    // request has to appear there.
    computer.choose([...computer.sessions.values()].at(-1)!);
    await command('permission bash');
    await home.text('permission required').waitFor();
    await home.button('Send').tap();
    await home.page.getByRole('textbox', { name: 'I heard:' }).waitFor();
    // The tap has not stopped the agent as well.
    await home.button('Stop').waitFor();
    // The request is still open, so the tap meant for the microphone has not answered it.
    expect(await home.button('Yes').isEnabled()).toBe(true);
});

it('lets a phone on its side end the recording of a voice start, though its composer has nothing to hold', async () => {
    const home = await openOther('/', { size: { width: 740, height: 360 } });
    await home.button('Start a voice session on this computer').click();
    await home.text(/^0:0[1-9]$/).waitFor();
    await home.picture('voice-recording-sideways');
    await home.button('Send').tap();
    // Long before the recording would end by its limit.
    const words = home.page.getByRole('textbox', { name: 'I heard:' });
    await words.waitFor({ timeout: 15_000 });
    expect(await home.play('isMicrophoneOpen')).toBe(false);
    await words.focus();
    await home.play('showKeyboard', 200);
    // A keyboard of 200 leaves 160 of the 360 in height. The composer gives way so that the heard
    // words stay visible, and returns when the keyboard closes.
    await expect.poll(() => home.field.count()).toBe(0);
    await expect.poll(() => words.evaluate(isOnTop)).toBe(true);
    await home.picture('voice-heard-sideways-keyboard');
    await home.play('hideKeyboard');
    await home.field.waitFor();
});

it('waits with the recording of a voice start until the app is in front again, and drops it for who writes', async () => {
    const home = await openOther('/');
    await home.play('setAppState', 'background');
    await home.button('Start a voice session on this computer').click();
    await home.button('Hold to talk').waitFor();
    await home.page.waitForTimeout(1_000);
    // This pattern includes 0:00, so it would also find a recording that has only just begun.
    expect(await home.text(/^0:0\d$/).count()).toBe(0);
    await home.play('setAppState', 'active');
    await home.text(/^0:0[1-9]$/).waitFor();
    // A single letter is enough to end the recording, and nothing of what was said may turn up
    // later.
    await home.field.fill('W');
    await expect.poll(() => home.play('isMicrophoneOpen')).toBe(false);
    await home.send('Written instead');
    const started = [...computer.sessions.values()].at(-1)!;
    await expect
        .poll(async () => (await receivedBy(started)).map((message) => message.text))
        .toEqual(['Written instead']);
    expect(await home.page.getByRole('textbox', { name: 'I heard:' }).count()).toBe(0);
});
