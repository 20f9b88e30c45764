/** Loads files a few at a time, in the order in which they were added. One that is loading already waits for its end. */
export class FileLoads<Result> {
    private readonly waiting = new Map<string, () => Promise<Result>>();
    private readonly running = new Set<string>();
    private generation = 0;

    constructor(
        private readonly limit: number,
        /** `isOvertaken`: the load was called off while it ran. */
        private readonly onResult: (path: string, result: Result, isOvertaken: boolean) => void,
    ) {}

    /** A load never fails: what went wrong is part of its result. */
    add(path: string, load: () => Promise<Result>): void {
        this.waiting.set(path, load);
        this.startNext();
    }

    /** Loads that run go on, and hold their places: the computer is still at work on them. */
    cancel(): void {
        this.waiting.clear();
        this.generation++;
    }

    private startNext(): void {
        for (const [path, load] of this.waiting) {
            if (this.running.size >= this.limit) return;
            if (this.running.has(path)) continue;
            this.waiting.delete(path);
            this.running.add(path);
            const { generation } = this;
            void load().then((result) => {
                this.running.delete(path);
                this.onResult(path, result, generation !== this.generation);
                this.startNext();
            });
        }
    }
}
