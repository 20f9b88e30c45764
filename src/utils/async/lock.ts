/**
 * A lock with one permit. Waiters are served in the order they came, and the permit passes straight to the oldest of
 * them, so that nobody who arrives meanwhile can take it first. Not re-entrant.
 */
export class AsyncLock {
    private held = false;
    private readonly waiting: (() => void)[] = [];

    async lock(): Promise<void> {
        if (!this.held) {
            this.held = true;
            return;
        }
        await new Promise<void>((resolve) => {
            this.waiting.push(resolve);
        });
    }

    unlock(): void {
        if (!this.held) throw new Error('AsyncLock: unlock without a lock');
        const next = this.waiting.shift();
        // On a timer, so that the code that gave the lock back finishes its turn first.
        if (next) setTimeout(next, 0);
        else this.held = false;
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
