import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import type { CollectionName } from '../engineContext';
import { PlayedEngine } from '../testing/playedEngine';
import { refetchMachinesAfterPairing } from './pairingRefetch';
import { startUp } from './startUp';

let played: PlayedEngine;
const refreshed: CollectionName[] = [];

beforeEach(async () => {
    vi.useFakeTimers();
    played = new PlayedEngine();
    await startUp(played.engine, played.credentials, false);
    for (const [name, loop] of Object.entries(played.engine.loops)) {
        vi.spyOn(loop, 'invalidate').mockImplementation(() => void refreshed.push(name as CollectionName));
    }
    refreshed.length = 0;
    played.socketCalls.length = 0;
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

it('a return refreshes what matters at once and the rest one by one, while somebody looks', () => {
    played.setAppState('background');
    played.setAppState('active');
    expect(played.socketCalls).toEqual(['app-state background', 'app-state active']);
    expect(refreshed).toEqual(['sessions', 'profile', 'pushToken', 'machines']);
    refreshed.length = 0;
    vi.advanceTimersByTime(300);
    expect(refreshed).toEqual(['nativeUpdate']);
    vi.advanceTimersByTime(1_200);
    expect(refreshed).toEqual(['nativeUpdate', 'friends', 'friendRequests', 'artifacts', 'feed']);

    played.setAppState('inactive');
    played.setAppState('active');
    played.setAppState('background');
    refreshed.length = 0;
    vi.advanceTimersByTime(5_000);
    expect(refreshed).toEqual([]);
});

it('a new connection refreshes what it may have missed, with the session on the screen', () => {
    played.state.setCurrentViewingSession('s1');
    played.reconnect();
    expect(refreshed).toEqual(['sessions', 'machines', 'artifacts', 'friends', 'friendRequests', 'feed']);
    expect(played.operations.releaseSpawnedSession).toHaveBeenCalledWith('s1');
    expect(played.engine.streams.get('s1')?.wasOpened).toBe(true);
});

it('asks for a paired computer until it has registered', () => {
    void refetchMachinesAfterPairing(played.engine);
    const counts = [0, 3_000, 3_000, 3_000, 6_000, 60_000].map((wait) => {
        vi.advanceTimersByTime(wait);
        return refreshed.filter((name) => name === 'machines').length;
    });
    expect(counts).toEqual([1, 2, 3, 4, 5, 5]);
});

it('a missing connection is told of only when it lasts, counted anew with each return to the app', () => {
    const look = (status: SocketStatus, wait: number) => {
        played.setSocketStatus(status);
        vi.advanceTimersByTime(wait);
        return played.state.isLineDown;
    };
    expect(look('connected', 5_000)).toBe(false);
    expect([look('disconnected', 1_000), look('connecting', 900), look('error', 200)]).toEqual([false, false, true]);
    expect(look('connecting', 0)).toBe(true);
    played.setAppState('background');
    vi.advanceTimersByTime(60_000);
    played.setAppState('active');
    expect([look('connecting', 1_900), look('connecting', 200), look('connected', 0)]).toEqual([false, true, false]);
});
