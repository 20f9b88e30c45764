import type { Session } from '@/sync/records';
import { deepEqual } from '@/utils/values/deepEqual';
import type { Metadata } from '@/wire/metadata';

/**
 * Fields that change with every keystroke, message or heartbeat, and that the screen shows nowhere around the
 * transcript.
 */
const RESTLESS = {
    draft: null,
    draftUpdatedAt: null,
    seq: 0,
    updatedAt: 0,
    activeAt: 0,
    thinkingAt: 0,
    metadataVersion: 0,
    latestUsage: null,
    todos: undefined,
} satisfies Partial<Session>;

/**
 * A Kez session has its draft in the metadata. The screen shows the draft's modes, but neither its text nor the time by
 * which lists are ordered.
 */
const withoutWords = (metadata: Metadata | null) =>
    metadata && {
        ...metadata,
        draft: metadata.draft && { ...metadata.draft, text: '' },
        draftUpdatedAt: null,
        lastMeaningfulMessageAt: null,
    };

/** Returns the earlier record, or at least its metadata object, for as long as the screen would look the same. */
export function keepShownSession(shown: Session | null, next: Session | null): Session | null {
    if (!shown || !next) return next;
    const isSameMetadata = deepEqual(withoutWords(shown.metadata), withoutWords(next.metadata));
    const kept = isSameMetadata ? { ...next, metadata: shown.metadata } : next;
    return deepEqual({ ...shown, ...RESTLESS }, { ...kept, ...RESTLESS }) ? shown : kept;
}

/** Applies `keepShownSession` to each new record, and remembers what it returned last. */
export function createSessionKeeper(): (stored: Session | null) => Session | null {
    let last: Session | null = null;
    let shown: Session | null = null;
    return (stored) => {
        if (stored !== last) shown = keepShownSession(shown, stored);
        last = stored;
        return shown;
    };
}
