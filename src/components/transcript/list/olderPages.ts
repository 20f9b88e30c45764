import { createStore } from 'zustand/vanilla';

/** How many pages in a row may bring nothing to see before the user is asked whether to go on. */
const MOST_STALLS = 5;

interface PagingState {
    blocked: 'limit' | 'error' | null;
    /** Rises with every page that has come, so that the list checks again whether it needs more. */
    loads: number;
}

export interface PagingFacts {
    isActive: boolean;
    hasMoreOlder: boolean;
    isLoadingOlder: boolean;
    oldestItemId: string | null;
}

export type OlderStatus = 'error' | 'load-more' | 'loading' | 'idle';

/** Asks for older pages one at a time, and stops when that fails or leads nowhere. */
export class OlderPages {
    readonly store = createStore<PagingState>(() => ({ blocked: null, loads: 0 }));

    /** The load that is running. One that has failed stays here, so that only `retry` can start another. */
    private inFlight: Promise<boolean> | null = null;
    private lastStart: { oldestItemId: string | null } | null = null;
    private stalls = 0;

    constructor(private readonly loadOlder: () => Promise<boolean>) {}

    /** To be called when the user is near the oldest entry, and everything loaded is listed. */
    reachEnd({ isActive, hasMoreOlder, isLoadingOlder, oldestItemId }: PagingFacts): void {
        if (this.inFlight) return;
        if (this.lastStart) {
            this.stalls = this.lastStart.oldestItemId === oldestItemId ? this.stalls + 1 : 0;
            this.lastStart = null;
            if (this.stalls >= MOST_STALLS) this.store.setState({ blocked: 'limit' });
        }
        if (isActive && hasMoreOlder && !isLoadingOlder && !this.store.getState().blocked) this.load(oldestItemId);
    }

    retry = (): void => {
        this.inFlight = null;
        this.store.setState({ blocked: null });
    };

    loadMore = (): void => {
        this.stalls = 0;
        this.store.setState({ blocked: null });
    };

    /** From now on the result of a running load is ignored. */
    close(): void {
        this.inFlight = null;
    }

    private load(oldestItemId: string | null): void {
        const load = this.loadOlder();
        this.inFlight = load;
        this.lastStart = { oldestItemId };
        load.then(
            (hasCome) => {
                if (this.inFlight !== load) return;
                this.inFlight = null;
                if (hasCome) this.store.setState(({ loads }) => ({ loads: loads + 1 }));
                else this.lastStart = null;
            },
            () => {
                if (this.inFlight !== load) return;
                this.lastStart = null;
                this.store.setState({ blocked: 'error' });
            },
        );
    }
}

export function resolveOlderStatus(
    blocked: PagingState['blocked'],
    facts: { hasMoreOlder: boolean; isLoadingOlder: boolean; isAllListed: boolean },
): OlderStatus {
    if (blocked && facts.hasMoreOlder) return blocked === 'error' ? 'error' : 'load-more';
    return facts.isLoadingOlder && facts.isAllListed ? 'loading' : 'idle';
}
