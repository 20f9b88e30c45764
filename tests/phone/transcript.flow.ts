/*
 * Fills sessions on the computer with messages of many kinds, opens them on the phone and checks
 * the words drawn, first folded and then open. The second test adds a refusal while the phone is
 * watching, so it also covers a message that changes after it was drawn.
 */
import { expect, test } from 'vitest';
import { EnvelopeDialect } from '../../dev/computer/agent/dialect';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();
const { computer, command } = local;

test('every kind of message draws, folded and open', async () => {
    await command('setting groupToolCalls true');
    const session = await computer.startSession();
    for (const scene of ['turn', 'command-echoes', 'participant']) await command(scene);
    await session.tell({ type: 'switch', mode: 'local' });
    await session.tell({ type: 'limit-reached', endsAt: 2_000_000_000 });
    await session.record.updateState((state) => {
        state.controlledByUser = true;
    });
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows(
        'Find out why the login test fails',
        'Worked ',
        'The login test needs a stand-in',
        '/compact',
        'Sent as goal',
        'Grace Okafor',
        'Switched to local mode',
        'Usage limit reached until ',
        'Permissions shown in terminal only',
    );
    // The line about the server is in the folded part. It must be absent here and appear once that
    // part is opened below.
    expect(phone.texts().join()).not.toMatch(/unknown time|cannot be shown|no server to talk to/);

    // The label goes on after "Worked " with words that the test does not fix, so the whole label
    // is looked up before the press.
    await phone.press(phone.labels().find((label) => label.startsWith('Worked '))!);
    await phone.shows('git log --oneline -5', 'The test has no server to talk to.', 'Hide');
    await phone.press('Copy');
    await expect.poll(phone.labels).toContain('Copied');

    // The finger stays down until the menu with Copy is there. Lifting it must leave the menu
    // open, or Cancel could not be pressed.
    await phone.touch('All tests pass', 'Start');
    await expect.poll(phone.texts).toContain('Copy');
    await phone.touch('All tests pass', 'End');
    await phone.press('Cancel');
    await expect.poll(phone.texts).not.toContain('Copy');
    await phone.shows('All tests pass');
});

test('a message waits for its agent, and is refused', async () => {
    await command('machine kez');
    const session = await computer.startSession({ harness: 'kez' });
    // The refusal below names its message by id, so the appended record is kept.
    const [message] = await session.record.append([
        { role: 'user', content: { type: 'text', text: 'Ship it' }, meta: { expectsAcceptance: true } },
    ]);
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('Ship it', 'Sending…');
    const refusal = { t: 'user-message-rejected', ref: message!.id, reason: 'Queue is full' };
    await session.record.append([new EnvelopeDialect({ pace: computer.pace }).envelope(refusal)]);
    await phone.shows('Ship it', 'Not sent: Queue is full');
});
