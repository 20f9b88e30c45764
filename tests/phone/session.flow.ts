/*
 * Takes one session through its life as the phone sees it. Presses on the phone are checked at the
 * computer, and changes at the computer are checked on the phone. The steps build on each other:
 * the session must be stopped before it is resumed, and it is removed last.
 */
import { expect, test } from 'vitest';
import { receivedBy } from '../browser/support/sessionScreen';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('a session is opened, written to, stopped, resumed and deleted', async () => {
    const metadata = { version: '0.9.9', permissionMode: 'plan', gitBranch: 'main' };
    const session = await local.computer.startSession({ title: 'On the phone', metadata });
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('On the phone', 'main', 'No messages yet', 'CLI Update Required');

    phone.slideKeyboard(320);
    await phone.type('Type a message ...', 'Make a plan');
    // The typed text gets time to be drawn before the button is pressed.
    await phone.rest();
    await phone.press('Send');
    // The array must match in length too, so a message that was sent twice would fail here.
    await expect.poll(() => receivedBy(session)).toMatchObject([{ text: 'Make a plan' }]);
    await phone.shows('Make a plan');
    await phone.press('Stop');
    await expect.poll(() => session.working).toBe(false);

    await local.command('resume same');
    await phone.shows('This session is inactive.');
    await phone.press('Resume Session');
    await expect.poll(() => session.running).toBe(true);
    // The terminal command is expected once the computer is out of reach.
    local.computer.goOffline();
    await phone.shows('To resume it from the terminal:', 'jorvi claude --resume');

    local.computer.account.sessions.remove(session.id);
    await phone.shows('This session has been permanently removed');
});
