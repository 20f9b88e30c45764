import type { EngineTimers } from '../engineTimers';
import type { ApiEphemeralActivityUpdate } from './apiTypes';

type EmittedState = Pick<ApiEphemeralActivityUpdate, 'active' | 'thinking' | 'activeAt'>;

/** A sign of life this much later than the last one told is news of its own. */
const STALE_AFTER_MS = 60_000;

/** Sessions report that they are alive all the time. Only changes pass at once; the rest is gathered. */
export class ActivityUpdateAccumulator {
    private readonly pending = new Map<string, ApiEphemeralActivityUpdate>();
    private readonly emitted = new Map<string, EmittedState>();
    private cancelTimer: (() => void) | null = null;

    constructor(
        private readonly flushHandler: (updates: ReadonlyMap<string, ApiEphemeralActivityUpdate>) => void,
        private readonly timers: Pick<EngineTimers, 'after'>,
        private readonly debounceDelay = 500,
    ) {}

    addUpdate(update: ApiEphemeralActivityUpdate): void {
        const waiting = this.pending.get(update.id);
        if (waiting && update.activeAt < waiting.activeAt) return;
        this.pending.set(update.id, update);
        if (this.isSignificant(update)) this.flush();
        // A running timer goes on, so that nothing waits longer than one delay.
        else this.cancelTimer ??= this.timers.after(this.debounceDelay, () => this.flush());
    }

    /** Tells everything that waits. */
    flush(): void {
        this.stopTimer();
        if (this.pending.size === 0) return;
        const batch = new Map(this.pending);
        this.pending.clear();
        for (const [id, { active, thinking, activeAt }] of batch) this.emitted.set(id, { active, thinking, activeAt });
        this.flushHandler(batch);
    }

    lastTold(sessionId: string): EmittedState | undefined {
        return this.emitted.get(sessionId);
    }

    private isSignificant({ id, active, thinking, activeAt }: ApiEphemeralActivityUpdate): boolean {
        const last = this.emitted.get(id);
        return (
            !last || active !== last.active || thinking !== last.thinking || activeAt - last.activeAt > STALE_AFTER_MS
        );
    }

    private stopTimer(): void {
        this.cancelTimer?.();
        this.cancelTimer = null;
    }
}
