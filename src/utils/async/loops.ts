import { backoff } from './time';

/** Runs one execution of a loop's command until it has succeeded or the signal ends the trying. */
type LoopRetry = (operation: () => Promise<void>, signal: AbortSignal) => Promise<void>;

const untilItSucceeds: LoopRetry = (operation, signal) => backoff(operation, { persistent: true, signal });

/** What both loops share: waiters that are released together, and an end. */
abstract class Loop {
    private waiters: (() => void)[] = [];
    protected stopped = false;
    private attempts = new AbortController();

    constructor(private readonly retry: LoopRetry) {}

    protected abstract readonly busy: boolean;

    /** Waits until the loop is idle. Starts nothing. */
    async awaitQueue(): Promise<void> {
        if (this.stopped || (!this.busy && this.waiters.length === 0)) return;
        await this.nextRelease();
    }

    /** Releases everybody who waits. A command that is running finishes and is not tried again. */
    stop(): void {
        if (this.stopped) return;
        this.stopped = true;
        this.giveUpRetrying();
        this.release();
    }

    protected nextRelease(): Promise<void> {
        return new Promise((resolve) => {
            this.waiters.push(resolve);
        });
    }

    protected release(): void {
        const released = this.waiters;
        this.waiters = [];
        for (const resolve of released) resolve();
    }

    protected giveUpRetrying(): void {
        this.attempts.abort();
    }

    /** Never fails: a command that was given up on ends its run like any other, and the loop stays usable. */
    protected async execute(command: () => Promise<unknown>): Promise<void> {
        this.attempts = new AbortController();
        const { signal } = this.attempts;
        try {
            await this.retry(async () => {
                if (!this.stopped) await command();
            }, signal);
        } catch (error) {
            if (!signal.aborted) console.warn(`A refresh was given up: ${String(error)}`);
        }
    }
}

/**
 * Runs a command again whenever something it depends on has changed. However many changes arrive during a run, one
 * further run follows.
 */
export class InvalidateSync extends Loop {
    protected busy = false;
    private invalidatedAgain = false;

    constructor(
        private readonly command: () => Promise<unknown>,
        retry: LoopRetry = untilItSucceeds,
    ) {
        super(retry);
    }

    invalidate(): void {
        if (this.stopped) return;
        if (this.busy) {
            this.invalidatedAgain = true;
            return;
        }
        this.busy = true;
        void this.run();
    }

    /** Resolves once a run that began no earlier than this call has ended and the loop is idle. */
    async invalidateAndAwait(): Promise<void> {
        if (this.stopped) return;
        const released = this.nextRelease();
        this.invalidate();
        await released;
    }

    private async run(): Promise<void> {
        do {
            this.invalidatedAgain = false;
            await this.execute(this.command);
            if (this.stopped) return;
        } while (this.invalidatedAgain);
        this.busy = false;
        this.release();
    }
}

/** Feeds the newest of a stream of values to a command. Values overtaken while it was busy are skipped. */
export class ValueSync<T> extends Loop {
    protected busy = false;
    private next: { value: T } | null = null;

    constructor(
        private readonly command: (value: T) => Promise<unknown>,
        retry: LoopRetry = untilItSucceeds,
    ) {
        super(retry);
    }

    setValue(value: T): void {
        if (this.stopped) return;
        this.next = { value };
        if (this.busy) {
            // A failing command would otherwise be tried for the old value while the newest one waits.
            this.giveUpRetrying();
            return;
        }
        this.busy = true;
        void this.run();
    }

    /** Resolves once the loop has gone idle, with this value or a newer one. */
    async setValueAndAwait(value: T): Promise<void> {
        if (this.stopped) return;
        const released = this.nextRelease();
        this.setValue(value);
        await released;
    }

    private async run(): Promise<void> {
        while (this.next) {
            const { value } = this.next;
            this.next = null;
            await this.execute(() => this.command(value));
            if (this.stopped) return;
        }
        this.busy = false;
        this.release();
    }
}
