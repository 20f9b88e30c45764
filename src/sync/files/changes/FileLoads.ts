/**
 * Loads files a few at a time, in the order in which they were added. A file that is being loaded already is loaded
 * again afterwards.
 */
export class FileLoads<Result> {
    private readonly waiting = new Map<string, () => Promise<Result>>();
    private readonly running = new Set<string>();
    private generation = 0;

    constructor(
        private readonly limit: number,
        /** `isOvertaken` tells that the load was cancelled while it ran. */
        private readonly onResult: (path: string, result: Result, isOvertaken: boolean) => void,
    ) {}

    /** `load` must not fail: what went wrong is part of its result. */
    add(path: string, load: () => Promise<Result>): void {
        this.waiting.set(path, load);
        this.startNext();
    }

    /**
     * Drops the loads that have not begun. The others go on and still count towards the limit, because the computer is
     * at work on them.
     */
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
