import type { EngineTimers } from '../engineTimers';
import type { ApiEphemeralActivityUpdate } from './apiTypes';

export type SignOfLife = Pick<ApiEphemeralActivityUpdate, 'active' | 'thinking' | 'activeAt'>;

/** A sign of life that comes this much later than the last one passed on counts as a change. */
const STALE_AFTER_MS = 60_000;

/** Sessions send signs of life all the time. Changes are passed on at once, all others together after a delay. */
export class ActivityUpdateAccumulator {
    private readonly pending = new Map<string, ApiEphemeralActivityUpdate>();
    private readonly emitted = new Map<string, SignOfLife>();
    private cancelTimer: (() => void) | null = null;

    constructor(
        /** `newest` has just come. The other updates have waited, and the session may have changed since. */
        private readonly flushHandler: (
            updates: ReadonlyMap<string, ApiEphemeralActivityUpdate>,
            newest: ApiEphemeralActivityUpdate | undefined,
        ) => void,
        private readonly timers: Pick<EngineTimers, 'after'>,
        private readonly debounceDelay = 500,
    ) {}

    /**
     * `isNews` says that the store holds the opposite, for example because a list has come since the last sign of life.
     */
    addUpdate(update: ApiEphemeralActivityUpdate, isNews = false): void {
        const waiting = this.pending.get(update.id);
        // An older sign of life has come late. This does not apply to the end of a session: the relay may report it, by
        // its own clock.
        if (waiting && update.active && update.activeAt < waiting.activeAt) return;
        this.pending.set(update.id, update);
        if (isNews || this.isSignificant(update)) this.flush(update);
        // A running timer goes on, so that nothing waits longer than one delay.
        else this.cancelTimer ??= this.timers.after(this.debounceDelay, () => this.flush());
    }

    /** Passes on everything that waits. */
    flush(newest?: ApiEphemeralActivityUpdate): void {
        this.stopTimer();
        if (this.pending.size === 0) return;
        const batch = new Map(this.pending);
        this.pending.clear();
        for (const [id, { active, thinking, activeAt }] of batch) this.emitted.set(id, { active, thinking, activeAt });
        this.flushHandler(batch, newest);
    }

    /**
     * The last sign of life that was passed on for each session, known or not. Each is a new object, so compare them by
     * identity to see whether another one has come.
     */
    allTold(): ReadonlyMap<string, SignOfLife> {
        return new Map(this.emitted);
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
