/*
 * Checks that messages, pictures and answers reach the agent once and in order while the relay is
 * slow, refuses, loses an answer or can't be reached, and that the screen tells the truth
 * meanwhile. Each test sets faults on the relay; setting one returns a function that lifts it, and
 * whatever is left is cleared after the test. What arrived is read on the agent's side and
 * compared with the composer and the transcript. Stage and screen are shared, so drafts, sessions
 * and the page's clock carry over from step to step.
 */
import { afterEach, expect, it } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { decide } from './support/controls';
import { visit } from './support/everyScreen';
import { cutOff } from './support/relayOutage';
import { pickFromLibrary, picturesOf, png } from './support/sentPictures';
import { openSession, receivedBy } from './support/sessionScreen';
import { openStage } from './support/stage';

const stage = await openStage();
const { relay, computer, testAccount, command } = stage.local;
const session = await computer.startSession();
const screen = await openSession(stage, session);
const { page, field, button, text } = screen;
const accountId = testAccount!.account.id;

afterEach(() => relay.faults.clear());

const expectField = (value: string) => expect.poll(() => field.inputValue()).toBe(value);
/**
 * Send is marked as busy while something is on its way. It is matched as one element with both
 * properties, so another busy control doesn't count.
 */
const busySend = page.locator('[aria-busy=true]').and(button('Send'));

/** Lets neither calls nor news through, until the returned function is called. */
async function loseLine(): Promise<() => Promise<void>> {
    // New connections are refused before the present one is dropped, or the phone could be back in
    // between. The returned function lifts the refusal before it reconnects, for the same reason
    // the other way round.
    const reconnect = await cutOff(screen.context, relay.url);
    const accept = relay.faults.set({ kind: 'connection', at: accountId, action: 'refuse' });
    relay.faults.set({ kind: 'connection', at: accountId, action: 'drop' });
    return async () => {
        accept();
        await reconnect();
    };
}

it('hears afterwards what was said while the connection was lost', async () => {
    await session.tell({ type: 'message', message: 'Said in the light' });
    // Shows that news does arrive over the first connection, so that the message after the drop
    // really tests the recovery.
    await screen.text('Said in the light').waitFor();
    relay.faults.set({ kind: 'connection', at: accountId, action: 'dropWithoutRecovery' });
    await session.tell({ type: 'message', message: 'Said in the dark' });
    await screen.text('Said in the dark').waitFor();
});

it('a "Yes" on a line that has died without a word reaches the agent over the next one', async () => {
    let isAllowed = false;
    await session.begin(async (turn) => {
        isAllowed = !!(await turn.use(finishedTool('Bash', { command: 'git push' }, 'Done'), { ask: true }));
    });
    const revive = relay.faults.set({ kind: 'connection', at: accountId, action: 'silence' });
    await decide(button('Yes'));
    // The line gives no sign of its end, so the app has to find out by itself, and that may take
    // far longer than a usual poll.
    await expect.poll(() => isAllowed, { timeout: 30_000 }).toBe(true);
    revive();
});

it('sends a message once that the relay could not take before the app was left', async () => {
    const heal = relay.faults.set({ kind: 'status', at: 'POST /v3/sessions/{id}/messages', status: 503 });
    // Waits from before the sending, since the refusal could otherwise be over before anybody
    // listens.
    const refused = screen.page.waitForResponse((response) => response.status() === 503);
    await screen.send('On my way');
    await refused;
    await screen.play('setAppState', 'background');
    // The relay recovers only while the app is in the background, so the message has to be sent
    // again by the app's own doing when it returns.
    heal();
    await screen.play('setAppState', 'active');
    // The list covers the whole shared session, so the tests above must not send messages of their
    // own in it.
    await expect.poll(async () => (await receivedBy(session)).map(({ text }) => text)).toEqual(['On my way']);
    expect(await screen.text('On my way').count()).toBe(1);
});

it('goes back to the composer when only the answer was lost, and reaches the agent once from there', async () => {
    const fresh = await computer.startSession();
    await screen.show(fresh);
    const messages = '/v3/sessions/{id}/messages';
    // The relay takes the message but its answer is lost. The faults that follow close the other
    // ways to learn of it: reading the messages fails, and no news comes over the connection. So
    // the app can't know whether it was taken.
    relay.faults.set({ kind: 'lostAnswer', at: `POST ${messages}` });
    relay.faults.set({ kind: 'status', at: `GET ${messages}`, status: 503 });
    relay.faults.set({ kind: 'connection', at: accountId, action: 'refuse' });
    relay.faults.set({ kind: 'connection', at: accountId, action: 'drop' });
    await screen.send('Tidy up');
    await screen.play('setAppState', 'background');
    await page.evaluate(() => {
        // Keeps the real function before replacing it, or the new one would call itself. The page
        // then believes that 31 seconds more have passed while it was away.
        const { now } = Date;
        Date.now = () => now() + 31_000;
    });
    await screen.play('setAppState', 'active');
    await decide(button('Retry'));
    await expectField('Tidy up');
    await button('Send').click();
    await expectField('');
    await page.getByTestId('transcript').filter({ visible: true }).getByText('Tidy up', { exact: true }).waitFor();
    relay.faults.clear();
    await text('Sending…').waitFor({ state: 'detached' });
    const heard = async () => (await receivedBy(fresh)).map((message) => message.text);
    // The words left the phone twice, once with the lost answer and once from the composer, yet
    // they are heard once.
    expect(await heard()).toEqual(['Tidy up']);
    // Sending the same words again on purpose makes a new message, so repeats must not be
    // recognised by their text alone.
    await screen.send('Tidy up');
    await expect.poll(heard).toEqual(['Tidy up', 'Tidy up']);
    await page.evaluate(() => {
        // The real Date.now was held only inside the earlier call. The time is therefore rebuilt
        // from the performance clock, so that later tests don't run 31 seconds ahead.
        Date.now = () => Math.round(performance.timeOrigin + performance.now());
    });
});

