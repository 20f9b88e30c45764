/*
 * Checks which entries the cache gives up at its limits, how a kept null differs from a missing
 * value, and what clearing one session leaves behind. Fake timers start each test at 1000, so the
 * time of use changes only where a test moves the clock, and the order of dropping is exact.
 * `held` reads through the cache and so counts as use itself, which is why it comes last in a
 * test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DecryptedMessage } from './decryptedMessage';
import { EncryptionCache } from './encryptionCache';

let cache: EncryptionCache;
beforeEach(() => {
    vi.useFakeTimers({ now: 1000 });
    cache = new EncryptionCache();
});
afterEach(() => {
    vi.useRealTimers();
});

const message = (id: string): DecryptedMessage => ({ id, seq: 1, localId: null, content: null, createdAt: 0 });

function fillMessages(count: number): void {
    for (let index = 0; index < count; index++) cache.setCachedMessage(`m${index}`, message(`m${index}`));
}

const held = (...ids: string[]) => ids.filter((id) => cache.getCachedMessage(id) !== null);

it('drops the message that was not read or written for the longest time', () => {
    // Fills the message cache exactly to its limit, with every entry used at time 1000.
    fillMessages(1000);
    vi.setSystemTime(2000);
    cache.getCachedMessage('m0');
    cache.setCachedMessage('m1', message('m1'));
    expect(cache.getStats().messages).toBe(1000);
    vi.setSystemTime(3000);
    // By now m0 and m1 were last used at 2000 and the others at 1000. Of those, m2 came first, so
    // it goes and m3 stays.
    cache.setCachedMessage('new', message('new'));
    expect(cache.getStats().messages).toBe(1000);
    expect(held('m0', 'm1', 'm2', 'm3', 'new')).toEqual(['m0', 'm1', 'm3', 'new']);
});

it('drops the key that came first among entries of the same time, also when it was written again', () => {
    fillMessages(1000);
    // Writing m0 again at an unchanged time does not move it behind m1, so it is still the one
    // dropped.
    cache.setCachedMessage('m0', message('m0'));
    cache.setCachedMessage('new', message('new'));
    expect(held('m0', 'm1')).toEqual(['m1']);
});

it('bounds each kind on its own, and keeps the latest versions of each record only', () => {
    // 1200 ids exceed both limits, 1000 for sessions and 500 for machines. The five versions of a
    // session share one entry.
    for (let index = 0; index < 1200; index++) {
        for (const version of [1, 2, 3, 4, 5]) cache.setCachedAgentState(`s${index}`, version, {});
        cache.setCachedMetadata(`s${index}`, 1, { path: '/', host: 'h' });
        cache.setCachedMachineMetadata(`m${index}`, 1, {} as never);
        cache.setCachedDaemonState(`m${index}`, 1, null);
    }
    fillMessages(3);
    // s1199 was written last and is surely held. Keeping its version 5 pushed out version 1, as
    // four are held.
    expect([1, 2, 5].map((version) => cache.getCachedAgentState('s1199', version))).toEqual([null, {}, {}]);
    expect(cache.getStats()).toEqual({
        agentStates: 1000,
        metadata: 1000,
        messages: 3,
        machineMetadata: 500,
        daemonStates: 500,
        totalEntries: 3003,
    });
});

it('tells a daemon state that is null from one that was never kept', () => {
    cache.setCachedDaemonState('m', 3, null);
    expect(cache.getCachedDaemonState('m', 3)).toBeNull();
    expect(cache.getCachedDaemonState('m', 4)).toBeUndefined();
});

it('clears one session, not another whose id begins alike, and no messages', () => {
    for (const id of ['s1', 's12']) {
        cache.setCachedMetadata(id, 1, { path: '/', host: id });
        cache.setCachedAgentState(id, 1, {});
    }
    fillMessages(1);
    cache.clearSessionCache('s1');
    expect(cache.getCachedMetadata('s1', 1)).toBeNull();
    expect(cache.getCachedMetadata('s12', 1)).toEqual({ path: '/', host: 's12' });
    expect(cache.getStats()).toMatchObject({ metadata: 1, agentStates: 1, messages: 1 });
});
