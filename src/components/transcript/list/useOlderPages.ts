import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { sync } from '@/sync/sync';
import { isNearOldestEnd } from '../scroll/scrollSignals';
import type { ScrollTracker } from '../scroll/scrollTracker';
import { OlderPages, type PagingFacts, resolveOlderStatus } from './olderPages';

interface Options extends PagingFacts {
    sessionId: string;
    listedCount: number;
    loadedCount: number;
    widen: () => void;
}

/**
 * Lists more messages when the user comes near the oldest entry: first those that are loaded already, then pages from
 * the relay.
 */
export function useOlderPages(
    scroll: ScrollTracker,
    { sessionId, listedCount, loadedCount, widen, ...facts }: Options,
) {
    const [pages] = useState(() => new OlderPages(() => sync.loadOlderMessages(sessionId)));
    const { blocked, loads } = useStore(pages.store);
    const { isActive, hasMoreOlder, isLoadingOlder, oldestItemId } = facts;
    const isAllListed = listedCount >= loadedCount;

    const checkNearTop = useEffectEvent(() => {
        if (listedCount === 0 || !isNearOldestEnd(scroll.metrics())) return;
        if (isAllListed) pages.reachEnd(facts);
        else widen();
    });
    useEffect(() => scroll.subscribe(() => checkNearTop()), [scroll]);
    // biome-ignore lint/correctness/useExhaustiveDependencies: each of these may be what the last check waited for
    useEffect(() => {
        checkNearTop();
    }, [listedCount, loadedCount, isActive, hasMoreOlder, isLoadingOlder, oldestItemId, blocked, loads]);
    useEffect(() => () => pages.close(), [pages]);

    const status = resolveOlderStatus(blocked, { hasMoreOlder, isLoadingOlder, isAllListed });
    return { status, retry: pages.retry, loadMore: pages.loadMore };
}
