/*
 * Plays scenes on the local computer and follows them on the phone: tool cards and their pages,
 * permission requests, pictures and a long transcript. Most tests write the session first and then
 * open it; those with requests also answer them, from the phone or on the computer's side.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

/** A button that has only just appeared takes no press. After this time it does. */
const LOOK_MS = 1_000;

/**
 * The scene is played before the phone signs in, so the phone opens a session that already has its
 * content or its open request.
 */
async function play(scene: string) {
    await local.computer.startSession();
    await local.command(scene);
    return startSignedIn(`/session/${(await local.computer.session()).id}`);
}

test('every tool draws as a card and as a page', { timeout: 120_000 }, async () => {
    const phone = await startSignedIn('/gallery?section=Tools');
    await phone.shows('+4 more tools', '☑ Read the code', 'screenshot.png');
    await phone.press('Asking');
    await phone.shows('Submit Answer', 'Stop, and explain what to do');
    await phone.press('Pages');
    await phone.press('Failed');
    await phone.shows('Edit 2 of 2', 'Input Parameters', 'No such file or directory');
});

test('a command is allowed, and its output read on its page', async () => {
    const phone = await play('calls chain');
    await phone.shows('Yes');
    await wait(LOOK_MS);
    await phone.press('Yes');
    await phone.shows('That was all.');
    await expect.poll(phone.told).toContain('online');
    await phone.press('cat a.txt && rm -r build');
    // The prompt sign is followed by a no-break space, which an ordinary space here would not
    // match.
    await phone.shows('$\u00A0', 'one');
});

test('a command that begins with a Hebrew letter runs from the left on its page and in a script, too', async () => {
    const command = 'א; ls -l; ב echo hi #';
    const session = await local.computer.startSession();
    await session.play(async (turn) => {
        await turn.use(finishedTool('Bash', { command }, 'hi'));
        await turn.use(finishedTool('Edit', { file_path: 'a.txt', old_string: 'b', new_string: `1. ${command}` }, ''));
    });
    const phone = await startSignedIn(`/session/${session.id}`);
    // The text starts with an invisible left-to-right mark. Without it, the first strong letter,
    // the Hebrew one, would make the line run from the right.
    await phone.shows('\u200E1. א; ls');
    await phone.press(command);
    await phone.shows('$\u00A0', '\u200Eא; ls');
});

test('a finger that came down on one request answers none that has taken its place meanwhile', async () => {
    const phone = await play('permission again');
    const { record, answers } = await local.computer.session();
    const asked = () => Object.keys(record.state.requests ?? {});
    await phone.shows('Yes');
    await wait(LOOK_MS);
    await phone.touch('Yes', 'Start');
    const [first] = asked();
    await answers.answerPermission(first!, { approved: true });
    await phone.shows('git status --ignored');
    // The new button must be old enough to take a press. Otherwise its youth alone could explain
    // why nothing is answered, and the test would not show that the finger's start counts.
    await wait(LOOK_MS);
    await phone.touch('Yes', 'End');
    // Nothing should happen here, so there is no change to poll for, and a fixed time has to pass.
    await wait(300);
    expect(asked()).toHaveLength(1);

    // A whole press on the second request does answer it, so the button was working all along.
    for (const phase of ['Start', 'End'] as const) await phone.touch('Yes', phase);
    await expect.poll(asked).toEqual([]);
});

test('pictures are opened', async () => {
    const phone = await play('images');
    await expect.poll(phone.labels).toEqual(expect.arrayContaining(['moving.gif', 'Error']));
    await phone.shows('damaged.png');
});

test('a session draws as agents really write it', async () => {
    const phone = await play('transcript asWritten');
    await phone.shows('patch failed', 'API Error: 529 Overloaded');
    phone.drag('patch failed', 1_800);
    await phone.shows('Blue, not red', 'Get-ChildItem src', "You've hit your limit · resets 9pm");
    expect(phone.texts().join()).not.toContain('task-notification');
});
