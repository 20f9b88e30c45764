/** Loads files a few at a time, in the order in which they were added. */
export class FileLoads<Result> {
    private readonly waiting = new Map<string, () => Promise<Result>>();
    private running = 0;
    private generation = 0;

    constructor(
        private readonly limit: number,
        private readonly onResult: (path: string, result: Result) => void,
    ) {}

    /** A load never fails: what went wrong is part of its result. */
    add(path: string, load: () => Promise<Result>): void {
        this.waiting.set(path, load);
        this.startNext();
    }

    /** Loads that run are not heard of again, but hold their places: the computer is still at work on them. */
    cancel(): void {
        this.waiting.clear();
        this.generation++;
    }

    private startNext(): void {
        for (const [path, load] of this.waiting) {
            if (this.running >= this.limit) return;
            this.waiting.delete(path);
            this.running++;
            const { generation } = this;
            void load().then((result) => {
                this.running--;
                if (generation === this.generation) this.onResult(path, result);
                this.startNext();
            });
        }
    }
}
