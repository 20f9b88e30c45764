/*
 * Checks which kind of view, title and connection state follow from the facts about a session.
 */
import { expect, it } from 'vitest';
import { sampleMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import { resolveScreenState, type ScreenFacts } from './screenState';

const session = sampleSession({ metadata: sampleMetadata({ summary: { text: 'Login', updatedAt: 1 } }) });

// A pending chat hides the title and connection of a session that is already there. A known
// absence counts even before the data is ready.
it.each<[Partial<ScreenFacts>, string, string, boolean]>([
    [{ isDataReady: false, session, isPendingChat: true }, 'loading', '', false],
    [{ session }, 'loaded', 'Login', true],
    [{ session: { ...session, presence: 5 }, hasEntry: true }, 'loaded', 'Login', false],
    [{ session, isPendingChat: true }, 'loaded', 'New chat', false],
    [{ hasEntry: true }, 'loaded', 'New chat', false],
    [{}, 'loading', '', false],
    [{ isDataReady: false, absence: 'deleted' }, 'deleted', 'Session has been deleted', false],
])('tells what the screen shows, case %#', (facts, kind, title, isConnected) => {
    // Each row overrides these, so the empty row stands for a missing session that nothing
    // explains yet.
    const usual = { isDataReady: true, session: null, isPendingChat: false, hasEntry: false, absence: null };
    expect(resolveScreenState({ ...usual, ...facts })).toEqual({ kind, title, isConnected });
});
