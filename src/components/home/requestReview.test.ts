/*
 * Tests how often `requestReview` asks its question and opens the store as time passes. The clock
 * is faked, and spies count the questions and the store requests, while changed settings go
 * straight to local storage. Each test sets an answer, then reads pairs of counts from `outcome`;
 * stored state carries over between those calls until the next test resets it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { Modal } from '@/modal/Modal';
import { accountStore } from '@/platform/storage/keyValueStore';
import { storeReview } from '@/platform/system/storeReview';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { requestReview, resetReviewState } from './requestReview';

const DAY = 86_400_000;
const offered = vi.spyOn(storeReview, 'isAvailable');
const shown = vi.spyOn(storeReview, 'request');
const asked = vi.spyOn(Modal, 'inquire');
vi.spyOn(sync, 'applySettings').mockImplementation((changes) => storage.getState().applySettingsLocal(changes));

/** How often the person was asked, and how often sent to the store. */
async function outcome(calls = 1): Promise<[number, number]> {
    asked.mockClear();
    shown.mockClear();
    for (let call = 0; call < calls; call++) requestReview();
    // `requestReview` returns no promise to await, so moving the clock lets its work finish. Each
    // outcome thus takes one second.
    await vi.advanceTimersByTimeAsync(1000);
    return [asked.mock.calls.length, shown.mock.calls.length];
}

beforeEach(() => {
    vi.useFakeTimers({ now: new Date('2026-01-01') });
    offered.mockResolvedValue(true);
    resetReviewState();
});

it('asks once and then goes to the store each week', async () => {
    asked.mockResolvedValue(true);
    expect(await outcome(3)).toEqual([1, 1]);
    // With the second already spent, this lands 4 s short of seven days. The next outcome and the
    // 5 s after it end 2 s past the mark.
    vi.advanceTimersByTime(7 * DAY - 5000);
    expect(await outcome()).toEqual([0, 0]);
    vi.advanceTimersByTime(5000);
    expect(await outcome()).toEqual([0, 1]);
    // This parses to NaN, which counts as not shown lately.
    accountStore.set('review_store_last_shown', 'long ago');
    expect(await outcome()).toEqual([0, 1]);
});

it('leaves alone who does not enjoy it, also when the answer is lost', async () => {
    asked.mockResolvedValue(false);
    expect(await outcome(2)).toEqual([1, 0]);
    // Only the answer is lost; the stored time of the refusal still holds the question back.
    storage.getState().applySettingsLocal({ reviewPromptAnswered: false });
    expect(await outcome()).toEqual([0, 0]);
    vi.advanceTimersByTime(30 * DAY);
    expect(await outcome()).toEqual([1, 0]);
});

it('an interrupted question stores no answer, and waits for a later start', async () => {
    asked.mockResolvedValue(null);
    expect(await outcome(2)).toEqual([1, 0]);
    expect(storage.getState().settings.reviewPromptAnswered).toBe(false);
    expect(accountStore.getString('review_declined_at')).toBeUndefined();
});

it('goes on after a failure, and says nothing without a store', async () => {
    asked.mockResolvedValue(true);
    // The first call fails before it notes the time, so the second goes to the store again.
    shown.mockRejectedValueOnce(new Error('The store is closed'));
    vi.spyOn(console, 'error').mockImplementationOnce(() => {});
    expect(await outcome(2)).toEqual([1, 2]);
    resetReviewState();
    offered.mockResolvedValue(false);
    expect(await outcome()).toEqual([0, 0]);
});
