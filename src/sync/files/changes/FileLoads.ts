/** Loads files a few at a time, in the order in which they were added. */
export class FileLoads<Result> {
    private readonly waiting = new Map<string, () => Promise<Result>>();
    private readonly heard = new Map<string, number>();
    private running = 0;
    private started = 0;
    private generation = 0;

    constructor(
        private readonly limit: number,
        /** `isOvertaken`: the load was called off while it ran. Never comes after a later one of the same file. */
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
            if (this.running >= this.limit) return;
            this.waiting.delete(path);
            this.running++;
            const { generation } = this;
            const number = ++this.started;
            void load().then((result) => {
                this.running--;
                if (number > (this.heard.get(path) ?? 0)) {
                    this.heard.set(path, number);
                    this.onResult(path, result, generation !== this.generation);
                }
                this.startNext();
            });
        }
    }
}
