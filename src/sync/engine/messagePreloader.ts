interface Preload {
    sessionId: string;
    controller: AbortController;
    promise: Promise<boolean>;
}

/** Loads ahead what a finger on a session's row announces: one session at a time. */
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

    /** Hands the running load over. It answers whether the newest messages are there. */
    take(sessionId: string): Promise<boolean> | undefined {
        if (this.pending?.sessionId !== sessionId) return undefined;
        const { promise } = this.pending;
        this.pending = null;
        return promise;
    }

    /** Without an id, whatever is loading. */
    cancel(sessionId?: string): void {
        if (!this.pending || (sessionId !== undefined && this.pending.sessionId !== sessionId)) return;
        this.pending.controller.abort();
        this.pending = null;
    }
}
