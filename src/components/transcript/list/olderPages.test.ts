/*
 * Drives OlderPages with loads that the test settles by hand, and checks how many it starts and
 * which status follows. What play() returns shares one facts object: reachEnd changes it for good
 * and status reads it. A load starts in reachEnd, and answer settles the latest one and calls
 * reachEnd again.
 */
import { expect, it } from 'vitest';
import { OlderPages, type PagingFacts, resolveOlderStatus } from './olderPages';

function play() {
    const asked: { resolve(hasCome: boolean): void; reject(error: Error): void }[] = [];
    // Every load adds its own pair of functions, so the length of asked is the number of loads
    // started.
    const pages = new OlderPages(() => new Promise((resolve, reject) => asked.push({ resolve, reject })));
    const facts = { isActive: true, hasMoreOlder: true, isLoadingOlder: false, oldestItemId: 'top', isAllListed: true };
    const reachEnd = (changed: Partial<PagingFacts> = {}) => pages.reachEnd(Object.assign(facts, changed));
    return {
        pages,
        asked,
        reachEnd,
        status: () => resolveOlderStatus(pages.store.getState().blocked, facts),
        /** Ends the latest load, after which the list looks again. */
        async answer(outcome: boolean | Error, changed?: Partial<PagingFacts>) {
            if (outcome instanceof Error) asked.at(-1)?.reject(outcome);
            else asked.at(-1)?.resolve(outcome);
            // Settling has already queued the handler in OlderPages, so one microtask lets it run
            // before reachEnd looks.
            await Promise.resolve();
            reachEnd(changed);
        },
    };
}

it.each([{ isActive: false }, { hasMoreOlder: false }, { isLoadingOlder: true }])(
    'asks for nothing with %j',
    (facts) => {
        const { asked, reachEnd } = play();
        reachEnd(facts);
        expect(asked).toHaveLength(0);
    },
);

it('stops after five pages in a row that show nothing new, and goes on for five more when asked', async () => {
    const { pages, asked, reachEnd, answer, status } = play();
    reachEnd();
    reachEnd();
    expect(asked).toHaveLength(1);
    for (let page = 0; page < 4; page++) await answer(true);
    // A new oldest id sets the stalls back from 4 to 0, and the sixth load starts.
    await answer(true, { oldestItemId: 'older' });
    for (let page = 0; page < 4; page++) await answer(true);
    // A load that brought nothing is not counted: the stalls stay at 4 while load 11 starts, and
    // the next page makes five.
    await answer(false);
    expect([asked.length, status()]).toEqual([11, 'idle']);
    await answer(true);
    expect([asked.length, status()]).toEqual([11, 'load-more']);

    pages.loadMore();
    reachEnd();
    for (let page = 0; page < 5; page++) await answer(true);
    expect([asked.length, status()]).toEqual([16, 'load-more']);
    reachEnd({ hasMoreOlder: false });
    expect(status()).toBe('idle');
});

it('waits for Retry after a failure, which does not forgive the pages that showed nothing', async () => {
    const { pages, asked, reachEnd, answer, status } = play();
    reachEnd();
    for (let page = 0; page < 4; page++) await answer(true);
    await answer(new Error('No connection'));
    expect([asked.length, status()]).toEqual([5, 'error']);
    // The four stalls from before the failure still count, so one more page reaches the limit.
    pages.retry();
    reachEnd();
    await answer(true);
    expect([asked.length, status()]).toEqual([6, 'load-more']);
});

it('ignores a load that ends after the list has gone', async () => {
    const { pages, asked, reachEnd, status } = play();
    reachEnd();
    pages.close();
    // close() has let go of this load, so its failure no longer sets the status to 'error'.
    asked[0]?.reject(new Error('Late'));
    await Promise.resolve();
    expect(status()).toBe('idle');
});

it('shows a load only to somebody who has nothing else left to read', () => {
    const statusWhen = (isAllListed: boolean) =>
        resolveOlderStatus(null, { hasMoreOlder: true, isLoadingOlder: true, isAllListed });
    expect([statusWhen(true), statusWhen(false)]).toEqual(['loading', 'idle']);
});
