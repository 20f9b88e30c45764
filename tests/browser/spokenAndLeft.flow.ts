import { afterEach, beforeEach, expect, it } from 'vitest';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';
import { holdMicrophone, speak } from './support/talk';

const stage = await openStage();
const { computer, command, relay, testAccount } = stage.local;
const session = await computer.startSession({ title: 'Spoken to' });
const other = await computer.startSession({ title: 'The other one' });
const screen = await openSession(stage, session);
const { page, field, button, text, play } = screen;
/**
 * Only visible boxes match, so a count of 0 means that none shows, whatever covered screens still
 * hold in the page.
 */
const heard = page.getByRole('textbox', { name: 'I heard:' }).filter({ visible: true });

const expectField = (words: string) => expect.poll(() => field.inputValue()).toBe(words);
const expectHeard = (words: string) => expect.poll(() => heard.inputValue()).toBe(words);
const sentTo = async (to: typeof session) => (await receivedBy(to)).map((message) => message.text);
const say = async (words: string) => {
    await command(`voice text "${words}"`);
    await speak(screen);
};
const back = () => button('Back').last().click();
const openDetails = async () => {
    await button('Details').click();
    await text('Quick Actions').waitFor();
};
/** As after the phone has ended the app: only what is stored on the device is left. */
const startAgain = async () => {
    await page.reload();
    await field.waitFor();
    await play('playMicrophone', { permission: 'granted', level: -20 });
};
let sentBefore: string[] = [];

beforeEach(async () => {
    await play('playMicrophone', { permission: 'granted', level: -20 });
    await screen.show(session);
    // Taken anew before each test, because `afterEach` compares with it: words may reach the
    // composer of `session`, but no test here may get a message through to its agent.
    sentBefore = await sentTo(session);
});
afterEach(async () => {
    relay.faults.clear();
    for (const line of ['voice text', 'voice slow 0', 'gate by-text']) await command(line);
    await play('setAppState', 'active');
    // A draft outlives its test, so the composer is emptied for the next one.
    await field.fill('');
    expect(await play('isMicrophoneOpen')).toBe(false);
    expect(await sentTo(session)).toEqual(sentBefore);
});

it.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
    ['Back', back, () => screen.show(session)],
    ['the details', openDetails, back],
    ['the tap on a notification', () => screen.show(other), back],
])('what is written down after %s stands in the composer of its session', async (_, leave, comeBack) => {
    // The words have to come while the session is out of sight: they are held back for 2 s, and
    // the test comes back only after 3 s.
    await command('voice slow 2');
    await say('Said in passing');
    await leave();
    await page.waitForTimeout(3_000);
    await comeBack();
    await expectField('Said in passing');
    expect(await heard.count()).toBe(0);
});

it('names the session whose words are lost to somebody who has left it', async () => {
    // The delay lets the failure arrive when the other session is already open, which is why the
    // notice has to name the title "Spoken to".
    await command('voice slow 2');
    await command('voice error ASR_FAILED');
    await speak(screen);
    await screen.show(other);
    await text(/^What you said in “Spoken to” is lost\.\s+Could not recognize the audio/).waitFor();
    await screen.pictures('voice-lost');
    await button('OK').click();
});

it('keeps the words of two sessions apart that are spoken to one after the other', async () => {
    await command('voice slow 4');
    await say('For the first');
    await screen.show(other);
    // From here words come at once, so the second session has its words while those of the first,
    // spoken under "voice slow 4", are still outstanding.
    await command('voice slow 0');
    await say('For the second');
    await expectHeard('For the second');
    await button('Send').first().click();
    await expect.poll(() => sentTo(other)).toEqual(['For the second']);
    // Waits until the words are transcribed. A user who is back earlier is asked to check them instead.
    await page.waitForTimeout(4_000);
    await back();
    await expectField('For the first');
});

it('loses nothing to a gap in the line as the finger lifts', async () => {
    await command('voice slow 2');
    await say('Said into the gap');
    await page.waitForTimeout(500);
    relay.faults.set({ kind: 'connection', at: testAccount!.account.id, action: 'drop' });
    await expectHeard('Said into the gap');
    await button('Cancel').click();
});

