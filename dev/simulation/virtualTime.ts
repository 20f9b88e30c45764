interface Timer {
    at: number;
    order: number;
    run: () => void;
}

const real = { setImmediate };

/**
 * Replaces the clock, the timers and the random numbers of this process, so that minutes pass in milliseconds and the
 * same seed gives the same course. Code that runs meanwhile may wait for timers and promises, but not for a real
 * network or files.
 */
export class VirtualTime {
    now = 1_760_000_000_000;
    /** Called whenever all code waits for the next timer. */
    onSettled: () => void = () => {};
    private readonly timers = new Map<number, Timer>();
    private count = 0;
    private readonly replaced: [object, string, PropertyDescriptor | undefined][] = [];

    constructor(private readonly random: () => number) {}

    install(): void {
        const later = (run: (...values: unknown[]) => void, wait = 0, ...values: unknown[]) => {
            const id = ++this.count;
            this.timers.set(id, { at: this.now + Math.max(0, wait), order: id, run: () => run(...values) });
            return id;
        };
        this.replace(globalThis, 'setTimeout', later);
        this.replace(globalThis, 'clearTimeout', (id: number) => this.timers.delete(id));
        this.replace(Date, 'now', () => this.now);
        this.replace(performance, 'now', () => this.now);
        this.replace(Math, 'random', this.random);
    }

    uninstall(): void {
        for (const [target, name, descriptor] of this.replaced.splice(0).reverse()) {
            if (descriptor) Object.defineProperty(target, name, descriptor);
            else delete (target as Record<string, unknown>)[name];
        }
    }

    /** Lets this much time pass and runs all timers that are due in it. */
    async pass(milliseconds: number): Promise<void> {
        const end = this.now + milliseconds;
        await settled();
        this.onSettled();
        for (;;) {
            const next = this.next();
            if (!next || next[1].at > end) break;
            const [id, timer] = next;
            this.timers.delete(id);
            this.now = timer.at;
            timer.run();
            await settled();
            this.onSettled();
        }
        this.now = end;
    }

    private next(): [number, Timer] | undefined {
        let first: [number, Timer] | undefined;
        for (const entry of this.timers) {
            const { at, order } = entry[1];
            if (!first || at < first[1].at || (at === first[1].at && order < first[1].order)) first = entry;
        }
        return first;
    }

    private replace(target: object, name: string, value: unknown): void {
        this.replaced.push([target, name, Object.getOwnPropertyDescriptor(target, name)]);
        Object.defineProperty(target, name, { value, configurable: true, writable: true });
    }
}

/** Resolves once the callbacks of all settled promises have run. */
function settled(): Promise<void> {
    return new Promise((resolve) => real.setImmediate(resolve));
}