it('tells of each message whether it has left, while the relay is slow, refuses and is gone', async () => {
    const other = await computer.startSession({ title: 'Unread so far' });
    const asking = await computer.startSession({ metadata: { permissionMode: 'bypassPermissions' } });
    await screen.show(asking);
    const uploads = 'POST /v1/sessions/{id}/attachments/request-upload';

    // The relay is slow: the sent words stay in the field until they are taken, and what is typed after them stays for
    // good.
    const hurry = relay.faults.set({ kind: 'delay', at: uploads, ms: 3_000 });
    await pickFromLibrary(screen, png('cat.png', 60));
    await field.fill('Who is this?');
    // The caret stands in front of the text when Send is pressed. What is typed next must still be
    // kept apart from the sent words: in the end the field holds "And that?" without them and
    // without the leading blank.
    await field.press('Home');
    await button('Send').tap();
    await busySend.waitFor();
    await field.pressSequentially(' And that?');
    await screen.pictures('sending-slow');
    await expectField('And that?');
    await expect.poll(() => button(/^Delete /).count()).toBe(0);
    hurry();

    // The relay refuses: no message leaves without its picture, and the picture is still there when the user comes
    // back.
    const accept = relay.faults.set({ kind: 'status', at: uploads, status: 500 });
    await pickFromLibrary(screen, png('dog.png', 60));
    await button('Send').tap();
    await text('Message Not Sent').waitFor();
    await screen.pictures('sending-refused');
    await button('OK').tap();
    accept();
    // A draft belongs to its session: the picture is not seen in another one and is there again on
    // return, under the name dog.jpg.
    await screen.show(session);
    expect(await button(/^Delete /).count()).toBe(0);
    await screen.show(asking);
    await button('Delete dog.jpg').waitFor();
    await expectField('And that?');
    await button('Send').tap();
    await expectField('');

    // The connection is gone: messages that wait say so, and so does a session of which nothing is known.
    await expect.poll(() => asking.working).toBe(false);
    // The form has to go to the session on the screen, and only after its last turn has ended.
    computer.choose(asking);
    await command('question form');
    await button('Stop').waitFor();
    const bringBack = await loseLine();
    await text('Waiting for a connection…').waitFor();
    await screen.send('Neither of them');
    await text('Sending…').waitFor();
    // Nobody presses Send for this text. The button is busy because the message before it is still
    // waiting, and the text stays in the field as a draft.
    await field.fill('And hurry');
    await busySend.waitFor();
    await screen.pictures('sending-gone');
    await screen.show(other);
    await expect.poll(() => text('Waiting for a connection…').count()).toBe(2);
    await screen.pictures('session-unknown');
    await visit(page, `/session/${other.id}/info`);
    await text('Connection Status').waitFor();
    // Without a connection nothing is known of this session, so it must not be shown as online.
    expect(await text('online').count()).toBe(0);
    await screen.show(asking);
    await expectField('And hurry');
    await bringBack();
    await button('Send').tap();
    await expectField('');
    await text('Sending…').waitFor({ state: 'detached' });
    // All four arrive in the order in which they were written, across the delay, the refusal and
    // the outage, and each of them once.
    await expect
        .poll(async () => (await receivedBy(asking)).map((message) => message.text))
        .toEqual(['Who is this?', 'And that?', 'Neither of them', 'And hurry']);
    expect(await picturesOf(asking)).toEqual(['cat.jpg 60', 'dog.jpg 60']);
    expect(await text('Waiting for a connection…').count()).toBe(0);
});

it('a picture that is taken away while it uploads goes nowhere, and the rest waits for another press', async () => {
    const fresh = await computer.startSession({ metadata: { permissionMode: 'bypassPermissions' } });
    await screen.show(fresh);
    const hurry = relay.faults.set({
        kind: 'delay',
        at: 'POST /v1/sessions/{id}/attachments/request-upload',
        ms: 20_000,
    });
    await pickFromLibrary(screen, png('secret.png', 60), png('cat.png', 60));
    await field.fill('Who is this?');
    await button('Send').tap();
    await busySend.waitFor();
    // The delay is 20 seconds and the wait below gives up after 10, so the button can only become
    // free because the upload was called off, not because the relay answered.
    await button('Delete secret.jpg').tap();
    // Long before the relay answers.
    await busySend.waitFor({ state: 'detached', timeout: 10_000 });
    await screen.pictures('sending-called-off');
    await expectField('Who is this?');
    hurry();
    await button('Send').tap();
    await expectField('');
    // Calling off the upload has sent nothing by itself: the one message is that of the second
    // press, with the picture that was left.
    await expect.poll(() => receivedBy(fresh)).toHaveLength(1);
    expect(await picturesOf(fresh)).toEqual(['cat.jpg 60']);
    // Taking a picture away is the user's own doing and must not be reported as a failure.
    expect(await text('Message Not Sent').count()).toBe(0);
});
