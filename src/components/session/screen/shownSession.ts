import type { Session } from '@/sync/records';
import { deepEqual } from '@/utils/values/deepEqual';
import type { Metadata } from '@/wire/metadata';

/** What changes with every keystroke, message or heartbeat, and shows nowhere around the transcript. */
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
 * A Kez session carries its draft in the metadata. The modes in it count, the words do not; nor does the time by which
 * lists are ordered.
 */
const withoutWords = (metadata: Metadata | null) =>
    metadata && {
        ...metadata,
        draft: metadata.draft && { ...metadata.draft, text: '' },
        draftUpdatedAt: null,
        lastMeaningfulMessageAt: null,
    };

/** The earlier record, or at least its metadata, for as long as the screen would show the same. */
export function keepShownSession(shown: Session | null, next: Session | null): Session | null {
    if (!shown || !next) return next;
    const isSameMetadata = deepEqual(withoutWords(shown.metadata), withoutWords(next.metadata));
    const kept = isSameMetadata ? { ...next, metadata: shown.metadata } : next;
    return deepEqual({ ...shown, ...RESTLESS }, { ...kept, ...RESTLESS }) ? shown : kept;
}

/** Remembers what it gave last. */
export function createSessionKeeper(): (stored: Session | null) => Session | null {
    let last: Session | null = null;
    let shown: Session | null = null;
    return (stored) => {
        if (stored !== last) shown = keepShownSession(shown, stored);
        last = stored;
        return shown;
    };
}
