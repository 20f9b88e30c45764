import { expect, it, vi } from 'vitest';

/** Plays the phone: it reports the tap that started its process to every program that is loaded in that process. */
const phone = vi.hoisted(() => ({ startedBy: null as object | null, last: null as object | null }));

vi.mock('expo-notifications', () => ({
    DEFAULT_ACTION_IDENTIFIER: 'default',
    getLastNotificationResponse: () => phone.last,
    clearLastNotificationResponse: () => {
        phone.last = null;
    },
}));
const kept = new Map<string, string>();
vi.mock('../storage/keyValueStore', () => ({
    installationStore: {
        getString: (key: string) => kept.get(key),
        set: (key: string, value: string) => kept.set(key, value),
    },
}));

const tap = (identifier: string) => ({ notification: { date: 1, request: { identifier } } });

async function startProgram() {
    vi.resetModules();
    phone.last = phone.startedBy;
    // With ".ts" it is the phone's file. Otherwise tests get the browser's.
    return (await import('./notifications.ts')).notificationTaps;
}

it('a tap that has started the app is told once, also when the program is loaded anew', async () => {
    phone.startedBy = tap('first');
    let taps = await startProgram();
    expect(await taps.readLast()).toEqual(tap('first'));
    await taps.clearLast();
    phone.last = tap('while it runs');
    await taps.clearLast();

    for (let reload = 0; reload < 2; reload++) {
        taps = await startProgram();
        expect(await taps.readLast()).toBeNull();
        await taps.clearLast();
    }
    phone.startedBy = tap('next start');
    expect(await (await startProgram()).readLast()).toEqual(tap('next start'));
});
