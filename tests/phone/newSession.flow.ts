/*
 * Plays the form for a new session: its pickers and the start of a session, and then a link that
 * tries to have a half-written task sent. Both tests first start a session on the computer and
 * wait for `~/app`, so that the form is filled before they touch it.
 */
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('every picker draws, and a session starts', async () => {
    await local.command('machine kez');
    await local.computer.startSession();
    const phone = await startSignedIn('/new');
    await phone.shows('~/app');
    for (const [control, shown] of [
        ["Ada's laptop", 'online'],
        ['~/app', 'Recent'],
        ['no worktree', 'new worktree'],
        ['Agent: claude code', 'antigravity'],
        ['Settings', 'MODEL'],
        ['PERMISSION MODE', 'PERMISSION MODE'],
    ] as const) {
        // Pickers are opened one after another in the same app, so each also has to leave the next
        // control within reach.
        await phone.press(control);
        await phone.shows(shown);
    }
    await phone.press('Back');
    await phone.shows('MODEL');
    // A second tap chooses nothing, and the click of a screen reader right after it does.
    // Both taps bear the same time, so that no pause of a busy machine comes between them.
    const at = performance.now();
    for (const name of ['PERMISSION MODE', 'Plan']) {
        await phone.touch(name, 'Start', 0, at);
        await phone.touch(name, 'End', 0, at);
    }
    await phone.rest();
    await phone.press('Plan');
    await phone.shows('MODEL', 'Plan');

    await phone.type('Ask claude code', 'From the phone');
    await phone.press('Send');
    await phone.shows('From the phone');
});

test('no link has the half-written task of the form started, however it is written', async () => {
    await local.computer.startSession();
    const phone = await startSignedIn('/new');
    await phone.shows('~/app');
    await phone.type('Ask claude code', 'Half written');
    await phone.press('Back');
    const before = local.computer.sessions.size;
    // Decoded once, `x` is the text `1&autoSubmit=1`. Decoded twice, the second half would become
    // a parameter of its own.
    phone.open('/new?x=1%26autoSubmit%3D1');
    await phone.shows('~/app');
    // Leaves time for a session that should not start, as its absence cannot be polled for.
    await setTimeout(1_500);
    expect(local.computer.sessions.size).toBe(before);
});
