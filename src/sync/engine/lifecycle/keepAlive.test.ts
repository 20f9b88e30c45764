/*
 * Plays app states, setting changes and refusals against a simulated foreground service and checks
 * whether its notification stands afterwards. The hooks on `globalThis` set that service's state
 * and read it back. The keep-alive module keeps its own state between the tests: `beforeEach`
 * resets the played service, not the module.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { storage } from '../../storage/storage';
import { installKeepAliveAppStateGuard, stopKeepAliveService, syncKeepAliveWithSetting } from './keepAlive';

const { playForegroundService, setAppState } = (globalThis as unknown as { ombrixTest: TestHooks }).ombrixTest;

interface TestHooks {
    playForegroundService(changes?: object): { notification: { title: string } | null; starts: number };
    setAppState(state: string): void;
}

const set = (keepAliveInBackground: boolean) => {
    storage.getState().applySettingsLocal({ keepAliveInBackground });
    // The guard's storage listener reacts only to a changed value. This call also covers setting
    // the same value again, and gives the test a promise to await.
    return syncKeepAliveWithSetting();
};

/** Leaves the app and comes back, then waits until the foreground service has followed. */
async function comeBack(): Promise<void> {
    setAppState('background');
    setAppState('active');
    // The guard does not hand out the promise of its own sync. This one queues behind it in the
    // same lock.
    await syncKeepAliveWithSetting();
}

beforeEach(() => {
    playForegroundService({ notification: null, starts: 0, refusal: null });
    installKeepAliveAppStateGuard();
});

it('runs by the setting, and starts once', async () => {
    await set(true);
    await comeBack();
    expect(playForegroundService()).toMatchObject({
        notification: { id: 'ombrix-keep-alive', title: 'Ombrix is keeping the connection alive' },
        starts: 1,
    });
    await set(false);
    await comeBack();
    expect(playForegroundService()).toMatchObject({ notification: null, starts: 1 });
});

it('follows the last position of a switch that is turned off and on again', async () => {
    await set(true);
    // Both values are written before either promise is awaited. A sync reads the setting when its
    // turn in the lock comes, so the last one finds it on.
    await Promise.all([set(false), set(true)]);
    expect(playForegroundService().notification).not.toBeNull();
});

it('starts again on the screen after the system refused or ended it', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    playForegroundService({ refusal: 'Not now' });
    await set(true);
    expect(warn).toHaveBeenCalledWith('[keep-alive] start failed:', 'Not now');

    playForegroundService({ refusal: null });
    await comeBack();
    expect(playForegroundService().notification).not.toBeNull();
    // Plays the system ending the service while the setting stays on.
    playForegroundService({ notification: null });
    await comeBack();
    expect(playForegroundService().notification).not.toBeNull();
    await stopKeepAliveService();
    expect(playForegroundService().notification).toBeNull();
});
