import { AsyncLock } from '@/utils/async/lock';
import type { InvalidateSync } from '@/utils/async/loops';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { UpdateStamp } from '../updates/apiTypes';
import { PlanModeWatch } from './planModeWatch';

/** How the messages of one session come in. */
export interface SessionStream {
    readonly sessionId: string;
    /** Fetches what is missing. Invalidate it whenever there may be something new. */
    readonly loop: InvalidateSync;
    /** Held while messages from the relay are fetched, decrypted and applied, so that they reach the store in order. */
    readonly lock: AsyncLock;
    /** Pushed messages that wait to be put into the store. */
    queue: NormalizedMessage[];
    isDraining: boolean;
    /** Every message up to this number is in the store or in the queue. Absent until the newest page has come. */
    lastSeq?: number;
    /**
     * The id of the message with the number `lastSeq`. A relay that was restored from a backup gives that number to
     * another message.
     */
    lastId?: string;
    /** The `connectionCount` at which the relay was last known to have the message `lastId`. */
    checkedAt?: number;
    /** The relay no longer has the message `lastId`. After the next session list this session is loaded anew. */
    hasLostMessages: boolean;
    /** The number of the oldest message that was loaded. */
    oldestSeq?: number;
    /** The user has opened the session since the app's start. Only then are older pages loaded in advance. */
    wasOpened: boolean;
    isPrefetching: boolean;
    prefetchedPages: number;
    readonly planMode: PlanModeWatch;
    /** Resolves when the pushed messages so far were received. */
    arrivals: Promise<void>;
    /** The number and time of the latest pushed message, until they are written to the session. */
    latestUpdate?: UpdateStamp;
    /** The number of the newest message that began or ended a turn. */
    lastTurnSeq: number;
    /**
     * The relay has answered that it does not know the session. If the next list lacks the session too, it was deleted.
     */
    isMissing: boolean;
    /** The last fetch has failed. In the background it is not tried again until the app returns. */
    hasFailed: boolean;
    /** A check by `refreshSessionDataSoon` is due: the session lists do not show the latest messages yet. */
    isCheckDue: boolean;
    /** When the session was refreshed last. */
    refreshedAt?: number;
    /** Cancels a refresh that waits for its time, or for the return to the app. */
    cancelRefresh?: () => void;
}

/**
 * Whether a new connection has been made since the relay was last known to have the newest message. The relay may have
 * been restored from a backup without that message, so nothing may be added to the transcript until a fetch has found
 * it.
 */
export function isInDoubt(engine: { connectionCount: number }, { lastId, checkedAt }: SessionStream): boolean {
    return lastId !== undefined && checkedAt !== engine.connectionCount;
}

/** The streams by session. Each is made when it is first asked for and ends with its session. */
export class SessionStreams {
    private readonly streams = new Map<string, SessionStream>();

    constructor(private readonly createLoop: (stream: () => SessionStream) => InvalidateSync) {}

    of(sessionId: string): SessionStream {
        const held = this.streams.get(sessionId);
        if (held) return held;
        const stream: SessionStream = {
            sessionId,
            loop: this.createLoop(() => stream),
            lock: new AsyncLock(),
            queue: [],
            isDraining: false,
            wasOpened: false,
            isPrefetching: false,
            prefetchedPages: 0,
            planMode: new PlanModeWatch(),
            arrivals: Promise.resolve(),
            lastTurnSeq: 0,
            isMissing: false,
            hasLostMessages: false,
            hasFailed: false,
            isCheckDue: false,
        };
        this.streams.set(sessionId, stream);
        return stream;
    }

    /** Undefined while nobody has asked for the session's messages. */
    get(sessionId: string): SessionStream | undefined {
        return this.streams.get(sessionId);
    }

    all(): SessionStream[] {
        return [...this.streams.values()];
    }

    /** False for the stream of a deleted session: whoever still holds it has nothing left to do. */
    isCurrent(stream: SessionStream): boolean {
        return this.streams.get(stream.sessionId) === stream;
    }

    delete(sessionId: string): void {
        const stream = this.streams.get(sessionId);
        stream?.loop.stop();
        stream?.cancelRefresh?.();
        this.streams.delete(sessionId);
    }

    stop(): void {
        for (const { loop } of this.all()) loop.stop();
    }
}
