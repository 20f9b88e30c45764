import { Modal } from '@/modal/Modal';
import { accountStore } from '@/platform/storage/keyValueStore';
import { storeReview } from '@/platform/system/storeReview';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import {
    trackReviewPromptResponse,
    trackReviewPromptShown,
    trackReviewRetryScheduled,
    trackReviewStoreShown,
} from '@/sync/track';
import { t } from '@/text/t';
import { AsyncLock } from '@/utils/async/lock';

const STORE_SHOWN_KEY = 'review_store_last_shown';
const DECLINED_KEY = 'review_declined_at';

const DAY_MS = 24 * 60 * 60 * 1000;
const DAYS_BETWEEN_STORE_PROMPTS = 7;
const DAYS_AFTER_DECLINE = 30;

const lock = new AsyncLock();

/** The question went away without an answer, as when a tapped notification led to its session. */
let wasInterrupted = false;

/**
 * Asks once whether the person enjoys the app, and sends those who do to the store, now and again. A question that was
 * interrupted comes again at a later start.
 */
export function requestReview(): void {
    void lock.inLock(ask).catch((error: unknown) => console.error('Error requesting review:', error));
}

export function resetReviewState(): void {
    accountStore.delete(STORE_SHOWN_KEY);
    accountStore.delete(DECLINED_KEY);
    wasInterrupted = false;
    sync.applySettings({ reviewPromptAnswered: false, reviewPromptLikedApp: null });
}

async function ask(): Promise<void> {
    if (!(await storeReview.isAvailable())) {
        console.log('Store review is not available on this platform');
        return;
    }
    const { reviewPromptAnswered, reviewPromptLikedApp } = storage.getState().settings;
    if (reviewPromptAnswered) {
        if (reviewPromptLikedApp && !happenedWithin(STORE_SHOWN_KEY, DAYS_BETWEEN_STORE_PROMPTS)) await showStore();
        return;
    }
    if (wasInterrupted || happenedWithin(DECLINED_KEY, DAYS_AFTER_DECLINE)) return;

    trackReviewPromptShown();
    const likesApp = await Modal.inquire(t('review.enjoyingApp'), t('review.feedbackPrompt'), {
        confirmText: t('review.yesILoveIt'),
        cancelText: t('review.notReally'),
    });
    wasInterrupted = likesApp === null;
    if (likesApp === null) return;
    trackReviewPromptResponse(likesApp);
    sync.applySettings({ reviewPromptAnswered: true, reviewPromptLikedApp: likesApp });
    if (likesApp) {
        await showStore();
    } else {
        noteTime(DECLINED_KEY);
        trackReviewRetryScheduled(DAYS_AFTER_DECLINE);
    }
}

async function showStore(): Promise<void> {
    await storeReview.request();
    trackReviewStoreShown();
    noteTime(STORE_SHOWN_KEY);
}

function noteTime(key: string): void {
    accountStore.set(key, new Date().toISOString());
}

/** False if the stored value is missing or is not a time. */
function happenedWithin(key: string, days: number): boolean {
    return Date.now() - Date.parse(accountStore.getString(key) ?? '') < days * DAY_MS;
}
