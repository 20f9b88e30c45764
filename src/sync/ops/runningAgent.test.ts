/*
 * Checks how long the phone waits for a session's agent before it takes it as not running. An
 * agent arrives when `holdSessions` puts the session back as active and online, and fake timers
 * play the time until then. The checks start the question first and await its promise after the
 * clock has moved, since an earlier await could block the test. Fake timers have to be on before a
 * session with times relative to now is made.
 */
import { expect, it, vi } from 'vitest';
import { delay } from '@/utils/async/time';
import type { Metadata } from '@/wire/metadata';
import type { Session } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
import { storage } from '../storage/storage';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { forgetResume, isRunningByNow, isRunningOrResumed, noteResume } from './runningAgent';
import { holdSessions, PlayedMetadata, playAccount } from './testing/playedRelay';

it('a relay that is silent does not hold up an agent until the press no longer counts', async () => {
    const encryption = await playAccount({ refreshSessions: () => new Promise(() => {}) });
    vi.useFakeTimers();
    const metadata = sampleMetadata();
    holdSessions(sampleSession({ active: false, presence: 0, metadata, metadataVersion: 1 }));
    new PlayedMetadata(encryption, metadata);
    vi.mocked(apiSocket.emitWithAck).mockImplementation(async (_event, _data, timeoutMs) => {
        // An attempt uses up its whole timeout before it fails, so waiting for all of them would
        // take too long.
        await delay(timeoutMs!);
        throw new Error('operation has timed out');
    });
    const told = vi.fn();
    void isRunningOrResumed('s1').then(told);
    await vi.advanceTimersByTimeAsync(12_000);
    // False lets the computer be asked to resume: neither the silent fetch nor the unconfirmed
    // write counts as a sign of another device.
    expect(told).toHaveBeenCalledWith(false);
    vi.useRealTimers();
});

it.each([
    ['waits for an agent that is still starting after its "Resume Session"', () => {}, true],
    ['does not wait for one that the computer has refused to start', ({ id }: Session) => forgetResume(id), false],
    [
        'does not wait for one that has arrived and ended again',
        (ended: Session) => {
            holdSessions({ ...ended, active: true, presence: 'online' });
            holdSessions(ended);
        },
        false,
    ],
])('%s', async (_, react, isAwaited) => {
    await playAccount();
    vi.useFakeTimers();
    // `archived` without `silentSince` makes `doubtMs` zero, so a wait here comes from
    // `noteResume`.
    const ended = sampleSession({
        active: false,
        presence: 0,
        metadata: sampleMetadata({ lifecycleState: 'archived', lifecycleStateSince: 1 }),
    });
    holdSessions(ended);
    noteResume(ended.id);
    react(ended);
    // Lets the arrival's callbacks run, so that an agent that came and went is forgotten before
    // the question.
    await vi.advanceTimersByTimeAsync(0);
    const isRunning = isRunningByNow(ended.id);
    // These 9 s lie within the 12 s of `START_MS`.
    await vi.advanceTimersByTimeAsync(9_000);
    holdSessions({ ...ended, active: true, presence: 'online' });
    expect(await isRunning).toBe(isAwaited);
    vi.useRealTimers();
});

/** The agent has ended without a word, long before this phone could hear of its next one. */
function holdSilentSession(said: Partial<Metadata>): Session {
    const silent = sampleSession({ active: false, presence: 0, metadata: sampleMetadata(said), metadataVersion: 1 });
    // 60 s of silence exceed the 12 s of `START_MS`, so `silentSince + START_MS - Date.now()` is
    // about -48,000 and `doubtMs` cuts it to zero.
    holdSessions({ ...silent, silentSince: said.lifecycleState ? undefined : Date.now() - 60_000 });
    storage.setState({ socketStatus: 'connected', socketLastConnectedAt: Date.now() - 60_000 });
    return silent;
}

it.each([
    ['waits for an agent that another device is just resuming', {}, {}, true],
    ['waits for it also where the last one had archived the session', { lifecycleState: 'archived' }, {}, true],
    ['does not wait where another device has only chosen a mode', {}, { permissionMode: 'plan' }, false],
])('%s', async (_, said, changes, isAwaited) => {
    await playAccount();
    vi.useFakeTimers();
    const silent = holdSilentSession(said);
    const metadata = { ...silent.metadata!, ...changes };
    // The version goes from 1 to 2. With unchanged metadata that is the trace which
    // `isFirstToWrite` leaves before a resume; a changed mode is not.
    storage.getState().applySessions([{ ...silent, metadata, metadataVersion: 2 }]);
    const isRunning = isRunningByNow(silent.id);
    await vi.advanceTimersByTimeAsync(3_000);
    holdSessions({ ...silent, active: true, presence: 'online' });
    expect(await isRunning).toBe(isAwaited);
    vi.useRealTimers();
});

it('finds an agent whose first sign of life was lost with the line', async () => {
    const refreshSessions = vi.fn(async () => {});
    await playAccount({ refreshSessions });
    vi.useFakeTimers();
    const silent = holdSilentSession({});
    storage.getState().applySessions([{ ...silent, metadataVersion: 2 }]);
    const isRunning = isRunningByNow(silent.id);
    await vi.advanceTimersByTimeAsync(3_000);
    // Set after the first fetch, which therefore finds no agent. `lookForAgent` fetches again if
    // `socketLastConnectedAt` has changed during its wait.
    refreshSessions.mockImplementation(async () => holdSessions({ ...silent, active: true, presence: 'online' }));
    storage.getState().setSocketStatus('connected');
    await vi.advanceTimersByTimeAsync(3_000);
    expect(await isRunning).toBe(true);
    vi.useRealTimers();
});
