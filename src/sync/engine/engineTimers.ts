import type { Clock } from '@/utils/async/time';

/** Timers that can all be ended at once. */
export class EngineTimers {
    private readonly running = new Set<unknown>();

    constructor(private readonly clock: Clock) {}

    /** Returns the way to call it off. */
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

    /** Stays pending for ever once the timers were cleared. */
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
