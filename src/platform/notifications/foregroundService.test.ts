import { beforeEach, expect, it, vi } from 'vitest';

/** The phone's service: it outlives a program, and hands out its task only when it starts. */
const phone = vi.hoisted(() => ({ isUp: false, runTask: () => {}, wasUpAtReload: null as boolean | null }));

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
            phone.isUp ? [{ notification: { android: { asForegroundService: true } } }] : [],
        displayNotification: async () => {
            if (!phone.isUp) phone.runTask();
            phone.isUp = true;
        },
        stopForegroundService: async () => void setTimeout(() => Object.assign(phone, { isUp: false })),
    },
}));
vi.mock('expo-updates', () => ({ isEnabled: false }));
vi.mock('expo', () => ({
    reloadAppAsync: async () => {
        await new Promise((resolve) => setTimeout(resolve));
        phone.wasUpAtReload = phone.isUp;
    },
}));
// The phone's file in place of its twin.
vi.mock('./foregroundService', () => import('./foregroundService.ts'));

const notification = { id: 'keep', title: '', body: '', channelName: '' };

async function startProgram() {
    vi.resetModules();
    const { foregroundService } = await import('./foregroundService.ts');
    foregroundService.register(() => {});
    return foregroundService;
}

beforeEach(() => {
    phone.isUp = false;
});

it('a reload leaves no service behind', async () => {
    await (await startProgram()).start(notification);
    await (await import('../app/appReload.ts')).reloadApp();
    expect(phone.wasUpAtReload).toBe(false);
});

it('a service that an earlier program left keeps nothing alive, and is started anew', async () => {
    await (await startProgram()).start(notification);
    const service = await startProgram();
    expect(await service.isRunning()).toBe(false);
    await service.start(notification);
    expect([await service.isRunning(), phone.isUp]).toEqual([true, true]);
});
