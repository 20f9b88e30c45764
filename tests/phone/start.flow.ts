import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { openPhoneStage, type StagedPhone } from './stage';

const { local, startSignedIn } = await openPhoneStage();

test('who is signed in stays so while the key store fails for a moment', async () => {
    await local.computer.startSession({ title: 'Mend the build' });
    let failures = 2;
    const read = async (key: string) => {
        if (key === 'auth_credentials' && failures-- > 0) throw new Error('Keystore operation failed');
        return key === 'auth_credentials' ? JSON.stringify(local.testAccount?.credentials) : null;
    };
    const phone = await startSignedIn(undefined, {
        expoModules: { ExpoSecureStore: { getValueWithKeyAsync: read, getValueWithKeySync: () => null } },
    });
    await phone.shows('Mend the build');
    expect(phone.texts()).not.toContain('Connect my computer');
});

test('who refuses notifications is not asked again at once', async () => {
    let phone: StagedPhone | undefined;
    let asked = 0;
    // The system takes the second "no" for good.
    const permission = async () => ({
        status: asked ? 'denied' : 'undetermined',
        granted: false,
        canAskAgain: asked < 2,
    });
    const ask = async () => {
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
    await wait(1_000);
    expect(asked).toBe(1);
});
