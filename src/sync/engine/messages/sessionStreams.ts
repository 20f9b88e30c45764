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
    /** Held by whoever applies messages to the store, so that the reducer is never entered twice at once. */
    readonly lock: AsyncLock;
    /** Messages from the socket and from this device, on their way to the store. */
    queue: NormalizedMessage[];
    isDraining: boolean;
    /** Every message up to this number is in the store or in the queue. Absent until the newest page has come. */
    lastSeq?: number;
    /** The message of that number. A relay that was restored from a copy gives the number to another one. */
    lastId?: string;
    /** The `connectionCount` at which the relay was last known to hold that message. */
    checkedAt?: number;
    /** The relay does not hold it any more: its next list takes the session anew. */
    hasLostMessages: boolean;
    /** The oldest message that was loaded. */
    oldestSeq?: number;
    /** The user has looked at the session in this run. Only then is older history fetched unasked. */
    wasOpened: boolean;
    isPrefetching: boolean;
    prefetchedPages: number;
    readonly planMode: PlanModeWatch;
    /** Resolves when the pushed messages so far were received. */
    arrivals: Promise<void>;
    /** Of the latest pushed message, until its session shows it. */
    latestUpdate?: UpdateStamp;
    /** The newest message that began or ended a turn. */
    lastTurnSeq: number;
    /** The relay has no messages of such a session. If its next list lacks the session too, that was deleted. */
    isMissing: boolean;
    /** The last fetch has failed. Nobody tries again while the app is away: the return does. */
    hasFailed: boolean;
    /** The lists are about to learn of the latest messages. */
    isCheckDue: boolean;
    /** When its session was refreshed last. */
    refreshedAt?: number;
    /** Calls off a refresh that waits for its time, or for the return to the app. */
    cancelRefresh?: () => void;
}

/**
 * Since the last known message came, the connection was lost for good: the relay may have been restored from a copy that
 * lacks it. Nothing may be added to the transcript before a fetch has found it there.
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
