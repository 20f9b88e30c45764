import { AsyncLock } from '@/utils/lock';
import type { InvalidateSync } from '@/utils/sync';
import type { NormalizedMessage } from '../transcript/messageTypes';
import type { UpdateStamp } from './apiTypes';

/** How the messages of one session come in. */
export interface SessionFeed {
    readonly sessionId: string;
    /** Fetches what is missing. Invalidate it whenever there may be something new. */
    readonly loop: InvalidateSync;
    /** Held by whoever applies messages to the store, so that the reducer is never entered twice at once. */
    readonly lock: AsyncLock;
    /** Messages from the socket and from this device, on their way to the store. */
    queue: NormalizedMessage[];
    isDraining: boolean;
    /** Every message up to this number is in the store or in the queue. Absent until the newest page has come. */
    lastSeq?: number;
    /** The oldest message that was loaded. */
    oldestSeq?: number;
    /** The user has looked at the session in this run. Only then is older history fetched unasked. */
    wasOpened: boolean;
    isPrefetching: boolean;
    prefetchedPages: number;
    /**
     * The agent entered plan mode in messages that were loaded before the visit, while this was the session's mode.
     * The visit makes the switch, unless the user has chosen another mode by then.
     */
    modeBeforePlan?: { permissionMode: string | null };
    /** Resolves when the pushed messages so far were received. */
    arrivals: Promise<void>;
    /** Of the latest pushed message, until its session shows it. */
    latestUpdate?: UpdateStamp;
    /** The newest message that began or ended a turn. */
    lastTurnSeq: number;
    /** The relay has no messages of such a session. If its next list lacks the session too, that was deleted. */
    isMissing: boolean;
    /** A check for news is due soon. */
    isCheckDue: boolean;
}

/** The feeds by session. Each is made when it is first asked for and ends with its session. */
export class SessionFeeds {
    private readonly feeds = new Map<string, SessionFeed>();

    constructor(private readonly createLoop: (feed: () => SessionFeed) => InvalidateSync) {}

    of(sessionId: string): SessionFeed {
        const held = this.feeds.get(sessionId);
        if (held) return held;
        const feed: SessionFeed = {
            sessionId,
            loop: this.createLoop(() => feed),
            lock: new AsyncLock(),
            queue: [],
            isDraining: false,
            wasOpened: false,
            isPrefetching: false,
            prefetchedPages: 0,
            arrivals: Promise.resolve(),
            lastTurnSeq: 0,
            isMissing: false,
            isCheckDue: false,
        };
        this.feeds.set(sessionId, feed);
        return feed;
    }

    /** Undefined while nobody has asked for the session's messages. */
    get(sessionId: string): SessionFeed | undefined {
        return this.feeds.get(sessionId);
    }

    all(): SessionFeed[] {
        return [...this.feeds.values()];
    }

    /** False for the feed of a deleted session: whoever still holds it has nothing left to do. */
    isCurrent(feed: SessionFeed): boolean {
        return this.feeds.get(feed.sessionId) === feed;
    }

    delete(sessionId: string): void {
        this.feeds.get(sessionId)?.loop.stop();
        this.feeds.delete(sessionId);
    }

    stop(): void {
        for (const { loop } of this.all()) loop.stop();
    }
}
