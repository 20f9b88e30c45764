/*
 * Checks by object identity which changes to a session record `keepShownSession` hides and which
 * it lets through. Every case lays its changes over the same base record, so whatever it does not
 * name stays equal.
 */
import { expect, it } from 'vitest';
import type { Session } from '@/sync/records';
import { sampleKezMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import { keepShownSession } from './shownSession';

const draft = { text: 'a', providerId: 'p', modelId: 'm', effort: 'low', serviceTier: null, permissionMode: 'ask' };
const withDraft = (changes: object) => sampleKezMetadata({ draft: { ...draft, ...changes }, draftUpdatedAt: 9 });
const shown = sampleSession({ metadata: sampleKezMetadata({ draft, draftUpdatedAt: 1 }) });

it.each<[string, Partial<Session>]>([
    ['a keystroke', { draft: 'ab', draftUpdatedAt: 2 }],
    ['its echo from the relay', { metadata: withDraft({ text: 'ab' }), metadataVersion: 2 }],
    [
        'the end of a turn',
        {
            latestUsage: { contextSize: 5 } as Session['latestUsage'],
            todos: [],
            metadata: sampleKezMetadata({ draft, lastMeaningfulMessageAt: 7 }),
        },
    ],
    ['a message and a heartbeat', { seq: 2, updatedAt: 2000, activeAt: 2000, thinkingAt: 2000 }],
])('%s draws nothing again', (_, changes) => {
    // The spread makes a new object each time, so `toBe` passes only if the earlier record itself
    // comes back. An equal copy would not do.
    expect(keepShownSession(shown, { ...shown, ...changes })).toBe(shown);
});

it('shows every other change, with the metadata that the rows have if it says the same', () => {
    // `thinking` counts as visible, so a new record is returned. Its metadata differs only in the
    // draft's text and in `draftUpdatedAt` (9 against 1), so the earlier metadata object is put
    // into it.
    const working = keepShownSession(shown, { ...shown, thinking: true, metadata: withDraft({ text: 'ab' }) });
    expect(working?.thinking).toBe(true);
    expect(working?.metadata).toBe(shown.metadata);
    const metadata = withDraft({ modelId: 'other' });
    expect(keepShownSession(shown, { ...shown, metadata })?.metadata).toBe(metadata);
    expect(keepShownSession(shown, null)).toBeNull();
});
