/*
 * Checks what the app keeps, and what it asks for, when the system around it misbehaves at the
 * start or ends its activity. Native modules are replaced by small played ones whose state lives
 * in the test, so that the test can read afterwards what the app has done to it.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { openPhoneStage, type StagedPhone } from './stage';

const { local, startSignedIn } = await openPhoneStage();

/**
 * The phone's key store, which begins to answer a while after the first call. Until then, reading a value deletes it.
 */
function wakingKeyStore(held: Record<string, string | undefined>, asleepMs: number) {
    // Zero means that nobody has called yet. The first call of any kind sets the time, and later
    // ones leave it: with 1,000 ms, a first call at 5,000 wakes the store at 6,000.
    let wakesAt = 0;
    const isAwake = () => {
        wakesAt ||= Date.now() + asleepMs;
        return Date.now() >= wakesAt;
    };
    const getValueWithKeySync = (key: string) => {
        // This deletes from the caller's own object, so a test can see there what a read that came
        // too early has cost.
        if (!isAwake()) delete held[key];
        return held[key] ?? null;
    };
    const setValueWithKeySync = (value: string, key: string) => {
        if (!isAwake()) throw new Error('Could not encrypt the value');
        held[key] = value;
    };
    return {
        getValueWithKeySync,
        setValueWithKeySync,
        // Both forms share one waking time, and a write that comes too early rejects here instead
        // of throwing.
        getValueWithKeyAsync: async (key: string) => getValueWithKeySync(key),
        setValueWithKeyAsync: async (value: string, key: string) => setValueWithKeySync(value, key),
    };
}

test('who is signed in stays so while the key store does not answer for a moment', async () => {
    await local.computer.startSession({ title: 'Mend the build' });
    const held = { auth_credentials: JSON.stringify(local.testAccount?.credentials), probe: 'probe' };
    // Reading the credentials within the first second would delete them, so the session's title
    // can appear only if the app holds that read back until the store answers.
    const phone = await startSignedIn(undefined, { expoModules: { ExpoSecureStore: wakingKeyStore(held, 1_000) } });
    await phone.shows('Mend the build');
});

test('a key store that stays away costs nobody the account, or the key for spoken words', async () => {
    const held = { auth_credentials: JSON.stringify(local.testAccount?.credentials), inference_openai_key: 'sk-1' };
    const phone = await startSignedIn(undefined, { expoModules: { ExpoSecureStore: wakingKeyStore(held, 60_000) } });
    await phone.shows('Connect my computer');
    // A read of either key during the 60 seconds of sleep would have removed it, so both entries
    // still being there shows that neither was read.
    expect(held).toMatchObject({ auth_credentials: expect.anything(), inference_openai_key: 'sk-1' });
});

test('who refuses notifications is not asked again at once', async () => {
    // The app may ask while it is still starting, before this is set, which is why the events
    // below are sent only if there is a phone.
    let phone: StagedPhone | undefined;
    let asked = 0;
    // The system takes a second "no" as final.
    const permission = async () => ({
        status: asked ? 'denied' : 'undetermined',
        granted: false,
        canAskAgain: asked < 2,
    });
    const ask = async () => {
        // Counting before the waits makes a second request count even while the first dialog is
        // open. After one "no" the system would still allow another, so it is up to the app to
        // hold back.
        asked++;
        // The dialog is a window of its own: the app leaves the screen's front, and returns.
        for (const state of ['background', 'active']) {
            await wait(100);
            phone?.emit('appStateDidChange', { app_state: state });
        }
        return permission();
    };
    phone = await startSignedIn(undefined, {
        expoModules: {
            ExpoNotificationPermissionsModule: { getPermissionsAsync: permission, requestPermissionsAsync: ask },
        },
    });
    await expect.poll(() => asked).toBe(1);
    // The count is 1 as soon as the dialog opens, and the app is active again some 200 ms later.
    // The rest of the second is left for a repeated request to show itself.
    await wait(1_000);
    expect(asked).toBe(1);
});

test('what was written in a document is there again after Android has ended the activity alone', async () => {
    const phone = await startSignedIn('/artifacts/new');
    await phone.shows('TITLE');
    await phone.type('Enter a title for your artifact', 'Written in the train');
    await expect.poll(() => phone.given('text')).toContain('Written in the train');
    phone.emit('appStateDidChange', { app_state: 'background' });
    phone.endActivity();
    // With no text left on the screen, what is found below must have been drawn by the new start.
    await expect.poll(phone.texts).toEqual([]);
    phone.emit('appStateDidChange', { app_state: 'active' });
    phone.startApp();
    await expect.poll(() => phone.given('text')).toContain('Written in the train');
});
