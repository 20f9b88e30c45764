/*
 * Exercises the credentials record through the real store module, with single store calls made to
 * fail where a case needs it. Each test starts with no record and a silenced error log, whose
 * calls show which failures were reported. Reads that meet a failing store run on a fake clock,
 * because they pause between attempts.
 */
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { secureStore } from '@/platform/storage/secureStore';
import { TokenStorage } from './tokenStorage';

let logged: MockInstance;
beforeEach(async () => {
    logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    // The key repeats the one in the tested module, so both have to change together.
    await secureStore.deleteItemAsync('auth_credentials');
});
afterEach(() => {
    vi.useRealTimers();
    // Without this the store calls that reject in the last test would also break the deletion
    // before a later test.
    vi.restoreAllMocks();
});

it('keeps one set of credentials until they are removed', async () => {
    expect(await TokenStorage.getCredentials()).toBeNull();
    expect(await TokenStorage.setCredentials({ token: 'a', secret: 'b' })).toBe(true);
    expect(await TokenStorage.setCredentials({ token: 'c', secret: 'd' })).toBe(true);
    expect(await TokenStorage.getCredentials()).toEqual({ token: 'c', secret: 'd' });
    expect(await TokenStorage.removeCredentials()).toBe(true);
    expect(await TokenStorage.getCredentials()).toBeNull();
    expect(logged).not.toHaveBeenCalled();
});

it('counts an unreadable record as signed out, and keeps its text out of the log', async () => {
    // The read itself succeeds and only the parsing fails, so there are no pauses and the real
    // clock will do.
    await secureStore.setItemAsync('auth_credentials', 'HUSH {"secret":');
    expect(await TokenStorage.getCredentials()).toBeNull();
    expect(logged).toHaveBeenCalledExactlyOnceWith('Error getting credentials:', expect.any(Error));
    expect(String(logged.mock.calls[0]?.[1])).not.toContain('HUSH');
});

/** Reads the credentials, and lets the three seconds pass in which the key store may recover. */
async function readWithPatience() {
    // The clock has to be faked before the read begins, or its first pause would run in real time.
    vi.useFakeTimers();
    const reading = TokenStorage.getCredentials();
    // The pauses are 500 and 2,000 ms, 2,500 in all. The second is set only after another failed
    // read, so the async variant is needed, which lets promises settle between timers.
    await vi.advanceTimersByTimeAsync(3_000);
    vi.useRealTimers();
    return reading;
}

it('keeps who is signed in through a moment in which the key store fails', async () => {
    const credentials = { token: 'a', secret: 'b' };
    await TokenStorage.setCredentials(credentials);
    const reads = vi.spyOn(secureStore, 'getItemAsync');
    // Two failures use up both pauses, and the third and last read reaches the store.
    for (let failures = 0; failures < 2; failures++) reads.mockRejectedValueOnce(new Error('busy'));
    expect(await readWithPatience()).toEqual(credentials);
    expect(logged).not.toHaveBeenCalled();
});

it('folds lasting failures of the key store into the answer', async () => {
    const failure = new Error('locked');
    vi.spyOn(secureStore, 'getItemAsync').mockRejectedValue(failure);
    vi.spyOn(secureStore, 'setItemAsync').mockRejectedValue(failure);
    vi.spyOn(secureStore, 'deleteItemAsync').mockRejectedValue(failure);
    expect(await readWithPatience()).toBeNull();
    expect(await TokenStorage.setCredentials({ token: 'a', secret: 'b' })).toBe(false);
    expect(await TokenStorage.removeCredentials()).toBe(false);
    // One entry for each operation: the repeated reads log only their final failure.
    expect(logged.mock.calls).toEqual([
        ['Error getting credentials:', failure],
        ['Error setting credentials:', failure],
        ['Error removing credentials:', failure],
    ]);
});
