/*
 * Drives a started engine through app states, connection changes and fake time, and checks which
 * collections it asks for, in what order and how often. The spies on the loops write names into
 * `refreshed` instead of fetching, so a test empties that array before the step it measures. App
 * state and socket status are set separately, because a return refreshes at once with a connection
 * and otherwise waits up to a second for one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import { sampleSession } from '../../storage/testing/sampleRecords';
import type { CollectionName } from '../engineContext';
import { outboxOf } from '../sending/outbox';
import { PlayedEngine } from '../testing/playedEngine';
import { openReview } from './lifecycle';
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
    // Ends the start's wait for the connection.
    played.reconnect();
    // The last deferred refresh comes 5 × 300 = 1,500 ms after the first ones, so two seconds
    // leave none to fall into a test.
    vi.advanceTimersByTime(2_000);
    refreshed.length = 0;
    played.socketCalls.length = 0;
});
afterEach(() => {
    played.close();
    vi.useRealTimers();
});

const AT_ONCE = ['sessions', 'settings', 'profile', 'pushToken', 'machines'];

it('a return refreshes what matters at once and the rest one by one, while somebody looks', () => {
    played.setSocketStatus('connected');
    played.setAppState('background');
    played.setAppState('active');
    expect(played.socketCalls).toEqual(['app-state background', 'app-state active']);
    expect(refreshed).toEqual(AT_ONCE);
    refreshed.length = 0;
    vi.advanceTimersByTime(300);
    expect(refreshed).toEqual(['nativeUpdate']);
    vi.advanceTimersByTime(1_200);
    expect(refreshed).toEqual(['nativeUpdate', 'friends', 'friendRequests', 'artifacts', 'feed']);

    // This short return queues the five deferred refreshes again. Their timers still fire within
    // the next five seconds, but find the app in the background and do nothing.
    played.setAppState('inactive');
    played.setAppState('active');
    played.setAppState('background');
    refreshed.length = 0;
    vi.advanceTimersByTime(5_000);
    expect(refreshed).toEqual([]);
});

it('a new connection refreshes what it may have missed, with the session on the screen', () => {
    played.state.setCurrentViewingSession('s1');
    // No return is waiting here, so `handleReconnected` asks for its own seven lists in one go,
    // without the stagger.
    played.reconnect();
    const lists = ['sessions', 'settings', 'machines', 'artifacts', 'friends', 'friendRequests', 'feed'];
    expect(refreshed).toEqual(lists);
    expect(played.operations.releaseSpawnedSession).toHaveBeenCalledWith('s1');
    expect(played.engine.streams.get('s1')?.wasOpened).toBe(true);
});

it('a return looks at the files of each session on the screen, also where only its review shows', async () => {
    const close = openReview(played.engine, 's1');
    played.state.setCurrentViewingSession('s2');
    const looks = () => played.operations.gitStatus.refresh.mock.calls.length;
    expect(looks()).toBe(1);
    played.setAppState('background');
    played.setAppState('active');
    // Opening the review made the first look, and storing the viewed session made none. The return
    // adds one for each session: 1 + 2 = 3.
    expect(looks()).toBe(3);
    close();
});

it('a return without a connection asks once: when that comes, or after a second', () => {
    const comeBack = () => {
        played.setSocketStatus('disconnected');
        played.setAppState('background');
        // In these five seconds the deferred refreshes of the round before run out unused, so they
        // cannot show up in the next one.
        vi.advanceTimersByTime(5_000);
        refreshed.length = 0;
        played.setAppState('active');
        vi.advanceTimersByTime(900);
        expect(refreshed).toEqual([]);
    };
    const connect = () => {
        // The status sets a timer of 0 ms, but the reconnection does the waiting refresh first, so
        // the timer finds nothing left. The 200 ms end before the first deferred refresh at 300
        // ms.
        played.setSocketStatus('connected');
        played.reconnect();
        vi.advanceTimersByTime(200);
    };
    comeBack();
    connect();
    expect(refreshed).toEqual(AT_ONCE);

    // A connection that has missed nothing reports only its status, and no reconnection.
    comeBack();
    played.setSocketStatus('connected');
    vi.advanceTimersByTime(200);
    expect(refreshed).toEqual(AT_ONCE);

    // Lists that were fetched before there was a connection may be outdated by then, and are fetched again.
    comeBack();
    vi.advanceTimersByTime(200);
    expect(refreshed).toEqual(AT_ONCE);
    // The wait ended after one second, so this reconnection finds none and asks for its own seven
    // lists, `sessions` among them.
    connect();
    expect(refreshed.filter((name) => name === 'sessions')).toHaveLength(2);
});

it('in the background a new connection only sends what waits, and the return finds what it has missed', async () => {
    const agentAtWork = sampleSession({ thinking: true });
    await played.hold(agentAtWork);
    played.setAppState('background');
    const { loop } = played.engine.streams.of('s1');
    const fetched = vi.spyOn(loop, 'invalidate').mockReturnValue();
    const sent = vi.spyOn(outboxOf(played.engine, 's1').loop, 'invalidate').mockReturnValue();
    played.reconnect();
    // Ten minutes outlast the timer set by `refreshAfterGap`, which takes at most one. It fires
    // without fetching, but `cancelRefresh` stays set, and by that `makeDueChecks` finds the
    // session on the return.
    vi.advanceTimersByTime(600_000);
    expect([refreshed, fetched.mock.calls.length, sent.mock.calls.length]).toEqual([[], 0, 1]);
    played.setAppState('active');
    expect(fetched).toHaveBeenCalledOnce();
});

it('an app that was put away does not go on asking a relay that is out of reach', async () => {
    await played.hold(sampleSession());
    const { loop } = played.engine.streams.of('s1');
    loop.invalidate();
    await vi.advanceTimersByTimeAsync(5_000);
    expect(played.requests.length).toBeGreaterThan(5);
    played.setAppState('background');
    played.requests.length = 0;
    await vi.advanceTimersByTimeAsync(600_000);
    expect(played.asked).toEqual([]);
    refreshed.length = 0;
    const fetched = vi.spyOn(loop, 'invalidate').mockReturnValue();
    played.setAppState('active');
    // Without a connected status the lists go out when the second is full, and the first deferred
    // one would follow 300 ms later. The session is on no screen: `makeDueChecks` fetches it
    // because its stream has failed.
    await vi.advanceTimersByTimeAsync(1_000);
    expect([refreshed, fetched.mock.calls.length]).toEqual([AT_ONCE, 1]);
});

it('asks for a paired computer until it has registered', () => {
    void refetchMachinesAfterPairing(played.engine);
    // The waits are steps, while the delays count from the pairing: the sums 0, 3, 6, 9 and 15 s
    // bring one request each, and the last minute none.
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
    // Changing from one unconnected status to another does not restart the watch: 1,000 + 900 =
    // 1,900 ms are too short, and 200 more pass the limit of 2,000.
    expect([look('disconnected', 1_000), look('connecting', 900), look('error', 200)]).toEqual([false, false, true]);
    expect(look('connecting', 0)).toBe(true);
    // The one request that finds out whether the relay refuses the token.
    expect(refreshed).toEqual(['profile']);
    played.setAppState('background');
    vi.advanceTimersByTime(60_000);
    played.setAppState('active');
    expect([look('connecting', 1_900), look('connecting', 200), look('connected', 0)]).toEqual([false, true, false]);
});
