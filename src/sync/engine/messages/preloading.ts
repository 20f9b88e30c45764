import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';
import { fetchNewestPage } from './newMessages';

interface Preload {
    sessionId: string;
    controller: AbortController;
    promise: Promise<boolean>;
}

/**
 * Loads a session's newest messages when a finger touches its row, before the session opens. Only one session is loaded
 * at a time.
 */
export class SessionMessagePreloader {
    private pending: Preload | null = null;

    constructor(private readonly load: (sessionId: string, signal: AbortSignal) => Promise<boolean>) {}

    preload(sessionId: string): void {
        if (this.pending?.sessionId === sessionId) return;
        this.pending?.controller.abort();
        const controller = new AbortController();
        const promise = this.load(sessionId, controller.signal).catch(() => false);
        const preload: Preload = { sessionId, controller, promise };
        this.pending = preload;
        void promise.then(() => {
            if (this.pending === preload) this.pending = null;
        });
    }

    /**
     * Hands over the running load, which nothing cancels from then on. It resolves to whether it has loaded the newest
     * messages.
     */
    take(sessionId: string): Promise<boolean> | undefined {
        if (this.pending?.sessionId !== sessionId) return undefined;
        const { promise } = this.pending;
        this.pending = null;
        return promise;
    }

    /** Cancels the loading of this session, or without an id of whichever session is loading. */
    cancel(sessionId?: string): void {
        if (!this.pending || (sessionId !== undefined && this.pending.sessionId !== sessionId)) return;
        this.pending.controller.abort();
        this.pending = null;
    }
}

/**
 * Loads the newest page of a session before it is opened. Resolves to false if it has not, as when the page was already
 * there.
 */
export function preloadLatestPage(engine: EngineContext, sessionId: string, signal: AbortSignal): Promise<boolean> {
    const stream = engine.streams.of(sessionId);
    return stream.lock.inLock(async () => {
        const encryption = engine.account?.encryption.getSessionEncryption(sessionId);
        const isHeld = ownEntry(engine.storage.getState().sessions, sessionId) !== undefined;
        if (signal.aborted || !encryption || !isHeld || stream.lastSeq !== undefined) return false;
        await fetchNewestPage(engine, stream, encryption, signal);
        return true;
    });
}
