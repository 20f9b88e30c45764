/*
 * Checks that unregistering outlasts a start of the app. The mocked library keeps the phone's
 * token, the one last given to the push service, and whether the library registers by itself at a
 * start. The phone is within reach only while both tokens are the same.
 */
import { expect, it, vi } from 'vitest';

/** The push service reaches a phone by the last token that it was given. */
const phone = vi.hoisted(() => ({ token: 0 as number | null, given: 0 as number | null, isGivenAtStart: false }));

/** What the library does by itself as the app starts. */
function startApp(): void {
    if (!phone.isGivenAtStart) return;
    // Makes a new token only if the old one was dropped.
    phone.token ??= 2;
    phone.given = phone.token;
}

vi.mock('expo-constants', () => ({ default: {} }));
vi.mock('./notificationChannels', () => ({ createNotificationChannels: async () => {} }));
vi.mock('expo-notifications', () => ({
    getExpoPushTokenAsync: async () => {
        phone.token ??= 1;
        phone.given = phone.token;
        phone.isGivenAtStart = true;
        return { data: 'ExponentPushToken[1]' };
    },
    setAutoServerRegistrationEnabledAsync: async (isEnabled: boolean) => {
        phone.isGivenAtStart = isEnabled;
    },
    unregisterForNotificationsAsync: async () => {
        phone.token = null;
    },
}));

it('a phone that was unregistered stays out of reach when the app starts again, until somebody registers it', async () => {
    const { pushTokens } = await import('./pushTokens.ts');
    const isReached = () => phone.token !== null && phone.given === phone.token;
    await pushTokens.getDeviceToken('project');
    expect(isReached()).toBe(true);

    await pushTokens.unregister();
    // Here `token` is null and `given` still 1. Had `unregister` left the automatic registration
    // on, both would become 2, and the phone would be within reach again.
    startApp();
    expect(isReached()).toBe(false);

    await pushTokens.getDeviceToken('project');
    expect(isReached()).toBe(true);
});
