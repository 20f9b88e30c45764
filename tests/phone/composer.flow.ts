/*
 * Plays typing, touches and the keyboard against the phone's composer and mostly judges by what
 * the computer's session has received, not by what the screen shows. The tests share one stage,
 * but each opens its own screen. Calls to rest() let the app finish its reaction before the next
 * press, which would otherwise act on an older state of the field.
 */
import { expect, test } from 'vitest';
import { receivedBy } from '../browser/support/sessionScreen';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();
const FIELD = 'Type a message ...';

test('the composer draws its figures, menus and suggestions, and sends', async () => {
    // Runs one after the other, before the session is read and the screen opens, so that the
    // composer starts with all of these conditions in place.
    for (const scene of ['machine kez', 'withdrawn-model', 'limits', 'full-context']) await local.command(scene);
    const session = await local.computer.session();
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('90% context', '42% week');

    await phone.press('MODEL');
    await phone.shows('Acme', 'Orbit · unavailable');
    await phone.press('M Small');
    await phone.press('PERMISSION MODE');
    await phone.shows('no writes');
    await phone.press('Read only');
    await phone.press('EFFORT');
    await phone.shows('Low');
    await phone.press('High');

    await phone.type(FIELD, '/');
    await phone.shows('Set a session goal');
    await phone.type(FIELD, 'Read @READM');
    await phone.shows('README.md', 'FILE');
    // A phone's keyboard adds the line break even if the app has handled its Enter.
    await phone.type(FIELD, 'Read @READM\n');
    await phone.rest();
    await phone.press('Send');
    const meta = { model: 'm-small', permissionMode: 'read-only', effort: 'high' };
    await expect
        .poll(() => receivedBy(session))
        .toMatchObject([{ text: expect.stringMatching(/^Read @README.md ?$/), meta }]);

    // Behind a blank, the line may just end there.
    await phone.type(FIELD, 'Tidy @assets icons');
    await phone.shows('logo.png');
    await phone.type(FIELD, 'Tidy @assets icons\n');
    await phone.rest();
    await phone.press('Send');
    // Here the suggestion is offered too, but the text must stay as typed. Trimming removes the
    // line break that the keyboard has added.
    await expect.poll(async () => (await receivedBy(session)).at(-1)?.text.trim()).toBe('Tidy @assets icons');
});

test('a finger that slides off the button still holds it', async () => {
    const phone = await startSignedIn('/gallery?section=Composer');
    await phone.shows('No machines', '✗ gemini');
    expect(phone.labels()).toContain('Delete blue.png');
    await phone.touch('Hold to talk', 'Start');
    await phone.shows('record');
    // The finger slides on in two steps and is still down after both. Only its release at 61 ends
    // the recording, and the gallery then logs a cancel.
    for (const above of [58, 61]) {
        await phone.touch('Hold to talk', 'Move', above);
        await phone.rest();
    }
    await phone.touch('Hold to talk', 'End', 61);
    await phone.shows('record cancel');
});

test('a finger that moves sends on an open keyboard, and after a dialog has taken it away', async () => {
    const session = await local.computer.startSession();
    const phone = await startSignedIn(`/session/${session.id}`);
    // A tap as a real finger makes it, with a small move before the release. The move must not
    // turn the press into a drag.
    const tap = async (name: string) => {
        await phone.touch(name, 'Start');
        await phone.touch(name, 'Move', 2);
        await phone.touch(name, 'End', 2);
    };
    await phone.shows('No messages yet');
    phone.slideKeyboard(320);
    await phone.type(FIELD, 'Look here');
    await phone.rest();
    await tap('Send');
    await phone.shows('Look here');

    await phone.type(FIELD, 'And there');
    // The finger stays down until Copy appears and is lifted only then, since a touch that ends
    // sooner would be no long press.
    await phone.touch('Look here', 'Start');
    await expect.poll(phone.texts).toContain('Copy');
    await phone.touch('Look here', 'End');
    await phone.press('Copy');
    await phone.rest();
    // The dialog has taken the keyboard away meanwhile, and the text typed before it must still go
    // out with a single tap.
    await tap('Send');
    await expect.poll(() => receivedBy(session)).toMatchObject([{ text: 'Look here' }, { text: 'And there' }]);
});

test('whoever types on while a message leaves the field finds only the new letters there', async () => {
    const session = await local.computer.startSession();
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('No messages yet');
    await phone.type(FIELD, 'The first message');
    // Deliberately not awaited here: the typing has to run on while Send is pressed. Its promise
    // is collected afterwards, so that a failure in it still fails the test.
    const typedOn = phone.typeOn(FIELD, 'And the second');
    await phone.press('Send');
    await typedOn;
    await phone.rest();
    await phone.press('Send');
    await expect
        .poll(() => receivedBy(session))
        .toMatchObject([{ text: 'The first message' }, { text: 'And the second' }]);
});

test('a link in an own message does not keep its writer from copying that', async () => {
    const session = await local.computer.startSession();
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('No messages yet');
    await phone.type(FIELD, 'Read [the guide](https://example.com/guide)');
    await phone.press('Send');
    await phone.shows('the guide');
    await phone.hold('the guide');
    await phone.shows('Copy');
    // Holding the link must open the menu only. An address in this list would mean that the hold
    // also counted as a press on the link.
    expect(phone.openedAddresses).toEqual([]);
});
