/*
 * Plays voice commands and session bars on one stage that the tests share. Each session test
 * starts a session on the local computer, gives it its scenes, and only then opens the app on that
 * session and waits for words on the screen.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import appConfig from '../../app.config';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('the app asks for the microphone, and for no service to play in the background', () => {
    expect(appConfig.android?.blockedPermissions).not.toContain('android.permission.RECORD_AUDIO');
    // The whole entry must be equal, so one more option for this plugin fails here too.
    expect(appConfig.plugins).toContainEqual([
        'expo-audio',
        { recordAudioAndroid: true, enableBackgroundPlayback: false },
    ]);
});

test('a command is recorded as the payload says, checked and approved', async () => {
    const session = await local.computer.startSession();
    await local.command('voice unsure "Delete the logs"');
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.touch('Hold to talk', 'Start');
    await phone.shows('Release to send');
    await wait(350);
    // The lift asks for the control by its first name, although the screen now says "Release to
    // send".
    await phone.touch('Hold to talk', 'End');
    await phone.shows('Low confidence');
    // The array must match in length: one hold makes exactly one recording, which may have further
    // fields.
    expect(phone.recordings).toMatchObject([
        {
            extension: '.m4a',
            outputFormat: 'mpeg4',
            audioEncoder: 'aac',
            sampleRate: 44_100,
            numberOfChannels: 1,
            bitRate: 32_000,
            audioSource: 'voice_recognition',
        },
    ]);
    await phone.press('Send');
    await phone.shows('Auto-deny in');
    await phone.press('Approve once');
    // These are the words given to the `voice` command above.
    await phone.shows('Delete the logs');
});

test('the bars above the composer and a form draw', async () => {
    const session = await local.computer.startSession();
    for (const scene of ['goal', 'task', 'result-voice', 'question mixed']) await local.command(scene);
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.shows('All tests green', 'Running the tests', 'The build is green.', 'Paused');
    await phone.press('2 more questions');
    await phone.shows('Anything else?', 'Send answer');
});
