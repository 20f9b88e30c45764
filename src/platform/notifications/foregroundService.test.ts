/*
 * Runs the service's real code against a played phone. `startProgram` empties the module cache and
 * loads the code anew, as a fresh program would, while `phone` keeps its state, including a
 * service that is up. That lets the tests check a reload, a service left by an earlier program,
 * and a stop that comes before the first task.
 */
import { beforeEach, expect, it, vi } from 'vitest';

/**
 * Plays the phone's service: it outlives the program that started it. It runs a task only when it starts, and the first
 * task late.
 */
const phone = vi.hoisted(() => ({
    isUp: false,
    isAllowedToShow: true,
    runTask: () => {},
    firstTaskAfterMs: 0,
    wasUpAtReload: null as boolean | null,
}));

vi.mock('react-native-notify-kit', () => ({
    AndroidForegroundServiceType: {},
    AndroidImportance: {},
    EventType: {},
    default: {
        registerForegroundService: (runTask: () => void) => Object.assign(phone, { runTask }),
        onForegroundEvent: () => {},
        onBackgroundEvent: () => {},
        createChannel: async () => {},
        getDisplayedNotifications: async () =>
            phone.isUp && phone.isAllowedToShow ? [{ notification: { android: { asForegroundService: true } } }] : [],
        displayNotification: async () => {
            // A service that is up accepts the notification but runs no task, so a start counts as
            // running only if the old service has ended first.
            if (phone.isUp) return;
            phone.isUp = true;
            if (phone.firstTaskAfterMs) setTimeout(phone.runTask, phone.firstTaskAfterMs);
            else phone.runTask();
            // Only one start is late. The next one runs its task at once, so `isRunning` is true
            // right after it.
            phone.firstTaskAfterMs = 0;
        },
        // The promise resolves before the service is down: it ends in a later turn of the timers,
        // so the caller still finds it up.
        stopForegroundService: async () => void setTimeout(() => Object.assign(phone, { isUp: false })),
    },
}));
vi.mock('expo-updates', () => ({ isEnabled: false }));
vi.mock('expo', () => ({
    reloadAppAsync: async () => {
        // Gives a service that was stopped just before the time to end. Without a stop it would
        // still be up when this is noted.
        await new Promise((resolve) => setTimeout(resolve));
        phone.wasUpAtReload = phone.isUp;
    },
}));
// With ".ts" it is the phone's file. Otherwise tests get the browser's.
vi.mock('./foregroundService', () => import('./foregroundService.ts'));

const notification = { id: 'keep', title: '', body: '', channelName: '' };

async function startProgram() {
    vi.resetModules();
    const { foregroundService } = await import('./foregroundService.ts');
    foregroundService.register(() => {});
    return foregroundService;
}

beforeEach(() => {
    Object.assign(phone, { isUp: false, isAllowedToShow: true, firstTaskAfterMs: 0 });
});

it('a reload leaves no service behind', async () => {
    await (await startProgram()).start(notification);
    await (await import('../app/appReload.ts')).reloadApp();
    expect(phone.wasUpAtReload).toBe(false);
});

it('a service that an earlier program left keeps nothing alive, and is started anew', async () => {
    await (await startProgram()).start(notification);
    const service = await startProgram();
    // The phone's service is still up, but the new program has no task of its own, and tasks are
    // what `isRunning` counts.
    expect(await service.isRunning()).toBe(false);
    await service.start(notification);
    expect([await service.isRunning(), phone.isUp]).toEqual([true, true]);
});

it.each([true, false])(
    'is off when it was switched off before its first task, with its notification: %s',
    async (shows) => {
        // The task comes after 20 ms, when the service has been stopped, and has to end at once.
        // The wait of 40 ms below outlasts it. Where the notification does not show, `stop` can
        // tell only from the program's own state that there is something to stop.
        Object.assign(phone, { isAllowedToShow: shows, firstTaskAfterMs: 20 });
        const service = await startProgram();
        await service.start(notification);
        await service.stop();
        await new Promise((resolve) => setTimeout(resolve, 40));
        expect([await service.isRunning(), phone.isUp]).toEqual([false, false]);
        await service.start(notification);
        expect([await service.isRunning(), phone.isUp]).toEqual([true, true]);
    },
);