it('waits for a computer that has gone for a moment', async () => {
    await command('voice text "Said to a sleeper"');
    // Holds the finger by hand instead of calling `say`, because the computer has to go offline
    // during the recording and still be away when the finger lifts.
    const finger = await holdMicrophone(screen);
    await text(/^Release to send/).waitFor();
    await page.waitForTimeout(350);
    computer.goOffline();
    await button(/^Copy:/).waitFor();
    await finger.lift();
    await page.waitForTimeout(1_000);
    await computer.goOnline();
    await expectHeard('Said to a sleeper');
    await button('Cancel').click();
});

it('keeps what was heard and corrected until new words have come', async () => {
    await say('Heard first');
    await heard.fill('Corrected');
    const finger = await holdMicrophone(screen);
    await text(/^0:0[1-9]$/).waitFor();
    await screen.pictures('voice-said-anew');
    // Sliding up before the lift gives the recording up. The text is still set to "Heard first",
    // so finding "Corrected" further down also shows that this recording brought no words.
    for (const up of [30, 90]) await finger.slide(up);
    await finger.lift();
    await text(/^0:0[1-9]$/).waitFor({ state: 'detached' });
    await command('voice error ASR_FAILED');
    await speak(screen);
    await text(/^Could not recognize the audio/).waitFor();
    await button('OK').click();
    await expectHeard('Corrected');
    // Setting a text again ends the failure set above. It differs from "Corrected", so the box
    // shows that new words replace the old ones.
    await say('Heard first');
    await expectHeard('Heard first');
    await button('Cancel').click();
});

it('what was heard waits in the composer of a session that another one has covered', async () => {
    await say('Rename the column');
    await expectHeard('Rename the column');
    await screen.show(other);
    await screen.show(session);
    await expectField('Rename the column');
    expect(await heard.count()).toBe(0);
});

it('has a draft of what waits to be checked once the app is put away, also of what comes only then', async () => {
    await say('Heard');
    await heard.fill('Heard and corrected');
    await play('setAppState', 'background');
    await startAgain();
    await expectField('Heard and corrected');
    await field.fill('');
    // Now the app goes to the background before the words exist, since they take 1 s and
    // `setAppState` follows at once.
    await command('voice slow 1');
    await say('Heard behind another app');
    await play('setAppState', 'background');
    await expectField('Heard behind another app');
});

it('writes down what was said until the app was put away', async () => {
    await command('voice text "Until the phone rang"');
    const finger = await holdMicrophone(screen);
    await text(/^0:0[1-9]$/).waitFor();
    await play('setAppState', 'background');
    // The finger is still down here: going to the background has to end the recording without the
    // lift.
    await expectField('Until the phone rang');
    await finger.lift();
});

it('gives back what the gate was asking about, and tells what was not written down, when the app was ended', async () => {
    await say('Delete the drafts');
    await button('Send').first().click();
    await button('Approve once').waitFor();
    // The gate has no answer yet when the app starts again, so the message is neither approved nor
    // refused and its text has to return as a draft.
    await startAgain();
    await expectField('Delete the drafts');
    await field.fill('');
    await command('voice slow 30');
    await say('Never written down');
    await page.waitForTimeout(500);
    await startAgain();
    await text(/^What you said in “Spoken to” is lost\.\s+The app was closed/).waitFor();
    await button('OK').click();
    // One more start shows that the notice is given once and does not return after it was
    // answered.
    await startAgain();
    expect(await text(/is lost/).count()).toBe(0);
});

it('a finger that held the microphone sends nothing of a session that has come up meanwhile', async () => {
    await screen.show(other);
    await field.fill('Not yet');
    await screen.show(session);
    await command('voice text "Held on"');
    const finger = await holdMicrophone(screen);
    await text(/^Release to send/).waitFor();
    // A shorter recording counts as an accident.
    await page.waitForTimeout(800);
    await screen.show(other);
    // The other session has been on the screen for long enough to take a new press.
    await page.waitForTimeout(800);
    await finger.lift();
    await page.waitForTimeout(500);
    await expectField('Not yet');
    // `afterEach` empties only the composer on the screen, which will be that of `session`, so the
    // draft of the other one is cleared here.
    await field.fill('');
    await screen.show(session);
    await expectField('Held on');
});
