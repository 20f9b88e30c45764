/** Loads files a few at a time: first those that are preferred, then in the order in which they were added. */
export class FileLoads<Result> {
    private readonly waiting = new Map<string, () => Promise<Result>>();
    private preferred: readonly string[] = [];
    private urgent: string | undefined;
    private resting: ReturnType<typeof setTimeout> | undefined;
    private running = 0;
    private generation = 0;

    constructor(
        private readonly limit: number,
        private readonly onResult: (path: string, result: Result) => void,
    ) {}

    /** A load never fails: what went wrong is part of its result. */
    add(loads: Iterable<readonly [path: string, load: () => Promise<Result>]>): void {
        for (const [path, load] of loads) this.waiting.set(path, load);
        this.startNext();
    }

    prefer(paths: readonly string[]): void {
        this.preferred = paths;
    }

    /** Before all others, and also during a rest. */
    hurry(path: string): void {
        this.urgent = path;
        this.startNext();
    }

    rest(ms: number): void {
        clearTimeout(this.resting);
        this.resting = setTimeout(() => {
            this.resting = undefined;
            this.startNext();
        }, ms);
    }

    /** Loads that run are not heard of again, but hold their places: the computer is still at work on them. */
    cancel(): void {
        this.waiting.clear();
        this.generation++;
        clearTimeout(this.resting);
        this.resting = undefined;
    }

    private nextPath(): string | undefined {
        if (this.urgent !== undefined && this.waiting.has(this.urgent)) return this.urgent;
        if (this.resting !== undefined) return undefined;
        return this.preferred.find((each) => this.waiting.has(each)) ?? this.waiting.keys().next().value;
    }

    private startNext(): void {
        while (this.running < this.limit) {
            const path = this.nextPath();
            const load = path === undefined ? undefined : this.waiting.get(path);
            if (path === undefined || !load) return;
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
