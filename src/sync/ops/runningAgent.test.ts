import { expect, it, vi } from 'vitest';
import { delay } from '@/utils/async/time';
import type { Session } from '../records';
import { apiSocket } from '../relay/socket/apiSocket';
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
        await delay(timeoutMs!);
        throw new Error('operation has timed out');
    });
    const told = vi.fn();
    void isRunningOrResumed('s1').then(told);
    await vi.advanceTimersByTimeAsync(12_000);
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
    const ended = sampleSession({
        active: false,
        presence: 0,
        metadata: sampleMetadata({ lifecycleState: 'archived', lifecycleStateSince: 1 }),
    });
    holdSessions(ended);
    noteResume(ended.id);
    react(ended);
    await vi.advanceTimersByTimeAsync(0);
    const isRunning = isRunningByNow(ended.id);
    await vi.advanceTimersByTimeAsync(9_000);
    holdSessions({ ...ended, active: true, presence: 'online' });
    expect(await isRunning).toBe(isAwaited);
    vi.useRealTimers();
});
