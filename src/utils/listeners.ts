/** Who wants to hear of something. One who begins or ends listening while all are told does so from the next time on. */
export class Listeners<News extends unknown[] = []> {
    private readonly all = new Set<(...news: News) => void>();

    /** Gives the function that ends the listening. It works apart from its object, as React asks. */
    readonly subscribe = (listener: (...news: News) => void): (() => void) => {
        this.all.add(listener);
        return () => void this.all.delete(listener);
    };

    get isEmpty(): boolean {
        return this.all.size === 0;
    }

    tell(...news: News): void {
        for (const listener of [...this.all]) listener(...news);
    }
}
