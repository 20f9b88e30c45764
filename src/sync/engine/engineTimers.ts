import type { Clock } from '@/utils/async/time';

/** Timers that can all be ended at once. */
export class EngineTimers {
    private readonly running = new Set<unknown>();

    constructor(private readonly clock: Clock) {}

    /** Returns a function that cancels the timer. */
    after(milliseconds: number, action: () => void): () => void {
        const timer = this.clock.setTimeout(() => {
            this.running.delete(timer);
            action();
        }, milliseconds);
        this.running.add(timer);
        return () => {
            this.running.delete(timer);
            this.clock.clearTimeout(timer);
        };
    }

    /** Never resolves if the timers are cleared meanwhile. */
    pause(milliseconds: number): Promise<void> {
        return new Promise((resolve) => {
            this.after(milliseconds, resolve);
        });
    }

    clear(): void {
        for (const timer of this.running) this.clock.clearTimeout(timer);
        this.running.clear();
    }
}
