/*
 * Plays small accidents of touch, text and links: a scroll that begins on a row, odd Markdown, a
 * long hold, and a link that comes while nobody is signed in. Where a test expects that nothing
 * happens, it also makes the same gesture succeed, so that a dead screen cannot pass.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import build from '@/constants/build.json';
import { startPhone } from './phone';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('a scroll prepares no session screen, and a resting finger does', async () => {
    await local.computer.startSession({ title: 'Under the finger', path: 'app' });
    const phone = await startSignedIn();
    await phone.shows('Under the finger');
    // These labels are the measure for both halves of the test: unchanged after a cancelled touch,
    // changed under a finger that stays.
    const home = phone.labels();

    // Both touches are sent at once, so that no pause of a busy machine comes between them.
    await Promise.all([phone.touch('Under the finger', 'Start'), phone.touch('Under the finger', 'Cancel')]);
    // That something does not happen cannot be polled for, so the test gives a late preparation
    // time to show itself.
    await wait(300);
    await phone.rest();
    expect(phone.labels()).toEqual(home);

    await phone.touch('Under the finger', 'Start');
    await expect.poll(phone.labels).not.toEqual(home);
    await phone.touch('Under the finger', 'Cancel');
});

test('an answer shows its stars, its code and the host of its picture', async () => {
    const phone = await startSignedIn('/gallery?section=Markdown');
    const answer = [
        'rm build/* *é*',
        '````ts',
        'if (a) b();',
        '````',
        '![odd](thumbhash:/%%%)',
        '![](HTTP://Far.example)',
    ];
    // In the last row the pipe is escaped, so `c \| d` is one cell that reads `c | d`.
    await phone.type('Try some Markdown', [...answer, 'a|b', '-|-', 'c \\| d'].join('\n'));
    await phone.shows('rm build/* ', 'odd', 'far.example', 'c | d');
    await phone.press('far.example');
    await expect.poll(phone.labels).toContain('Markdown image');
});

test('who holds an answer or a link to copy it neither sends nor opens it', async () => {
    const phone = await startSignedIn('/gallery?section=Markdown');
    await phone.shows('Yes, all of them', 'the guide');
    // An answer that has only just come takes no press.
    await wait(1_000);
    for (const words of ['Yes, all of them', 'the guide']) await phone.hold(words);
    // Android selects the text just before the finger lifts.
    await phone.hold('Yes, all of them', 450);
    // 'nothing yet' is still on the screen as long as no answer has been sent.
    expect([phone.texts().includes('nothing yet'), phone.openedAddresses]).toEqual([true, []]);

    // A press right after the last one would be a double tap.
    await wait(1_000);
    for (const words of ['Yes, all of them', 'the guide']) {
        // Start and End follow each other without a hold, which makes a plain press of the same
        // words that were held above.
        for (const phase of ['Start', 'End'] as const) await phone.touch(words, phase);
    }
    await phone.shows('Yes, all of them');
    await expect.poll(phone.texts).not.toContain('nothing yet');
    expect(phone.openedAddresses).toEqual(['https://example.com/guide']);
});

test('signed out, a link leads to the welcome', async () => {
    // No secrets are given, so this phone is signed out. It is started without the stage, and the
    // test has to close it itself.
    const phone = await startPhone({ link: `${build.scheme}://settings/account` });
    onTestFinished(phone.close);
    await expect.poll(phone.texts).toContain('Connect my computer');
    await expect.poll(phone.texts).not.toContain('Account');
    expect(phone.faults()).toEqual([]);
});
