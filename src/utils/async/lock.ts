/**
 * A lock with one permit, or with several. Waiters are served in the order they came, and a permit passes straight to
 * the oldest of them, so that nobody who arrives meanwhile can take it first. Not re-entrant.
 */
export class AsyncLock {
    private held = 0;
    private readonly waiting: (() => void)[] = [];

    constructor(private readonly permits = 1) {}

    async lock(): Promise<void> {
        if (this.held < this.permits) {
            this.held++;
            return;
        }
        await new Promise<void>((resolve) => {
            this.waiting.push(resolve);
        });
    }

    unlock(): void {
        if (this.held === 0) throw new Error('AsyncLock: unlock without a lock');
        const next = this.waiting.shift();
        // On a timer, so that the code that gave the lock back finishes its turn first.
        if (next) setTimeout(next, 0);
        else this.held--;
    }

    async inLock<T>(action: () => Promise<T> | T): Promise<T> {
        await this.lock();
        try {
            return await action();
        } finally {
            this.unlock();
        }
    }
}
