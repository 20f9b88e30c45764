import type { EngineTimers } from '../engineTimers';
import type { ApiEphemeralActivityUpdate } from './apiTypes';

export type SignOfLife = Pick<ApiEphemeralActivityUpdate, 'active' | 'thinking' | 'activeAt'>;

/** A sign of life this much later than the last one told is news of its own. */
const STALE_AFTER_MS = 60_000;

/** Sessions report that they are alive all the time. Only changes pass at once; the rest is gathered. */
export class ActivityUpdateAccumulator {
    private readonly pending = new Map<string, ApiEphemeralActivityUpdate>();
    private readonly emitted = new Map<string, SignOfLife>();
    private cancelTimer: (() => void) | null = null;

    constructor(
        /** All but `newest` have waited. */
        private readonly flushHandler: (
            updates: ReadonlyMap<string, ApiEphemeralActivityUpdate>,
            newest: ApiEphemeralActivityUpdate | undefined,
        ) => void,
        private readonly timers: Pick<EngineTimers, 'after'>,
        private readonly debounceDelay = 500,
    ) {}

    /** `isNews` if a list, say, has told otherwise since the last sign of life. */
    addUpdate(update: ApiEphemeralActivityUpdate, isNews = false): void {
        const waiting = this.pending.get(update.id);
        // This one was overtaken on its way. The end of a session may come from the relay, whose clock is another one.
        if (waiting && update.active && update.activeAt < waiting.activeAt) return;
        this.pending.set(update.id, update);
        if (isNews || this.isSignificant(update)) this.flush(update);
        // A running timer goes on, so that nothing waits longer than one delay.
        else this.cancelTimer ??= this.timers.after(this.debounceDelay, () => this.flush());
    }

    /** Tells everything that waits. */
    flush(newest?: ApiEphemeralActivityUpdate): void {
        this.stopTimer();
        if (this.pending.size === 0) return;
        const batch = new Map(this.pending);
        this.pending.clear();
        for (const [id, { active, thinking, activeAt }] of batch) this.emitted.set(id, { active, thinking, activeAt });
        this.flushHandler(batch, newest);
    }

    /** What was told last of each session, known or not. An entry is replaced with each sign of life. */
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
