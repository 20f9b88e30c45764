/*
 * Looks for colours of the wrong theme in what React has drawn, once after the system switches to
 * dark and once after a choice in the settings. The first test fills the screen with a message, a
 * finished turn and the permission choices before it switches, so that many kinds of view must
 * change.
 */
import { expect, test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('the phone goes dark, and nothing on the screen keeps a colour of the light', async () => {
    await local.command('turn');
    const session = await local.computer.session();
    await session.record.append(session.dialect.text('next', 'See `main` and [the guide](https://guide.example)'));
    const phone = await startSignedIn();
    await phone.shows("Ada's laptop");
    phone.open(`/session/${session.id}`);
    await phone.type('Type a message ...', 'Look around');
    await phone.rest();
    await phone.press('Send');
    await phone.press('Stop');
    await expect.poll(() => session.working).toBe(false);
    await phone.press('PERMISSION MODE');
    await phone.rest();
    // Shows that light colours are found at all. Otherwise the empty lists after the switch would
    // prove nothing.
    expect(phone.drawnIn('light')).not.toEqual([]);
    expect(phone.drawnIn('dark')).toEqual([]);

    phone.switchTo('dark');
    await expect.poll(() => phone.drawnIn('light')).toEqual([]);

    // Views that are first drawn after the switch, such as the Stop button, must be dark too.
    await phone.type('Type a message ...', 'Go on');
    await phone.rest();
    await phone.press('Send');
    await expect.poll(phone.labels).toContain('Stop');
    await expect.poll(() => phone.drawnIn('light')).toEqual([]);
    expect(phone.faults()).toEqual([]);
});

test('a theme that is chosen in the settings changes all views once', async () => {
    const phone = await startSignedIn('/settings/appearance');
    await phone.press('Match system settings');
    await phone.shows('Always use light theme');
    // Each press acts on the choice now shown: system, then light, then dark.
    await phone.press('Always use light theme');
    await phone.shows('Always use dark theme');
    await expect.poll(() => phone.drawnIn('light')).toEqual([]);
});
